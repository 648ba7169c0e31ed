import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { AsyncNotifier, AsyncValue } from '#runtime/providers/index.ts';

/**
 * A list that is the same for everybody, stale while it revalidates: what an earlier start has saved shows at once, and a
 * newer list takes over. Declare its provider with `{ retry: false }`: it tries again when the network is back, and
 * whoever shows the failure offers that, too.
 */
export abstract class PublicListNotifier<Item> extends AsyncNotifier<readonly Item[]> {
  readonly #fetches = new SingleFlight<readonly Item[]>();
  #isFirstBuild = true;

  protected abstract readonly cached: readonly Item[] | undefined;
  protected abstract fetch(): Promise<readonly Item[]>;

  override build() {
    const { ref } = this;
    ref.onDispose(ref.read(networkRecoveryEventsProvider)(() => void this.#recover()));
    const cached = this.#isFirstBuild ? this.cached : undefined;
    this.#isFirstBuild = false;
    if (!cached) return this.#fetches.run(() => this.fetch());
    setTimeout(() => ref.alive && void this.reload());
    return cached;
  }

  /** Never fails: a failure becomes the state, beside the list so far. */
  async reload(): Promise<void> {
    // Without a list the failure gives way, so that the person sees their tap take effect.
    this.state = this.state.hasValue ? this.state.toLoading() : AsyncValue.loading();
    try {
      this.state = AsyncValue.of(await this.#fetches.run(() => this.fetch()));
    } catch (error) {
      this.state = this.state.toFailed(error);
    }
  }

  async #recover() {
    const { ref } = this;
    // What was asked for without a network may still get lost.
    if (this.#fetches.running) await this.reload();
    if (ref.alive && this.state.hasError) await this.reload();
  }
}
