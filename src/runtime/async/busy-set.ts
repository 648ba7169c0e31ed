import { BusyMap } from './busy-map.ts';

/**
 * What is being worked on, each thing by one operation at a time. The set that `changed` gets is new each time, so
 * it can be published as it is.
 *
 * ```ts
 * const cancelling = new BusySet<string>((ids) => { this.state = ids })
 * await cancelling.run(order.id, () => repository.cancel(order.id))
 * ```
 */
export class BusySet<K> {
  readonly #busy: BusyMap<K, true>;

  constructor(changed?: (keys: ReadonlySet<K>) => void) {
    this.#busy = new BusyMap((entries) => changed?.(new Set(entries.keys())));
  }

  get keys(): ReadonlySet<K> {
    return new Set(this.#busy.entries.keys());
  }

  has(key: K) {
    return this.#busy.has(key);
  }

  /** Runs the operation, unless the key is busy: then nothing happens, and the result is undefined. */
  run<T>(key: K, operation: () => Promise<T>): Promise<T | undefined> {
    return this.#busy.run(key, true, operation);
  }
}
