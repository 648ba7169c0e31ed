import { ReadableError } from './readable-error.ts';

/** Something was requested at a moment when it isn't possible. Trying again changes nothing. */
export class StateError extends ReadableError {
  override readonly name = 'StateError';
}
