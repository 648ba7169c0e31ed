import { ServerClock } from '#api/client/server-clock.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { AsyncNotifier, AsyncValue, notifier } from '#runtime/providers/index.ts';
import { isOnTheWay } from './worker-live-location-coordinator.ts';

const key = 'worker.ownVisitStep';
const inUseSince = 'since ';

type VisitStep = Pick<FulfillmentOrderModel, 'id' | 'status' | 'fulfillmentEndedAt'>;

/**
 * How an order stood after the last step of a visit that was tapped on this phone, also before a restart; until the first
 * one, since when the technician uses this phone.
 */
class OwnVisitStep extends AsyncNotifier<string | undefined> {
  override async build() {
    try {
      const known = await secureStorage.read(key);
      if (known !== undefined) return known;
      const now = `${inUseSince}${ServerClock.instance.now().toISOString()}`;
      await secureStorage.write(key, now);
      return now;
    } catch {
      return undefined;
    }
  }

  async note(order: VisitStep): Promise<void> {
    // How a visit ended may be found out only when the technician is on the way to the next one.
    if (!isOnTheWay(order)) return;
    const step = stepOf(order);
    // What is being read from the device is older.
    await this.ref.outcome(ownVisitStepProvider);
    this.state = AsyncValue.of(step);
    // Without it the way is shown until the next start.
    await secureStorage.write(key, step).catch(() => undefined);
  }
}

const stepOf = ({ id, status }: VisitStep) => `${id} ${status}`;

/**
 * Whether this is the phone that the technician has with them, and not another one that lies at home: the order stands as
 * it was left here, or they have signed in here on the way.
 */
export function isTravelledWith(ownStep: string | undefined, order: FulfillmentOrderModel): boolean {
  if (!ownStep?.startsWith(inUseSince)) return ownStep === stepOf(order);
  const { departedAt } = order;
  return departedAt !== undefined && departedAt < new Date(ownStep.slice(inUseSince.length));
}

export const forgetOwnVisitStep = () => secureStorage.delete(key);

export const ownVisitStepProvider = notifier('ownVisitStep', () => new OwnVisitStep(), {
  keep: 'untilSignOut',
});
