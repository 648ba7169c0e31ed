/*
 * Tells the order detail where a technician's order comes from: its cache, its realtime news and a
 * load that fetches the order first and its after-sales history second, since the history is
 * looked up by the loaded order.
 */
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { workerOrderAfterSaleLookupProvider } from '#features/after-sales/providers.ts';
import { workerOrderCacheProvider } from '../../data/order-cache.ts';
import { workerOrderRepositoryProvider } from '../../domain/worker-order-repository.ts';
import type { OrderDetailSource } from '../order-detail-controller.ts';
import { workerOrderEventLookupProvider } from '../order-event-lookup.ts';
import { workerOrderRealtimeProvider } from '../order-realtime-controller.ts';

export const workerOrderDetailSource: OrderDetailSource<WorkerAfterSaleModel> = {
  cache: workerOrderCacheProvider,
  realtime: workerOrderRealtimeProvider,
  async load(providers, orderId, event) {
    const order = event
      ? await providers.read(workerOrderEventLookupProvider).get(orderId, event)
      : await providers.read(workerOrderRepositoryProvider).get(orderId);
    // Only the history is covered: if it fails, the order still shows, with the error beside it. A
    // failed order rejects the whole load.
    try {
      return { order, afterSales: await providers.read(workerOrderAfterSaleLookupProvider).history(order) };
    } catch (error) {
      return { order, error };
    }
  },
};
