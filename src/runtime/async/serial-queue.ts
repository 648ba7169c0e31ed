import { DroppedRun } from '../providers/command-outcome.ts';

/**
 * A mutex: runs actions one after another, in the order in which they were asked for. A failure reaches its own caller
 * and stops nobody behind it.
 *
 * ```ts
 * await queue.run(() => store.save(order))
 * ```
 */
export class SerialQueue {
  #tail: Promise<unknown> = Promise.resolve();
  #isClosed = false;

  run<T>(action: () => T | Promise<T>): Promise<T> {
    if (this.#isClosed) return Promise.reject(new DroppedRun('The queue is closed'));
    const result = this.#tail.then(action);
    this.#tail = result.catch(() => {});
    return result;
  }

  /** Resolves when all has run that was asked for before. What is asked for from now on never runs. */
  async close(): Promise<void> {
    this.#isClosed = true;
    await this.#tail;
  }
}
