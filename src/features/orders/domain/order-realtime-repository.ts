/*
 * Declares two separate ports for order changes, one per role, that share one type: a view of the
 * realtime client narrowed to the members picked here.
 */
import type { OrderRealtimeClient } from '#api/realtime/order-realtime-client.ts';
import { port } from '#runtime/providers/index.ts';

/** Each role's connection for changes to its orders. */
export type OrderRealtimeRepository = Pick<
  OrderRealtimeClient,
  'changes' | 'ready' | 'connect' | 'disconnect' | 'serverTimeMs' | 'confirmWorkerAlert'
>;

export const customerOrderRealtimeRepositoryProvider = port<OrderRealtimeRepository>(
  'CustomerOrderRealtimeRepository',
);

export const workerOrderRealtimeRepositoryProvider = port<OrderRealtimeRepository>(
  'WorkerOrderRealtimeRepository',
);
