import { type PlainProvider, type Provider, type ProviderOptions, provider } from './provider.ts';
import { ProviderError } from './provider-error.ts';
import type { Ref } from './ref.ts';

/** What the root of the app puts in the place of a provider's own recipe, or adds to a slot. */
export type Binding = Replacement | Contribution;

interface Replacement {
  readonly provider: Provider<unknown>;
  readonly recipe: Provider<unknown>;
}

interface Contribution {
  readonly provider: Provider<unknown>;
  readonly part: (ref: Ref) => unknown;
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

/**
 * An extension point: any number of features add to it, and its value is what they gave, in the order of their bindings.
 *
 * ```ts
 * const signOutSteps = slot<SignOutStep>('signOutSteps')
 * new Container([fill(signOutSteps, clearPhotos), fillWith(signOutSteps, (ref) => ref.watch(orderCache).clear)])
 * ```
 */
export const slot = <Part>(name: string, options?: ProviderOptions): Slot<Part> =>
  provider(name, () => [], options);

export type Slot<Part> = PlainProvider<readonly Part[]>;

/** Adds a value to a slot. */
export const fill = <Part>(slot: Slot<Part>, part: NoInfer<Part>): Binding => fillWith(slot, () => part);

/** Adds to a slot what a function makes; it may watch others. */
export function fillWith<Part>(slot: Slot<Part>, part: (ref: Ref) => NoInfer<Part>): Binding {
  return { provider: slot, part };
}

/** What each bound provider is made by. Two features that bind the same one would silently undo each other. */
export function recipesOf(bindings: readonly Binding[]): Map<Provider<unknown>, Provider<unknown>> {
  const recipes = new Map<Provider<unknown>, Provider<unknown>>();
  const parts = new Map<Provider<unknown>, Contribution['part'][]>();
  for (const binding of bindings) {
    const { provider } = binding;
    const known = parts.get(provider);
    if (recipes.has(provider) && !('part' in binding && known)) {
      throw new ProviderError(`${provider.name} is bound twice`);
    }
    if ('recipe' in binding) recipes.set(provider, binding.recipe);
    else if (known) known.push(binding.part);
    else {
      const added = [binding.part];
      parts.set(provider, added);
      const create = (ref: Ref) => added.map((part) => part(ref));
      recipes.set(provider, { ...provider, create });
    }
  }
  return recipes;
}
