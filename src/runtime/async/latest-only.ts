/**
 * Knows whether an operation is still the latest one after an await; what an overtaken one brings is dropped.
 *
 * ```ts
 * const isLatest = this.searches.begin()
 * const found = await search(text)
 * if (isLatest()) this.state = found
 * ```
 */
export class LatestOnly {
  #latest?: symbol;

  /** Starts an operation and overtakes those before. */
  begin(): () => boolean {
    const mine = Symbol();
    this.#latest = mine;
    return () => this.#latest === mine;
  }

  /** Overtakes whatever runs. */
  cancel() {
    this.#latest = undefined;
  }
}
