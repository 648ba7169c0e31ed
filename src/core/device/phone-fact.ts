import { withTimeLimit } from '#core/errors/time-limit.ts';

/** Requests to the backend wait for what the phone says about itself, and shouldn't for long. */
const patienceMs = 2_000;

/**
 * Something that the phone is asked for once, and again after a failure. Whoever needs it goes on without it after
 * 2 s; what comes later is there for the next.
 */
export class PhoneFact<T> {
  readonly #ask: () => Promise<T>;
  #asked?: { readonly answer: Promise<T>; readonly firstWait: Promise<unknown> };

  constructor(ask: () => Promise<T>) {
    this.#ask = ask;
  }

  /** What is known by then. Never fails: what the phone can't say is `undefined`. */
  async read(): Promise<T | undefined> {
    const { answer, firstWait } = this.#start();
    await firstWait;
    return Promise.race([answer, undefined]).catch(() => undefined);
  }

  /** Settles when the phone has answered, or won't any more. */
  async settled(): Promise<void> {
    await this.#start().answer.catch(() => undefined);
  }

  #start() {
    if (this.#asked) return this.#asked;
    const answer = this.#ask();
    const asked = { answer, firstWait: withTimeLimit(patienceMs, answer).catch(() => undefined) };
    answer.catch(() => {
      this.#asked = undefined;
    });
    this.#asked = asked;
    return asked;
  }
}
