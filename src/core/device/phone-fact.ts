import { loadOnce } from '#runtime/async/load-once.ts';

/** Requests to the backend wait for what the phone says about itself, and shouldn't for long. */
const patienceMs = 2_000;

/**
 * Something that the phone is asked for once, and again after a failure. Whoever needs it goes on without it 2 s after
 * the first one did; what comes later is there for the next.
 */
export class PhoneFact<T> {
  readonly #answer: () => Promise<T>;
  #patience?: Promise<undefined>;

  constructor(ask: () => Promise<T>) {
    this.#answer = loadOnce(ask);
  }

  /** What is known by then. Never fails: what the phone can't say is `undefined`. */
  read(): Promise<T | undefined> {
    this.#patience ??= new Promise((resolve) => setTimeout(resolve, patienceMs));
    return Promise.race([this.#answer(), this.#patience]).catch(() => undefined);
  }

  /** Settles when the phone has answered, also if it had to be asked twice, or won't any more. */
  async settled(): Promise<void> {
    await this.#answer()
      .catch(this.#answer)
      .catch(() => undefined);
  }
}
