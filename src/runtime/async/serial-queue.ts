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

  run<T>(action: () => T | Promise<T>): Promise<T> {
    const result = this.#tail.then(action);
    this.#tail = result.catch(() => {});
    return result;
  }
}
