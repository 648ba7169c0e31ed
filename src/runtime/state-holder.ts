import { useSyncExternalStore } from 'react';
import { Broadcast } from './broadcast.ts';

/**
 * A controller that one screen makes for itself, outside of the providers. Its state is a record that it replaces
 * and never changes.
 *
 * ```ts
 * class Zoom extends StateHolder<{ scale: number }> {
 *   double() { this.update({ scale: this.state.scale * 2 }) }
 * }
 * ```
 */
export abstract class StateHolder<S extends object> {
  readonly #changes = new Broadcast();
  /** Calls the listener after every change, until the returned function is called. */
  readonly subscribe = this.#changes.listen;
  #state: S;

  constructor(state: S) {
    this.#state = state;
  }

  get state(): S {
    return this.#state;
  }

  /** Replaces what is given and notifies everyone. */
  protected update(changes: Partial<S>): void {
    this.#state = { ...this.#state, ...changes };
    this.#changes.emit();
  }
}

/** The state of a controller; the component renders again with every change. */
export function useStateOf<S extends object>(holder: StateHolder<S>): S {
  return useSyncExternalStore(holder.subscribe, () => holder.state);
}
