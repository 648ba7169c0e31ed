import { AsyncValue } from './async-value.ts';
import type { Family } from './family.ts';
import { beginLoading, failure, load } from './load.ts';
import { type AnyNotifier, AsyncNotifier, attach } from './notifier.ts';
import { ProviderError } from './provider-error.ts';
import type { Ref } from './ref.ts';

export interface ProviderOptions {
  /**
   * `true` keeps the value for the whole app, whoever is signed in. `'untilSignOut'` keeps it from its first use
   * until the account changes. Otherwise it is disposed when nobody needs it.
   */
  readonly keep?: boolean | 'untilSignOut';
  /** Whether a failure is tried again by itself: never, or depending on the error. */
  readonly retry?: boolean | ((error: unknown) => boolean);
}

/** A recipe for one value that lives as long as somebody needs it. */
export interface Provider<S> extends ProviderOptions {
  readonly name: string;
  /** The function that it was declared with; a binding puts another one in its place. */
  create(...parts: never): unknown;
  /** Makes the value by means of `create`. What comes later is published through the build. */
  start(build: Build<S>): S;
  /** The family that this is a member of. */
  readonly family?: Family<never, Provider<unknown>>;
}

export interface PlainProvider<S> extends Provider<S> {
  create(ref: Ref): S;
}

export interface AsyncProvider<T> extends Provider<AsyncValue<T>> {
  create(ref: Ref): T | Promise<T>;
}

/**
 * Something that changes and can be followed: calls `emit` with the present value and with each later one, until the
 * returned function is called.
 */
export type Followable<T> = (emit: (value: T) => void, fail: (error: unknown) => void) => () => void;

interface FollowedProvider<T> extends Provider<AsyncValue<T>> {
  create(ref: Ref): Followable<T> | undefined;
}

export interface NotifierProvider<N extends AnyNotifier> extends Provider<N['state']> {
  create(): N;
}

/** One making of a value, as its recipe sees it. */
export interface Build<S> extends Ref {
  /** The value so far; undefined before the first one and after a reset. */
  readonly state: S | undefined;
  /** Replaces the value; ignored once the build was overtaken. */
  publish(state: S): void;
  /** Leaves the build open, so that it may go on watching, until its last value is there. */
  finishWith(state: Promise<S>): void;
  /** Plans another try after this failure; false if there will be none. */
  retryAfter(error: unknown): boolean;
  /** The notifier that all builds share until the next reset. */
  notifierFrom<N extends AnyNotifier>(create: () => N): N;
}

/**
 * A plain value, made from others.
 *
 * ```ts
 * const unreadTotal = provider('unreadTotal', (ref) => ref.watch(chats).reduce((sum, chat) => sum + chat.unread, 0))
 * ```
 */
export function provider<S>(
  name: string,
  create: (ref: Ref) => S,
  options?: ProviderOptions,
): PlainProvider<S> {
  return {
    ...options,
    name,
    create,
    start(build) {
      return this.create(build);
    },
  };
}

/**
 * A load, seen as an `AsyncValue`.
 *
 * ```ts
 * const wallet = asyncProvider('wallet', (ref) => ref.watch(walletRepository).load())
 * ```
 */
export function asyncProvider<T>(
  name: string,
  create: (ref: Ref) => T | Promise<T>,
  options?: ProviderOptions,
): AsyncProvider<T> {
  return {
    ...options,
    name,
    create,
    start(build) {
      return load(build, () => this.create(build));
    },
  };
}

/**
 * What a screen follows, such as a query of a database, seen as an `AsyncValue`. While there is nothing to follow it counts
 * as loading.
 *
 * ```ts
 * const chatWindow = family((id: string) => followed('chatWindow', (ref) => ref.watch(chats)?.newest(id, 50)));
 * ```
 */
export function followed<T>(
  name: string,
  create: (ref: Ref) => Followable<T> | undefined,
  options?: ProviderOptions,
): FollowedProvider<T> {
  return {
    ...options,
    name,
    create,
    start(build) {
      const loading = beginLoading(build);
      const emit = (value: T) => build.publish(AsyncValue.of(value));
      const fail = (error: unknown) => build.publish(failure(build, error));
      try {
        const stop = this.create(build)?.(emit, fail);
        if (stop) build.onDispose(stop);
      } catch (error) {
        fail(error);
      }
      return build.state ?? loading;
    },
  };
}

/**
 * A controller with a state: a class that extends `Notifier` or `AsyncNotifier`.
 *
 * ```ts
 * const cart = notifier('cart', () => new Cart())
 * useValue(cart).total
 * container.notifier(cart).add(item)
 * ```
 */
export function notifier<N extends AnyNotifier>(
  name: string,
  create: () => N,
  options?: ProviderOptions,
): NotifierProvider<N> {
  return {
    ...options,
    name,
    create,
    start(build) {
      const controller = build.notifierFrom(() => this.create());
      attach(controller, build);
      return controller instanceof AsyncNotifier ? load(build, () => controller.build()) : controller.build();
    },
  };
}

/**
 * Dependency injection: an interface whose implementation the root of the app binds. Without a binding, whoever
 * reads it fails with `message`.
 *
 * ```ts
 * const orderRepository = port<OrderRepository>('OrderRepository')
 * new Container([override(orderRepository, new RemoteOrderRepository())])
 * ```
 */
export function port<S>(name: string, message = `${name} 未配置`): PlainProvider<S> {
  const unbound = (): S => {
    throw new ProviderError(message);
  };
  return provider(name, unbound, { keep: true });
}
