import type { Result } from './result.ts';

/** What the uncovered screens see of one value: the same for all of them, and new only with each batch. */
export class Screens<S> {
  readonly #report: (error: unknown) => void;
  readonly #tells = new Set<() => void>();
  #shown?: Result<S>;

  constructor(report: (error: unknown) => void) {
    this.#report = report;
  }

  get watching() {
    return this.#tells.size > 0;
  }

  /** What a render sees. With no other screen to agree with, that is the present value. */
  look(refresh: () => Result<S>): Result<S> {
    if (!this.#shown || !this.watching) this.#shown = refresh();
    return this.#shown;
  }

  /** Adds a screen; `tell` says that there is something new to look at. */
  add(tell: () => void, refresh: () => Result<S>): () => void {
    // The value may have changed since the screen was rendered, with no batch to tell of it.
    this.look(refresh);
    const entry = () => tell();
    this.#tells.add(entry);
    return () => this.#tells.delete(entry);
  }

  show(result: Result<S>) {
    this.#shown = result;
  }

  tell() {
    for (const tell of [...this.#tells]) {
      if (!this.#tells.has(tell)) continue;
      try {
        tell();
      } catch (error) {
        this.#report(error);
      }
    }
  }
}
