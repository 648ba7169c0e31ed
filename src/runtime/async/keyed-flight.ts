/**
 * A single flight for each thing: whoever asks for the same one while it is under way gets the same result.
 *
 * ```ts
 * picture = (id: string) => this.#loads.run(id, () => this.api.picture(id))
 * ```
 */
export class KeyedFlight<K> {
  readonly #flights = new Map<K, Promise<unknown>>();

  run<T>(key: K, operation: () => Promise<T>): Promise<T> {
    const running = this.#flights.get(key) as Promise<T> | undefined;
    if (running) return running;
    const flight = operation().finally(() => this.#flights.delete(key));
    this.#flights.set(key, flight);
    return flight;
  }
}
