/**
 * One run at a time: whoever asks while it is under way gets the same result.
 *
 * ```ts
 * const reloading = new SingleFlight<Order[]>()
 * reload = () => reloading.run(() => this.repository.load())
 * ```
 */
export class SingleFlight<T> {
  #flight?: Promise<T>;

  get running() {
    return this.#flight !== undefined;
  }

  run(operation: () => Promise<T>): Promise<T> {
    // `finally` comes a moment later even if the operation fails at once, and so after the flight was noted.
    this.#flight ??= startNow(operation).finally(() => {
      this.#flight = undefined;
    });
    return this.#flight;
  }
}

async function startNow<T>(operation: () => Promise<T>): Promise<T> {
  return operation();
}
