/**
 * What is being worked on, each thing by one operation at a time. The set that `changed` hears is new each time, so
 * it can be published as it is.
 *
 * ```ts
 * const cancelling = new BusySet<string>((ids) => { this.state = ids })
 * await cancelling.run(order.id, () => repository.cancel(order.id))
 * ```
 */
export class BusySet<K> {
  readonly #changed?: (keys: ReadonlySet<K>) => void;
  #keys: ReadonlySet<K> = new Set();

  constructor(changed?: (keys: ReadonlySet<K>) => void) {
    this.#changed = changed;
  }

  get keys() {
    return this.#keys;
  }

  has(key: K) {
    return this.#keys.has(key);
  }

  /** Runs the operation, unless the key is busy: then nothing happens, and the result is undefined. */
  async run<T>(key: K, operation: () => Promise<T>): Promise<T | undefined> {
    if (this.#keys.has(key)) return undefined;
    this.#publish(new Set(this.#keys).add(key));
    try {
      return await operation();
    } finally {
      this.#publish(new Set([...this.#keys].filter((other) => other !== key)));
    }
  }

  #publish(keys: ReadonlySet<K>) {
    this.#keys = keys;
    this.#changed?.(keys);
  }
}
