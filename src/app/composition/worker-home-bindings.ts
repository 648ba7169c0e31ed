/*
 * Fills the slots of a technician's shell with a refresher for after-sales and with the number on
 * the orders entry. The number is derived from two watched lists, so it follows them without being
 * set by anybody.
 */
import { keepWorkerAfterSalesFresh, workerAfterSalesProvider } from '#features/after-sales/providers.ts';
import { workerOrdersProvider } from '#features/orders/providers.ts';
import { type Binding, fillWith, overrideWith } from '#runtime/providers/index.ts';
import {
  workerOrderAttentionCountProvider,
  workerRefreshesProvider,
} from '#shared/application/feature-slots.ts';

/** What a technician's shell keeps up to date, and counts. */
export const workerHomeBindings: readonly Binding[] = [
  fillWith(workerRefreshesProvider, keepWorkerAfterSalesFresh),
  // New orders, and customers who want money back.
  overrideWith(workerOrderAttentionCountProvider, (ref) => {
    // A list without a value yet counts as empty. With 2 orders to accept and 1 after-sale
    // waiting, the number is 3.
    const orders = ref.watch(workerOrdersProvider).value?.items ?? [];
    const afterSales = ref.watch(workerAfterSalesProvider).value?.items ?? [];
    return (
      orders.filter(({ status }) => status === 'PENDING_WORKER_ACCEPTANCE').length +
      afterSales.filter(({ status }) => status === 'WAITING_WORKER').length
    );
  }),
];
