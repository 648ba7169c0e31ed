import type { AsyncValue } from './async-value.ts';
import type { Build } from './provider.ts';
import { ProviderError } from './provider-error.ts';
import type { Ref } from './ref.ts';

// biome-ignore lint/suspicious/noExplicitAny: stands for notifiers of every state, which is read and written.
export type AnyNotifier = Notifier<any> | AsyncNotifier<any>;

// biome-ignore lint/suspicious/noExplicitAny: each notifier gets builds of its own state.
const builds = new WeakMap<object, Build<any>>();

/** Hands a notifier the build that it works for from now on. */
export function attach<S>(notifier: StateOwner<S>, build: Build<S>) {
  builds.set(notifier, build);
}

abstract class StateOwner<S> {
  /** The present build's `ref`. Take it before an await, and ask that one whether it is still `alive`. */
  get ref(): Ref {
    return this.#build;
  }

  /** What screens and other providers see: replace it, never change it. Once disposed, it notifies nobody any more. */
  get state(): S {
    return this.#build.state as S;
  }

  set state(next: S) {
    this.#build.publish(next);
  }

  get #build(): Build<S> {
    const build = builds.get(this);
    if (!build) throw new ProviderError(`${this.constructor.name} has no ref and no state before build()`);
    return build;
  }
}

/**
 * A controller with an immutable state. `build()` returns the first one, and runs again on the same object, whose
 * fields persist, when something that it watched changes.
 *
 * ```ts
 * class Counter extends Notifier<number> {
 *   build() { return 0 }
 *   add() { this.state += 1 }
 * }
 * ```
 */
export abstract class Notifier<S> extends StateOwner<S> {
  abstract build(): S;

  /** Replaces some fields of a state that is a record. */
  protected update(changes: S extends object ? Partial<S> : never) {
    this.state = { ...this.state, ...changes };
  }
}

/** A controller whose state is loaded first: `build()` returns a promise, `state` is the `AsyncValue` of it. */
export abstract class AsyncNotifier<T> extends StateOwner<AsyncValue<T>> {
  abstract build(): T | Promise<T>;
}
