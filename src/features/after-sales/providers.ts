/** What other features and the app's root need of after-sales. */

export { CustomerAfterSaleDetailController } from './application/customer-after-sale-detail-controller.ts';
export { keepWorkerAfterSalesFresh, workerAfterSalesProvider } from './application/worker-after-sales.ts';
export {
  pendingWorkerAfterSale,
  workerOrderAfterSaleLookupProvider,
} from './application/worker-order-after-sale-lookup.ts';
