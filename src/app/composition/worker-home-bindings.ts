import {
  keepWorkerAfterSalesFresh,
  workerAfterSalesProvider,
  workerAfterSalesRepositoryProvider,
} from '#features/after-sales/providers.ts';
import { workerOrdersProvider } from '#features/orders/providers.ts';
import { workerServiceAreaRepositoryProvider } from '#features/service-area/providers.ts';
import { type Binding, fillWith, override, overrideWith } from '#runtime/providers/index.ts';
import {
  workerOrderAttentionCountProvider,
  workerRefreshesProvider,
} from '#shared/application/feature-slots.ts';
import type { Network } from './network-bindings.ts';

/** What a technician settles with customers, and where they work. */
export const workerHomeBindings = ({ signedIn }: Network): readonly Binding[] => [
  override(
    workerAfterSalesRepositoryProvider,
    signedIn(async () => (await import('#api/worker-after-sales-api.ts')).WorkerAfterSalesApi),
  ),
  override(
    workerServiceAreaRepositoryProvider,
    signedIn(async () => (await import('#api/worker-service-area-api.ts')).WorkerServiceAreaApi),
  ),
  fillWith(workerRefreshesProvider, keepWorkerAfterSalesFresh),
  // New orders, and customers who want money back.
  overrideWith(workerOrderAttentionCountProvider, (ref) => {
    const orders = ref.watch(workerOrdersProvider).value?.items ?? [];
    const afterSales = ref.watch(workerAfterSalesProvider).value?.items ?? [];
    return (
      orders.filter(({ status }) => status === 'PENDING_WORKER_ACCEPTANCE').length +
      afterSales.filter(({ status }) => status === 'WAITING_WORKER').length
    );
  }),
];
