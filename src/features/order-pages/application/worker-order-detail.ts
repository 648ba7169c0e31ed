/*
 * Tells the shared order detail how a technician's order is cached, followed and loaded. The order
 * comes first, since its after-sales are looked up from it.
 */
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { workerOrderAfterSaleLookupProvider } from '#features/after-sales/providers.ts';
import { workerOrderRepositoryProvider } from '#features/orders/domain/worker-order-repository.ts';
import type { OrderDetailSource } from '#features/orders/providers.ts';
import {
  workerOrderCacheProvider,
  workerOrderEventLookupProvider,
  workerOrderRealtimeProvider,
} from '#features/orders/providers.ts';

export const workerOrderDetailSource: OrderDetailSource<WorkerAfterSaleModel> = {
  cache: workerOrderCacheProvider,
  realtime: workerOrderRealtimeProvider,
  async load(providers, orderId, event) {
    const order = event
      ? await providers.read(workerOrderEventLookupProvider).get(orderId, event)
      : await providers.read(workerOrderRepositoryProvider).get(orderId);
    // Only the history is guarded: a failure to get the order rejects the load, while a failed
    // history still returns the order along with the error.
    try {
      return { order, afterSales: await providers.read(workerOrderAfterSaleLookupProvider).history(order) };
    } catch (error) {
      return { order, error };
    }
  },
};
