/**
 * A queue for each thing: what is done to the same one keeps its order, and nothing waits for the others.
 *
 * ```ts
 * await changes.run(order.id, () => repository.cancel(order.id))
 * ```
 */
export class KeyedQueue<K> {
  readonly #tails = new Map<K, Promise<unknown>>();

  run<T>(key: K, action: () => T | Promise<T>): Promise<T> {
    const result = Promise.resolve(this.#tails.get(key)).then(action);
    const forget = () => {
      if (this.#tails.get(key) === tail) this.#tails.delete(key);
    };
    const tail = result.then(forget, forget);
    this.#tails.set(key, tail);
    return result;
  }
}
