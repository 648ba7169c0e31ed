import type { AsyncValue } from './async-value.ts';
import type { Family } from './family.ts';
import type { AnyNotifier } from './notifier.ts';
import type { NotifierProvider, Provider } from './provider.ts';

/** Hears each change. `previous` is undefined for the first value, and for the first one after a failure. */
export type Listener<S> = (next: S, previous: S | undefined) => void;

/** What `ref.onListeners` is called with. */
export type ListenerEvent = 'added' | 'removed' | 'paused' | 'resumed';

/** One provider, or a family with all its members. */
export type Target = Provider<unknown> | Family<never, Provider<unknown>>;

/**
 * What anybody can ask of providers: a container offers it to the outside, a `ref` to the providers themselves.
 * README.md beside it has a table of the ways to load again.
 */
export interface Providers {
  /** The value at this moment, made if need be. */
  read<S>(provider: Provider<S>): S;
  /** The object behind a notifier's state, to call its operations. */
  notifier<N extends AnyNotifier>(provider: NotifierProvider<N>): N;
  /** Calls the listener with every change at once, with the present value too if `now`; returns the way to stop. */
  listen<S>(provider: Provider<S>, listener: Listener<S>, now?: boolean): () => void;
  /** Whether the value, or one of the family, is there; never makes it. */
  exists(target: Target): boolean;
  /** Waits for the running try, or returns the result of the last one. */
  outcome<T>(provider: Provider<AsyncValue<T>>): Promise<T>;
  /** Loads again, also if only a covered page shows it or nobody does, and returns the result of this one try. */
  refresh<T>(provider: Provider<AsyncValue<T>>): Promise<T>;
  /**
   * Marks the value as stale: it is rebuilt when it is next needed, at once if a screen shows it, and the old one is kept
   * until then. If it failed because of what it was made from, that is rebuilt too.
   */
  invalidate(target: Target): void;
  /** Invalidates it and, if it is on the screen, waits until it has loaded or failed. For the `renew` of a command. */
  renew(target: Target): Promise<void>;
  /** Like `invalidate`, but forgets the old value, and the notifier behind it with all its fields. */
  reset(target: Target): void;
  /** All that have a value now and aren't kept for the whole app: what a change of account resets. */
  unkept(): readonly Provider<unknown>[];
  /**
   * To be called when an account has gone. Whatever was handed out before, such as a `ref` or what `useProviders`
   * returned, gets nothing from then on that is made anew: it fails with a `DroppedRun`.
   */
  beginEra(): void;
}

/**
 * What one build of a provider holds in its hand. The next build gets another one: take it before an await, and ask
 * that one whether it is still `alive`.
 */
export interface Ref extends Providers {
  /** The value of another provider; when it changes, or what `select` picks from it, this one is rebuilt. */
  watch<S>(provider: Provider<S>): S;
  watch<S, R>(provider: Provider<S>, select: (state: S) => R): R;
  /** The same for a load: waits for its value. */
  need<T>(provider: Provider<AsyncValue<T>>): Promise<T>;
  /** Runs when this build is over: before the next one, or when the value is disposed. */
  onDispose(hook: () => void): void;
  /** Invalidates this very provider, unless another build took over. */
  invalidateSelf(): void;
  /** False once another build took over or the value was disposed. */
  readonly alive: boolean;
  /** There is a value, which may be from a build before. */
  readonly hasValue: boolean;
  /** Keeps the value without listeners, across builds too, until the returned function is called. */
  hold(): () => void;
  /** Nobody listens at the moment, or only covered screens do. */
  readonly paused: boolean;
  /** Calls the listener when others come, go, pause and resume. */
  onListeners(listener: (event: ListenerEvent) => void): void;
}
