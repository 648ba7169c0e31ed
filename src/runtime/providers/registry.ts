import { Batch } from './batch.ts';
import type { Binding } from './binding.ts';
import { type AnyElement, Element } from './element.ts';
import type { Provider } from './provider.ts';
import { ProviderError } from './provider-error.ts';
import type { Target } from './ref.ts';

/** All values of one container, each under its provider. */
export class Registry {
  readonly report: (error: unknown) => void;
  readonly batch: Batch;
  readonly #recipes: Map<Provider<unknown>, Provider<unknown>>;
  readonly #elements = new Map<Provider<unknown>, AnyElement>();
  /** The values being made at this moment, each for the one before. */
  readonly #making: AnyElement[] = [];
  #disposed = false;

  constructor(bindings: readonly Binding[], report: (error: unknown) => void) {
    this.report = report;
    this.batch = new Batch(report);
    this.#recipes = new Map(bindings.map(({ provider, recipe }) => [provider, recipe]));
  }

  of<S>(provider: Provider<S>): Element<S> {
    const known = this.#elements.get(provider);
    if (known) return known;
    if (this.#disposed) throw new ProviderError(`${provider.name}: the container is disposed`);
    const recipe = (this.#recipes.get(provider) ?? provider) as Provider<S>;
    const element = new Element(provider, recipe, this);
    this.#elements.set(provider, element);
    this.batch.release(element);
    return element;
  }

  /** The values that are there of one provider or of a whole family. */
  existing(target: Target): AnyElement[] {
    if (!('isFamily' in target)) {
      const element = this.#elements.get(target);
      return element ? [element] : [];
    }
    return [...this.#elements.values()].filter((element) => element.provider.family === target);
  }

  /** Another value may live under the same provider by now: that one stays. */
  forget(element: AnyElement) {
    if (this.#elements.get(element.provider) === element) this.#elements.delete(element.provider);
  }

  make<S>(element: AnyElement, make: () => S): S {
    this.#making.push(element);
    try {
      return make();
    } catch (error) {
      if (error instanceof ProviderError) error.cause ??= `needed by ${chain(this.#making)}`;
      throw error;
    } finally {
      this.#making.pop();
    }
  }

  /** The error of a value that needs itself, by way of those being made. */
  circleTo(element: AnyElement): ProviderError {
    return circle([...this.#making.slice(this.#making.indexOf(element)), element]);
  }

  /** After an await a circle doesn't show by itself: both sides would wait for each other for ever. */
  refuseCircle(element: AnyElement, source: AnyElement) {
    if (this.#making.at(-1) === element) return;
    const way = wayTo(element, source);
    if (way) throw circle([element, ...way]);
  }

  dispose() {
    this.#disposed = true;
    this.batch.cancel();
    for (const element of [...this.#elements.values()].reverse()) element.release();
  }
}

function circle(elements: AnyElement[]) {
  return new ProviderError(`Providers need each other: ${chain(elements)}`);
}

function chain(elements: readonly AnyElement[]) {
  return elements.map((element) => element.provider.name).join(' → ');
}

/** The sources that lead from one value to another. */
function wayTo(goal: AnyElement, from: AnyElement, seen = new Set<AnyElement>()): AnyElement[] | undefined {
  if (from === goal) return [from];
  if (seen.has(from)) return undefined;
  seen.add(from);
  for (const source of from.sources) {
    const way = wayTo(goal, source, seen);
    if (way) return [from, ...way];
  }
  return undefined;
}
