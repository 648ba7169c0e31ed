/** What other features and the application's root need of orders. */
export {
  cancelUnpaidOrder,
  customerOrderChanges,
} from './application/customer/customer-order-changes.ts';
export {
  customerOrderSummaryProvider,
  customerOrderTabsProvider,
} from './application/customer/customer-order-tabs.ts';
export { workerOrdersProvider } from './application/order-list-controller.ts';
export {
  customerOrderRealtimeProvider,
  type OrderRealtimeState,
  workerOrderRealtimeProvider,
} from './application/order-realtime-controller.ts';
export { acceptOrder, rejectOrder, workerOrderChanges } from './application/worker/worker-order-changes.ts';
export {
  invalidateWorkerOrders,
  workerWorkbenchSummaryProvider,
} from './application/worker/worker-order-lists.ts';
export { keepWorkerOrdersFresh } from './application/worker/worker-order-upkeep.ts';
export { endWaiting } from './application/worker/worker-service-incident.ts';
export {
  customerOrderCacheProvider,
  OrderCache,
  workerOrderCacheProvider,
} from './data/order-cache.ts';
export {
  type CustomerOrderRepository,
  customerOrderRepositoryProvider,
  customerReviewRepositoryProvider,
} from './domain/customer-order-repository.ts';
export {
  customerOrderRealtimeRepositoryProvider,
  workerOrderRealtimeRepositoryProvider,
} from './domain/order-realtime-repository.ts';
export { workerOrderRepositoryProvider } from './domain/worker-order-repository.ts';
