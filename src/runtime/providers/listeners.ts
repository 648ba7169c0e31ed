import type { Listener } from './ref.ts';
import type { Registry } from './registry.ts';

/** Those who hear of every change of one value at once, in the order of the changes. */
export class Listeners<S> {
  readonly #registry: Registry;
  readonly #entries = new Set<{ readonly hear: Listener<S> }>();
  #news: { next: S; previous: S | undefined }[] = [];

  constructor(registry: Registry) {
    this.#registry = registry;
  }

  add(hear: Listener<S>): () => void {
    const entry = { hear };
    this.#entries.add(entry);
    return () => this.#entries.delete(entry);
  }

  tell(next: S, previous: S | undefined) {
    if (this.#entries.size === 0) return;
    this.#news.push({ next, previous });
    // A listener changed the value while the others are still being told: they hear of it in their turn, below.
    if (this.#news.length > 1) return;
    for (const change of this.#news) this.#spread(change.next, change.previous);
    this.#news = [];
  }

  #spread(next: S, previous: S | undefined) {
    for (const entry of [...this.#entries]) {
      // An earlier listener may have removed this one.
      if (this.#entries.has(entry)) this.#registry.attempt(() => entry.hear(next, previous));
    }
  }
}
