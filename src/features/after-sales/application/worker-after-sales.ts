import { type OrderRealtimeState, workerOrderRealtimeProvider } from '#features/orders/providers.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { asyncProvider, family, type Ref } from '#runtime/providers/index.ts';
import type { ShellRefreshes } from '#shared/application/feature-slots.ts';
import type { WorkerTab } from '#shared/application/shell-tabs.ts';
import { workerAfterSalesRepositoryProvider } from '../domain/worker-after-sales-repository.ts';

/** The newest after-sales of the technician's orders. */
export const workerAfterSalesProvider = asyncProvider('workerAfterSales', (ref) =>
  ref.watch(workerAfterSalesRepositoryProvider).list({ page: 1, pageSize: 20 }),
);

/** One after-sale, loaded anew whenever something happens to its order. */
export const workerAfterSaleDetailProvider = family((afterSaleId: string) =>
  asyncProvider('workerAfterSaleDetail', async (ref) => {
    let orderId: string | undefined;
    let reload: ReturnType<typeof setTimeout> | undefined;
    ref.onDispose(() => clearTimeout(reload));
    ref.listen(workerOrderRealtimeProvider, ({ reconnected, change }) => {
      if (!reconnected && orderId !== undefined && change?.orderId !== orderId) return;
      // One step of an after-sale often changes the order several times.
      clearTimeout(reload);
      reload = setTimeout(() => ref.invalidateSelf(), 250);
    });
    const afterSale = await ref.watch(workerAfterSalesRepositoryProvider).get(afterSaleId);
    orderId = afterSale.order.id;
    return afterSale;
  }),
);

/** The bytes of a photo that belongs to an after-sale. */
export const workerAfterSaleEvidenceProvider = family(
  ({ afterSaleId, evidenceId }: { readonly afterSaleId: string; readonly evidenceId: string }) =>
    asyncProvider('workerAfterSaleEvidence', (ref) =>
      ref.watch(workerAfterSalesRepositoryProvider).downloadEvidence(afterSaleId, evidenceId),
    ),
);

/** Keeps the after-sales up to date for as long as the technician's shell shows. */
export function keepWorkerAfterSalesFresh(ref: Ref): ShellRefreshes<WorkerTab> {
  const renewList = () => ref.invalidate(workerAfterSalesProvider);
  const renewAll = () => {
    renewList();
    ref.invalidate(workerAfterSaleDetailProvider);
  };
  const timer = setInterval(() => lifecycle.state !== 'paused' && renewAll(), 30_000);
  ref.onDispose(() => clearInterval(timer));
  ref.listen(workerOrderRealtimeProvider, (news) => {
    if (concernsAfterSales(news)) renewList();
  });
  return { resume: renewAll, tabs: { orders: renewList } };
}

const concernsAfterSales = ({ reconnected, change }: OrderRealtimeState) =>
  reconnected || change?.changeType === 'AFTER_SALE' || change?.changeType === 'REFUND';
