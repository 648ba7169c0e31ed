import { useSyncExternalStore } from 'react';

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
  readonly #listeners = new Set<() => void>();
  #state: S;

  constructor(state: S) {
    this.#state = state;
  }

  get state(): S {
    return this.#state;
  }

  /** Replaces what is given and tells everyone. */
  protected update(changes: Partial<S>): void {
    this.#state = { ...this.#state, ...changes };
    for (const listener of [...this.#listeners]) listener();
  }

  /** Hears every change until the returned function is called. */
  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };
}

/** The state of a controller; the component renders again with every change. */
export function useStateOf<S extends object>(holder: StateHolder<S>): S {
  return useSyncExternalStore(holder.subscribe, () => holder.state);
}
