import type { AsyncValue } from './async-value.ts';
import type { AnyNotifier } from './notifier.ts';
import type { NotifierProvider, Provider } from './provider.ts';
import type { Listener, Providers, Target } from './ref.ts';
import type { Registry } from './registry.ts';

/** What a container and every `ref` can ask of providers, done on the registry that they share. */
export class Access implements Providers {
  protected readonly registry: Registry;

  constructor(registry: Registry) {
    this.registry = registry;
  }

  read<S>(provider: Provider<S>): S {
    return this.registry.of(provider).read();
  }

  notifier<N extends AnyNotifier>(provider: NotifierProvider<N>): N {
    return this.registry.of(provider).readNotifier() as N;
  }

  listen<S>(provider: Provider<S>, listener: Listener<S>, now = false): () => void {
    return this.registry.of(provider).listen(listener, now);
  }

  exists(target: Target): boolean {
    return this.registry.existing(target).length > 0;
  }

  outcome<T>(provider: Provider<AsyncValue<T>>): Promise<T> {
    return this.registry.of(provider).awaitOutcome() as Promise<T>;
  }

  refresh<T>(provider: Provider<AsyncValue<T>>): Promise<T> {
    const entry = this.registry.of(provider);
    entry.invalidate();
    return entry.awaitOutcome() as Promise<T>;
  }

  invalidate(target: Target) {
    for (const entry of this.registry.existing(target)) entry.invalidate();
  }

  async renew(target: Target) {
    const entries = this.registry.existing(target);
    for (const entry of entries) entry.invalidate();
    const shown = entries.filter(({ audience }) => audience.eager);
    await Promise.allSettled(shown.map((entry) => entry.awaitOutcome()));
  }

  reset(target: Target) {
    for (const entry of this.registry.existing(target)) entry.reset();
  }

  unkept(): readonly Provider<unknown>[] {
    return this.registry.unkept();
  }
}
