/**
 * One run at a time. Whoever asks while one is under way may know of something that it missed, so one more follows: the
 * one that was asked for last. All of them wait until everything is done. A run deals with its failures itself.
 *
 * ```ts
 * const reloads = new CoalescedRuns()
 * reload = () => reloads.run(() => this.load())
 * ```
 */
export class CoalescedRuns {
  #running?: Promise<void>;
  #next?: () => Promise<void>;

  run(operation: () => Promise<void>): Promise<void> {
    this.#next = operation;
    this.#running ??= this.#runAll();
    return this.#running;
  }

  async #runAll() {
    try {
      while (this.#next) {
        const operation = this.#next;
        this.#next = undefined;
        await operation();
      }
    } finally {
      this.#running = undefined;
    }
  }
}
