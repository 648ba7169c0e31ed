import { Broadcast } from '../broadcast.ts';
import type { Registry } from './registry.ts';
import type { Result } from './result.ts';

/** What the uncovered screens see of one value: the same for all of them, and new only with each batch. */
export class Screens<S> {
  readonly #present: () => Result<S>;
  readonly #changes: Broadcast;
  #shown?: Result<S>;

  constructor(present: () => Result<S>, registry: Registry) {
    this.#present = present;
    this.#changes = new Broadcast(registry.report);
  }

  get watching() {
    return this.#changes.hasListeners;
  }

  /** What a render sees. With no other screen to agree with, that is the present value. */
  look(): Result<S> {
    if (!this.#shown || !this.watching) this.#shown = this.#present();
    return this.#shown;
  }

  /** Adds a screen; `notify` is called when there is something new to look at. */
  add(notify: () => void): () => void {
    // The value may have changed since the render, without a batch that notified anybody.
    this.look();
    return this.#changes.listen(notify);
  }

  /** From now on every render sees the present value. */
  renew() {
    this.#shown = this.#present();
  }

  notify() {
    this.#changes.emit();
  }
}
