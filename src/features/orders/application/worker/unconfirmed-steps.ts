import type { CompletionLocation } from '#api/worker-orders-api.ts';
import { authProvider } from '#features/auth/providers.ts';
import { provider, type Ref } from '#runtime/providers/index.ts';
import { type UnconfirmedStepStore, unconfirmedStepStoreProvider } from '../../domain/unconfirmed-steps.ts';

/**
 * Steps that were sent and whose outcome isn't known yet. Before such a step is sent again, the order is read back. A
 * later start of the app still knows of them, but not where the technician was.
 */
class UnconfirmedSteps {
  readonly #ref: Ref;
  readonly #accountId: string;
  readonly #store: UnconfirmedStepStore;
  readonly #steps: Promise<Set<string>>;
  readonly #places = new Map<string, Promise<CompletionLocation>>();

  constructor(ref: Ref) {
    this.#ref = ref;
    this.#accountId = ref.read(authProvider).session?.accountId ?? '';
    this.#store = ref.read(unconfirmedStepStoreProvider);
    this.#steps = this.#store.read(this.#accountId).then(
      (steps) => new Set(steps),
      () => new Set<string>(),
    );
  }

  /** Whether the account that sent them is still signed in. */
  get isOpen() {
    return this.#ref.alive;
  }

  async has(step: string): Promise<boolean> {
    return (await this.#steps).has(step);
  }

  /** Resolves when a later start would know of the step. `place` is where the technician was. */
  async add(step: string, place?: Promise<CompletionLocation>): Promise<void> {
    if (place) this.#places.set(step, place);
    const steps = await this.#steps;
    steps.add(step);
    await this.#save(steps);
  }

  /** The place that was added with the step. */
  placeOf(step: string): Promise<CompletionLocation> | undefined {
    return this.#places.get(step);
  }

  async remove(step: string): Promise<void> {
    this.#places.delete(step);
    const steps = await this.#steps;
    if (steps.delete(step)) await this.#save(steps);
  }

  /** A full disk keeps nobody from their work. */
  async #save(steps: ReadonlySet<string>) {
    if (this.isOpen) await this.#store.write(this.#accountId, [...steps]).catch(console.warn);
  }
}

export const unconfirmedStepsProvider = provider('unconfirmedSteps', (ref) => new UnconfirmedSteps(ref), {
  keep: 'untilSignOut',
});
