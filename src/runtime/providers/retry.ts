import type { ProviderOptions } from './provider.ts';

const mostRetries = 10;
const firstDelayMs = 200;
const longestDelayMs = 6_400;

/** Failures of the program itself, or of asking at the wrong moment: they come back every time. */
const lastingErrors = new Set([
  'ProviderError',
  'StateError',
  'DroppedRun',
  'TypeError',
  'RangeError',
  'ReferenceError',
  'SyntaxError',
]);

/** Whether a provider wants another try after this error. */
export function mayRetry(retry: ProviderOptions['retry'] = true, error: unknown): boolean {
  if (error instanceof Error && lastingErrors.has(error.name)) return false;
  return typeof retry === 'function' ? retry(error) : retry;
}

/** Tries a failed load again with exponential backoff. */
export class Retries {
  readonly #again: () => void;
  #count = 0;
  #timer?: ReturnType<typeof setTimeout>;

  constructor(again: () => void) {
    this.#again = again;
  }

  /** Plans the next try; false when there were enough. */
  plan(): boolean {
    if (this.#count === mostRetries) return false;
    const delay = Math.min(firstDelayMs * 2 ** this.#count, longestDelayMs);
    this.#count += 1;
    this.stopWaiting();
    this.#timer = setTimeout(this.#again, delay);
    return true;
  }

  stopWaiting() {
    clearTimeout(this.#timer);
  }

  /** Forgets the failures so far. */
  startOver() {
    this.stopWaiting();
    this.#count = 0;
  }
}
