import { isJsonObject } from '#api/json/index.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { HeldLease } from './held-lease.ts';
import { OrderRealtimeChangeModel } from './order-realtime-change-model.ts';
import type { RealtimeConnectionManager } from './realtime-connection-manager.ts';
import { realtimeLog } from './realtime-log.ts';

const log = realtimeLog('corvane.order_realtime');

/** Hears what happens to the orders of the signed-in account. */
export class OrderRealtimeClient {
  readonly changes = new Broadcast<OrderRealtimeChangeModel>();
  /** After each connection: what happened before has to be asked for. */
  readonly ready = new Broadcast();
  readonly #held: HeldLease;

  constructor(manager: Pick<RealtimeConnectionManager, 'acquire'>) {
    this.#held = new HeldLease(manager, '/orders', (lease) => {
      lease.on('order.changed', (payload) => this.#receive(payload));
      lease.on('order.ready', () => this.ready.emit());
      lease.on('order.error', () => log.info('Socket.IO order namespace rejected authentication'));
      lease.onConnectError((error) => log.warn(`Socket.IO order connection failed: ${error}`));
      lease.onDisconnect((reason) => log.info(`Socket.IO order namespace disconnected: ${reason}`));
    });
  }

  /** `force` repeats `ready` for this client when the connection is up already. */
  connect(force = false) {
    this.#held.connect(force);
  }

  disconnect() {
    this.#held.disconnect();
  }

  /** The server's time in milliseconds since 1970, while the connection is ready. */
  get serverTimeMs() {
    return this.#held.current?.serverTimeMs;
  }

  /** Informs the server that the technician was alerted. Gets lost without a connection. */
  confirmWorkerAlert(eventId: string) {
    this.#held.current?.sendVolatile(eventId);
  }

  #receive(payload: unknown) {
    if (!isJsonObject(payload)) return;
    let change: OrderRealtimeChangeModel;
    try {
      change = OrderRealtimeChangeModel.fromJson(payload);
    } catch (error) {
      log.warn('Invalid order realtime event:', error);
      return;
    }
    this.changes.emit(change);
  }
}
