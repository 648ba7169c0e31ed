/*
 * Adds up what waits for the technician's answer from two separately loaded lists: two new orders
 * and one after-sale make 3.
 */
import { workerAfterSalesProvider } from '#features/after-sales/providers.ts';
import { workerOrdersProvider } from '#features/orders/providers.ts';
import { provider } from '#runtime/providers/index.ts';

/** New orders, and customers who want money back. */
export const workerOrderAttentionCountProvider = provider('workerOrderAttentionCount', (ref) => {
  // A list that has no value yet counts as empty, so the number can grow as they load.
  const orders = ref.watch(workerOrdersProvider).value?.items ?? [];
  const afterSales = ref.watch(workerAfterSalesProvider).value?.items ?? [];
  return (
    orders.filter(({ status }) => status === 'PENDING_WORKER_ACCEPTANCE').length +
    afterSales.filter(({ status }) => status === 'WAITING_WORKER').length
  );
});
