import { workerOrdersProvider, workerWorkbenchSummaryProvider } from '#features/orders/providers.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { workerServiceAreaProvider } from '#features/service-area/providers.ts';
import { Notifier, notifier } from '#runtime/providers/index.ts';

/** Switches between taking orders and resting. The state is what the switch is on its way to, if it is. */
export class WorkerHomeAvailabilityController extends Notifier<boolean | undefined> {
  override build(): boolean | undefined {
    return undefined;
  }

  /** Returns whether it was this call that switched: a second one meanwhile does nothing. */
  async setAvailable(isAvailable: boolean): Promise<boolean> {
    if (this.state !== undefined) return false;
    const { ref } = this;
    const area = ref.notifier(workerServiceAreaProvider);
    const release = ref.hold();
    this.state = isAvailable;
    try {
      await area.updateWorkStatus(isAvailable ? 'AVAILABLE' : 'OFFLINE');
      return ref.alive;
    } finally {
      if (ref.alive) this.state = undefined;
      release();
    }
  }

  /** Loads everything on the workbench again, which shows its failures. */
  async refresh(): Promise<void> {
    const { ref } = this;
    if (this.state === undefined) ref.invalidate(workerServiceAreaProvider);
    await Promise.allSettled([
      ref.notifier(workerProfileProvider).reload(),
      ref.refresh(workerOrdersProvider),
      ref.refresh(workerWorkbenchSummaryProvider),
    ]);
  }
}

export const workerHomeAvailabilityProvider = notifier(
  'workerHomeAvailability',
  () => new WorkerHomeAvailabilityController(),
);
