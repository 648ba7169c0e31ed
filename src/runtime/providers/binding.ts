import type { Provider } from './provider.ts';

/** What the root of the application puts in the place of a provider's own recipe. */
export interface Binding {
  readonly provider: Provider<unknown>;
  readonly recipe: Provider<unknown>;
}

/** Binds a provider to a value. */
export function override<S>(provider: Provider<S>, value: NoInfer<S>): Binding {
  return { provider, recipe: { ...provider, start: () => value } };
}

/**
 * Binds a provider to a function like the one it was declared with; it may watch others.
 *
 * ```ts
 * overrideWith(orderRepository, (ref) => new RemoteOrderRepository(ref.watch(apiClient)))
 * ```
 */
export function overrideWith<P extends Provider<unknown>>(provider: P, create: P['create']): Binding {
  return { provider, recipe: { ...provider, create } };
}
