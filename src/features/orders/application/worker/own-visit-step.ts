import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { AsyncNotifier, AsyncValue, notifier } from '#runtime/providers/index.ts';
import { isOnTheWay } from './worker-live-location-coordinator.ts';

const key = 'worker.ownVisitStep';

/**
 * How an order stood after the last step of a visit that was tapped on this phone, also before a restart. If it still
 * stands so, this is the phone that the technician has with them: another one may lie at home.
 */
class OwnVisitStep extends AsyncNotifier<string | undefined> {
  override build() {
    return secureStorage.read(key).catch(() => undefined);
  }

  async note(order: FulfillmentOrderModel): Promise<void> {
    const known = await this.ref.outcome(ownVisitStepProvider);
    // How another visit ended may be found out only when the technician is on the way to the next one.
    if (!isOnTheWay(order) && !known?.startsWith(`${order.id} `)) return;
    const step = stepOf(order);
    this.state = AsyncValue.of(step);
    // Without it the way is shown until the next start.
    await secureStorage.write(key, step).catch(() => undefined);
  }
}

export const stepOf = ({ id, status, fulfillmentEndedAt }: FulfillmentOrderModel) =>
  [id, status, ...(fulfillmentEndedAt ? ['ended'] : [])].join(' ');

export const forgetOwnVisitStep = () => secureStorage.delete(key);

export const ownVisitStepProvider = notifier('ownVisitStep', () => new OwnVisitStep(), {
  keep: 'untilSignOut',
});
