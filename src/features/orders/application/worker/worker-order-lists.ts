import { asyncProvider, type Providers } from '#runtime/providers/index.ts';
import { serverTimeProvider } from '#shared/application/server-time.ts';
import { dateText } from '#shared/format/dates.ts';
import type { OrderListTab } from '../../domain/order-list-tab.ts';
import { workerOrderRepositoryProvider } from '../../domain/worker-order-repository.ts';
import {
  type OrderListProvider,
  workerAfterSaleOrderListProvider,
  workerOrdersProvider,
  workerRegularOrderListProvider,
} from '../order-list-controller.ts';
import { countedAfterNews, workerOrderRealtimeProvider } from '../order-realtime-controller.ts';

/** The technician's day in numbers. */
export const workerWorkbenchSummaryProvider = asyncProvider('workerWorkbenchSummary', (ref) => {
  // At midnight the backend begins to count anew.
  ref.watch(serverTimeProvider, dateText);
  const count = ref.watch(workerOrderRepositoryProvider).getWorkbenchSummary();
  return countedAfterNews(ref, workerOrderRealtimeProvider, count);
});

/** The list that a tab of the technician's orders shows a part of. */
export function workerOrderListOf(tab: OrderListTab): OrderListProvider {
  if (tab === 'all' || tab === 'cancelled') return workerOrdersProvider;
  return tab === 'afterSale' ? workerAfterSaleOrderListProvider : workerRegularOrderListProvider;
}

/** Has the technician's lists and numbers loaded again. The customer's have `CustomerOrderTabs`. */
export function invalidateWorkerOrders(providers: Providers) {
  providers.invalidate(workerOrdersProvider);
  providers.invalidate(workerRegularOrderListProvider);
  providers.invalidate(workerAfterSaleOrderListProvider);
  providers.invalidate(workerWorkbenchSummaryProvider);
}
