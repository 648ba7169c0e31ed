import { Batch } from './batch.ts';
import { type Binding, recipesOf } from './binding.ts';
import { DroppedRun } from './command-outcome.ts';
import { type AnyEntry, Entry } from './entry.ts';
import type { Provider } from './provider.ts';
import { ProviderError } from './provider-error.ts';
import type { Target } from './ref.ts';

/** All values of one container, each under its provider. */
export class Registry {
  readonly batch = new Batch(this);
  /** Hears what listeners and hooks throw. */
  readonly report: (error: unknown) => void;
  readonly #recipes: Map<Provider<unknown>, Provider<unknown>>;
  readonly #entries = new Map<Provider<unknown>, AnyEntry>();
  /** In the order in which they were complete: each may use those before it. */
  readonly #complete = new Set<AnyEntry>();
  /** The values being made at this moment, each for the one before. */
  readonly #making: AnyEntry[] = [];
  /** Notifies listeners of the changes, in their order. */
  readonly #notifications: (() => void)[] = [];
  #disposed = false;
  /** Rises with each change of account. Whoever is from an earlier one gets nothing that came later. */
  era = 0;

  constructor(bindings: readonly Binding[], report: (error: unknown) => void) {
    // What an account's own listeners can't get any more after its sign-out is no mistake.
    this.report = (error) => !(error instanceof DroppedRun) && report(error);
    this.#recipes = recipesOf(bindings);
  }

  of<S>(provider: Provider<S>): Entry<S> {
    const known = this.#entries.get(provider);
    if (known) return known;
    if (this.#disposed) throw new ProviderError(`${provider.name}: the container is disposed`);
    const recipe = (this.#recipes.get(provider) ?? provider) as Provider<S>;
    const entry = new Entry(provider, recipe, this);
    this.#entries.set(provider, entry);
    if (entry.unneeded) this.batch.release(entry);
    return entry;
  }

  /** A value is there for the first time, with all that it needs. */
  completed(entry: AnyEntry) {
    this.#complete.add(entry);
  }

  /** Runs what others handed over; its errors stop nobody. */
  attempt(action: () => void) {
    try {
      action();
    } catch (error) {
      this.report(error);
    }
  }

  /** The values that are there of one provider or of a whole family. */
  existing(target: Target): AnyEntry[] {
    if (!('isFamily' in target)) {
      const entry = this.#entries.get(target);
      return entry ? [entry] : [];
    }
    return [...this.#entries.values()].filter((entry) => entry.provider.family === target);
  }

  unkept(): readonly Provider<unknown>[] {
    return [...this.#entries.values()].filter((entry) => !entry.kept).map((entry) => entry.provider);
  }

  forget(entry: AnyEntry) {
    this.#entries.delete(entry.provider);
    this.#complete.delete(entry);
  }

  make<S>(entry: AnyEntry, make: () => S): S {
    this.#making.push(entry);
    try {
      return make();
    } catch (error) {
      if (error instanceof ProviderError) error.cause ??= `needed by ${chain(this.#making)}`;
      throw error;
    } finally {
      this.#making.pop();
    }
  }

  /** Has listeners notified at once; while a value is being made, as soon as it is there, since they may read it. */
  announce(notify: () => void) {
    this.#notifications.push(notify);
    this.notifyPending();
  }

  notifyPending() {
    while (this.#making.length === 0 && this.#notifications.length > 0) this.#notifications.shift()?.();
  }

  /** The error of a value that needs itself, by way of those being made. */
  circleTo(entry: AnyEntry): ProviderError {
    return circle([...this.#making.slice(this.#making.indexOf(entry)), entry]);
  }

  /** After an await a circle doesn't show by itself: both sides would wait for each other for ever. */
  refuseCircle(entry: AnyEntry, source: AnyEntry) {
    if (this.#making.at(-1) === entry) return;
    const way = wayTo(entry, source);
    if (way) throw circle([entry, ...way]);
  }

  dispose() {
    this.#disposed = true;
    const inOrder = new Set([...this.#complete, ...this.#entries.values()]);
    for (const entry of [...inOrder].reverse()) entry.release();
    this.batch.stop();
  }
}

function circle(entries: AnyEntry[]) {
  return new ProviderError(`Providers need each other: ${chain(entries)}`);
}

function chain(entries: readonly AnyEntry[]) {
  return entries.map((entry) => entry.provider.name).join(' → ');
}

/** The sources that lead from one value to another. */
function wayTo(goal: AnyEntry, from: AnyEntry, seen = new Set<AnyEntry>()): AnyEntry[] | undefined {
  if (from === goal) return [from];
  if (seen.has(from)) return undefined;
  seen.add(from);
  for (const source of from.sources) {
    const way = wayTo(goal, source, seen);
    if (way) return [from, ...way];
  }
  return undefined;
}
