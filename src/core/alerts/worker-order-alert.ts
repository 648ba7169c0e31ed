import type { OrderRealtimeChangeModel } from '#api/realtime/order-realtime-change-model.ts';
import { realtimeLog } from '#api/realtime/realtime-log.ts';
import {
  type ArgumentsOf,
  type Host,
  type HostCalls,
  HostError,
  HostMethodMissing,
  host,
} from '#platform/host/index.ts';
import { provider } from '#runtime/providers/index.ts';
import { RecentIds } from './recent-ids.ts';

const channel = 'cn.kestrafe.customer/getui_push';
type HostAlert = ArgumentsOf<HostCalls[typeof channel]['postWorkerOrderAlert']>[0];

/** The state that the order must still be in for each alert. */
const statuses = new Map([
  ['ORDER_NEW', 'PENDING_WORKER_ACCEPTANCE'],
  ['ORDER_CANCELLED_BY_CUSTOMER', 'CANCELLED'],
]);

const shortestValidityMs = 500;
const longestValidityMs = 2_000;
/** The host needs a moment to show an alert. */
const reserveMs = 250;

/** Has the host alert a technician at once to what came over the realtime connection; the system's push may take longer. */
export class WorkerOrderAlert {
  readonly #host: Host;
  readonly #alerted = new RecentIds(256);

  constructor(host: Host) {
    this.#host = host;
  }

  /** Returns whether the host has posted the alert. No event is tried twice. */
  async post(change: OrderRealtimeChangeModel, serverTimeMs: number | undefined): Promise<boolean> {
    const { changeType, eventId, occurredAt, orderId, status, workerAlert } = change;
    if (!workerAlert || serverTimeMs === undefined) return false;
    if (changeType !== 'STATUS' || !orderId || !eventId) return false;
    // A greeting that took long leaves the server's time behind.
    const validityMs = workerAlert.until - Math.max(serverTimeMs, occurredAt.getTime());
    if (validityMs < shortestValidityMs || validityMs > longestValidityMs) return false;
    const { type, title, body } = workerAlert;
    if (statuses.get(type) !== status || !this.#alerted.add(eventId)) return false;
    const expiresAtMs = Date.now() + validityMs - reserveMs;
    return this.#postToHost({ eventId, orderId, type, expiresAtMs, title, body });
  }

  async #postToHost(alert: HostAlert) {
    try {
      return (await this.#host.invoke(channel, 'postWorkerOrderAlert', alert)) === true;
    } catch (error) {
      if (error instanceof HostMethodMissing) return false;
      if (!(error instanceof HostError)) throw error;
      realtimeLog('corvane.order_realtime').warn(`订单本地通知不可用，保留系统推送 (${error.message})`);
      return false;
    }
  }
}

export const workerOrderAlertProvider = provider('workerOrderAlert', () => new WorkerOrderAlert(host), {
  keep: true,
});
