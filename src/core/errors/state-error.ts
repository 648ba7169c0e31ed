import { ReadableError } from './readable-error.ts';

/** Something was asked for at a moment at which it can't be done. Trying again changes nothing. */
export class StateError extends ReadableError {
  override readonly name = 'StateError';
}
