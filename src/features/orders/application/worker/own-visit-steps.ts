import { ServerClock } from '#api/client/server-clock.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { AsyncNotifier, AsyncValue, notifier } from '#runtime/providers/index.ts';

const key = 'worker.ownVisitStep';
const inUseSince = 'since ';
/** Nobody is on the way to more customers. */
const keptSteps = 20;

type VisitStep = Pick<FulfillmentOrderModel, 'id' | 'status' | 'fulfillmentEndedAt'>;

/** The technician travels to the customer, or waits at the door. */
export const isOnTheWay = ({ status, fulfillmentEndedAt }: VisitStep) =>
  ['EN_ROUTE', 'ARRIVED'].includes(status) && !fulfillmentEndedAt;

/**
 * How each order stood after the last step of its visit that was tapped on this phone, the newest one first, also before
 * a restart; and at the end, since when the technician uses this phone.
 */
class OwnVisitSteps extends AsyncNotifier<readonly string[]> {
  override async build() {
    try {
      const known = await secureStorage.read(key);
      if (known !== undefined) return known.split('\n');
      const now = `${inUseSince}${ServerClock.instance.now().toISOString()}`;
      await secureStorage.write(key, now);
      return [now];
    } catch {
      return [];
    }
  }

  async note(order: VisitStep): Promise<void> {
    // How a visit ended may be found out only when the technician is on the way to the next one.
    if (!isOnTheWay(order)) return;
    // What is being read from the device is older.
    await this.ref.outcome(ownVisitStepsProvider);
    const others = (this.state.value ?? []).filter((step) => !step.startsWith(`${order.id} `));
    const steps = [`${order.id} ${order.status}`, ...others].slice(0, keptSteps);
    this.state = AsyncValue.of(steps);
    // Without it the way is shown until the next start.
    await secureStorage.write(key, steps.join('\n')).catch(() => undefined);
  }
}

export interface TravelledOrder {
  readonly order: FulfillmentOrderModel;
  /** They may have signed in at home while another phone was on the way with them. */
  readonly isDoubtful: boolean;
}

/** The order to whose customer the technician travels with this phone: of several the one that was tapped last. */
export function travelledOrder(
  ownSteps: readonly string[],
  orders: readonly FulfillmentOrderModel[],
): TravelledOrder | undefined {
  const ways = orders.filter(isOnTheWay);
  for (const step of ownSteps) {
    const isDoubtful = step.startsWith(inUseSince);
    const signedInAt = new Date(step.slice(inUseSince.length));
    // An order that has gone further did so on another phone. One that hasn't come as far lacks what got lost.
    const order = ways.find(({ id, status, departedAt }) =>
      isDoubtful
        ? departedAt && departedAt < signedInAt
        : [`${id} ${status}`, `${id} ARRIVED`].includes(step),
    );
    if (order) return { order, isDoubtful };
  }
}

export const forgetOwnVisitSteps = () => secureStorage.delete(key);

export const ownVisitStepsProvider = notifier('ownVisitSteps', () => new OwnVisitSteps(), {
  keep: 'untilSignOut',
});
