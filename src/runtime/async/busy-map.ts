/**
 * What is being worked on and by which operation, each thing by one at a time. The map that `changed` gets is new each
 * time, so it can be published as it is.
 *
 * ```ts
 * const decisions = new BusyMap<string, 'accept' | 'reject'>((map) => { this.state = map })
 * await decisions.run(order.id, 'accept', () => repository.accept(order.id))
 * ```
 */
export class BusyMap<K, V> {
  readonly #changed?: (entries: ReadonlyMap<K, V>) => void;
  #entries: ReadonlyMap<K, V> = new Map();

  constructor(changed?: (entries: ReadonlyMap<K, V>) => void) {
    this.#changed = changed;
  }

  get entries() {
    return this.#entries;
  }

  has(key: K) {
    return this.#entries.has(key);
  }

  /** Runs the operation, unless the key is busy: then nothing happens, and the result is undefined. */
  async run<T>(key: K, value: V, operation: () => Promise<T>): Promise<T | undefined> {
    if (this.#entries.has(key)) return undefined;
    this.#publish(new Map(this.#entries).set(key, value));
    try {
      return await operation();
    } finally {
      this.#publish(new Map([...this.#entries].filter(([other]) => other !== key)));
    }
  }

  #publish(entries: ReadonlyMap<K, V>) {
    this.#entries = entries;
    this.#changed?.(entries);
  }
}
