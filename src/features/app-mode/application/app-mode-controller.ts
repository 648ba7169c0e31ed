import { authProvider } from '#features/auth/providers.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { AsyncNotifier, AsyncValue, notifier } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import { customerShellTabProvider } from '#shared/application/shell-tabs.ts';
import { appModePreferenceStoreProvider } from '../data/app-mode-preference-store.ts';

/** Whether the signed-in account is used as a customer or as a technician; every account is asked for its own. */
export class AppModeController extends AsyncNotifier<AppMode> {
  readonly #workerSelection = new SingleFlight<boolean>();
  readonly #writes = new SerialQueue();
  /** Incremented when the person switches back to being a customer, which cancels what is waiting. */
  #generation = 0;

  override async build(): Promise<AppMode> {
    const { ref } = this;
    const accountId = ref.watch(authProvider, (state) => state.session?.accountId);
    if (accountId === undefined) return 'customer';
    try {
      return (await ref.read(appModePreferenceStoreProvider).read(accountId)) ?? 'customer';
    } catch {
      return 'customer';
    }
  }

  /** Returns whether the mode is now this one: technicians who may not work yet stay customers. */
  select(mode: AppMode): Promise<boolean> {
    if (mode === 'worker') return this.#workerSelection.run(() => this.#selectWorker());
    this.#generation += 1;
    return this.#apply('customer');
  }

  async #selectWorker(): Promise<boolean> {
    const { ref } = this;
    if (this.#accountId === undefined) return false;
    const isWanted = this.#untilOvertaken();
    const loading = ref.refresh(workerProfileProvider);
    // Until the technician's shell takes it over, which would load it again.
    const letGoOfProfile = ref.listen(workerProfileProvider, () => {});
    try {
      const profile = await loading;
      if (!isWanted()) return false;
      if (profile.canEnterWorkbench) return await this.#apply('worker');
      if (this.state.value === 'worker') await this.#apply('customer');
      return false;
    } finally {
      letGoOfProfile();
    }
  }

  async #apply(mode: AppMode): Promise<boolean> {
    const { ref } = this;
    const accountId = this.#accountId;
    const isWanted = this.#untilOvertaken();
    const written = await this.#writes.run(async () => {
      if (isWanted() && accountId !== undefined) {
        await ref.read(appModePreferenceStoreProvider).write(accountId, mode);
      }
      return isWanted();
    });
    if (!written) return false;
    if (mode === 'customer') ref.notifier(customerShellTabProvider).select('home');
    this.state = AsyncValue.of(mode);
    return true;
  }

  #untilOvertaken(): () => boolean {
    const { ref } = this;
    const generation = this.#generation;
    const accountId = this.#accountId;
    return () => ref.alive && generation === this.#generation && accountId === this.#accountId;
  }

  get #accountId() {
    return this.ref.read(authProvider).session?.accountId;
  }
}

export const appModeProvider = notifier('appMode', () => new AppModeController(), { keep: true });
