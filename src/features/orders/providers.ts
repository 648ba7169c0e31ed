/** What other features and the application's root need of orders. */
export {
  customerOrderRealtimeProvider,
  type OrderRealtimeState,
  workerOrderRealtimeProvider,
} from './application/order-realtime-controller.ts';
export {
  customerOrderCacheProvider,
  OrderCache,
  type OrderCacheChange,
  workerOrderCacheProvider,
} from './data/order-cache.ts';
export {
  type CustomerOrderRepository,
  type CustomerReviewRepository,
  customerOrderRepositoryProvider,
  customerReviewRepositoryProvider,
} from './domain/customer-order-repository.ts';
export {
  customerOrderRealtimeRepositoryProvider,
  workerOrderRealtimeRepositoryProvider,
} from './domain/order-realtime-repository.ts';
export {
  type WorkerOrderRepository,
  workerOrderRepositoryProvider,
} from './domain/worker-order-repository.ts';
