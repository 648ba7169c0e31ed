/*
 * Passes requests on to the entries of a shared registry. What takes a provider goes through
 * `entryOf`, which throws at once, not by a rejected promise, if the entry is closed to this
 * object's era. What takes a target works on the existing entries, without that check.
 */
import type { AsyncValue } from './async-value.ts';
import { DroppedRun } from './command-outcome.ts';
import type { Entry } from './entry.ts';
import type { AnyNotifier } from './notifier.ts';
import type { NotifierProvider, Provider } from './provider.ts';
import type { Listener, Providers, Target } from './ref.ts';
import type { Registry } from './registry.ts';

/** What a container and every `ref` can ask of providers, done on the registry that they share. */
export class Access implements Providers {
  protected readonly registry: Registry;
  readonly #era: number | undefined;

  /** Without an era it serves whoever is there. */
  constructor(registry: Registry, era?: number) {
    this.registry = registry;
    this.#era = era;
  }

  read<S>(provider: Provider<S>): S {
    return this.entryOf(provider).read();
  }

  notifier<N extends AnyNotifier>(provider: NotifierProvider<N>): N {
    return this.entryOf(provider).readNotifier() as N;
  }

  listen<S>(provider: Provider<S>, listener: Listener<S>, now = false): () => void {
    return this.entryOf(provider).listen(listener, now);
  }

  exists(target: Target): boolean {
    return this.registry.existing(target).length > 0;
  }

  outcome<T>(provider: Provider<AsyncValue<T>>): Promise<T> {
    return this.entryOf(provider).awaitOutcome() as Promise<T>;
  }

  refresh<T>(provider: Provider<AsyncValue<T>>): Promise<T> {
    const entry = this.entryOf(provider);
    // Comes before the wait, so that the outcome is asked of an entry already marked as stale.
    entry.invalidate();
    return entry.awaitOutcome() as Promise<T>;
  }

  invalidate(target: Target) {
    for (const entry of this.registry.existing(target)) entry.invalidate();
  }

  async renew(target: Target) {
    const entries = this.registry.existing(target);
    for (const entry of entries) entry.invalidate();
    // Entries with only covered listeners are invalidated but not waited for. A failed load
    // doesn't reject `renew`, as `allSettled` takes it like a success.
    const shown = entries.filter(({ audience }) => audience.eager);
    await Promise.allSettled(shown.map((entry) => entry.awaitOutcome()));
  }

  reset(target: Target) {
    for (const entry of this.registry.existing(target)) entry.reset();
  }

  unkept(): readonly Provider<unknown>[] {
    return this.registry.unkept();
  }

  /**
   * Every access with a fixed era is an old one from here on; those without follow the registry.
   */
  beginEra() {
    this.registry.era += 1;
  }

  /** What was handed out for one account hands out nothing of the next one. */
  protected entryOf<S>(provider: Provider<S>): Entry<S> {
    const entry = this.registry.of(provider);
    // Made in era 3 and asked in era 4, this needs `isOpenTo(3)` to be true. Without a fixed era
    // both sides are 4, and the check passes.
    const era = this.#era ?? this.registry.era;
    if (era === this.registry.era || entry.isOpenTo(era)) return entry;
    throw new DroppedRun(`${provider.name}: its account has signed out`);
  }
}
