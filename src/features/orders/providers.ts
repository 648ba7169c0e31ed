/** What other features and the app's root need of orders. */

export {
  customerRefundPreviewProvider,
  latestAfterSaleOf,
  orderWithAfterSales,
} from './application/customer/customer-order-after-sales.ts';
export {
  type AboutAfterSale,
  answerCancellation,
  applyForRefund,
  callInPlatform,
  cancelPaidOrder,
  cancelUnpaidOrder,
  customerOrderChanges,
  publishReview,
  withdrawAfterSale,
} from './application/customer/customer-order-changes.ts';
export {
  customerOrderAddressProvider,
  customerOrderListOf,
  customerOrderPollingProvider,
  customerOrderSummaryProvider,
  customerOrderTabsProvider,
} from './application/customer/customer-order-tabs.ts';
export { latestCustomerOrderProvider, latestWorkerOrderProvider } from './application/latest-order.ts';
export {
  OrderDetailController,
  type OrderDetailSource,
  type OrderDetailState,
} from './application/order-detail-controller.ts';
export { workerOrderEventLookupProvider } from './application/order-event-lookup.ts';
export { type OrderListProvider, workerOrdersProvider } from './application/order-list-controller.ts';
export {
  customerOrderRealtimeProvider,
  type OrderRealtimeState,
  workerOrderRealtimeProvider,
} from './application/order-realtime-controller.ts';
export {
  type WorkerLocationCheck,
  workerLocationCheckProvider,
} from './application/worker/worker-arrival-location.ts';
export {
  type AboutOrder,
  acceptOrder,
  ordersOf,
  rejectOrder,
  stepElsewhere,
  workerOrderChanges,
} from './application/worker/worker-order-changes.ts';
export {
  invalidateWorkerOrders,
  workerOrderListOf,
  workerWorkbenchSummaryProvider,
} from './application/worker/worker-order-lists.ts';
export { keepWorkerOrdersFresh } from './application/worker/worker-order-upkeep.ts';
export {
  endWaiting,
  incidentChange,
  startWaiting,
  submitEvidence,
  workerServiceIncidentProvider,
} from './application/worker/worker-service-incident.ts';
export {
  confirmArrival,
  moveOrder,
  OrderMovedOnException,
  startService,
} from './application/worker/worker-visit.ts';
export {
  customerOrderCacheProvider,
  OrderCache,
  workerOrderCacheProvider,
} from './data/order-cache.ts';
export {
  type CustomerOrderRepository,
  customerOrderRepositoryProvider,
} from './domain/customer-order-repository.ts';
export {
  customerOrderRealtimeRepositoryProvider,
  workerOrderRealtimeRepositoryProvider,
} from './domain/order-realtime-repository.ts';
export { workerOrderRepositoryProvider } from './domain/worker-order-repository.ts';
