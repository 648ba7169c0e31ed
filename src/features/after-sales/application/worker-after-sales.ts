import { workerAfterSalesRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { type OrderRealtimeState, workerOrderRealtimeProvider } from '#features/orders/providers.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import {
  AsyncNotifier,
  AsyncValue,
  asyncProvider,
  family,
  notifier,
  type Ref,
} from '#runtime/providers/index.ts';
import type { ShellRefreshes } from '#shared/application/feature-slots.ts';
import type { WorkerTab } from '#shared/application/shell-tabs.ts';

/** A timer asks for them every 30 s anyway, and would begin a provider's own tries anew each time. */
const keptFresh = { retry: false };

/** The newest after-sales of the technician's orders. */
export const workerAfterSalesProvider = asyncProvider(
  'workerAfterSales',
  (ref) => ref.watch(workerAfterSalesRepositoryProvider).list({ page: 1, pageSize: 20 }),
  keptFresh,
);

/** One after-sale, loaded again whenever something happens to its order. */
class WorkerAfterSaleDetail extends AsyncNotifier<WorkerAfterSaleModel> {
  readonly #afterSaleId: string;

  constructor(afterSaleId: string) {
    super();
    this.#afterSaleId = afterSaleId;
  }

  override build() {
    const { ref } = this;
    let reload: ReturnType<typeof setTimeout> | undefined;
    ref.onDispose(() => clearTimeout(reload));
    ref.listen(workerOrderRealtimeProvider, ({ reconnected, change }) => {
      const orderId = this.state?.value?.order.id;
      if (!reconnected && orderId !== undefined && change?.orderId !== orderId) return;
      // Debounced: one step of an after-sale often changes the order several times.
      clearTimeout(reload);
      reload = setTimeout(() => ref.invalidateSelf(), 250);
    });
    const afterSales = ref.watch(workerAfterSalesRepositoryProvider);
    const load = () => afterSales.get(this.#afterSaleId);
    // Nobody can answer an after-sale that may be outdated: a single lost request doesn’t wait for the timer.
    return this.state.hasError ? load() : load().catch(load);
  }

  /** Shows at once what the technician's own step has brought. */
  show(afterSale: WorkerAfterSaleModel) {
    this.state = AsyncValue.of(afterSale);
  }
}

export const workerAfterSaleDetailProvider = family((afterSaleId: string) =>
  notifier('workerAfterSaleDetail', () => new WorkerAfterSaleDetail(afterSaleId), keptFresh),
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
  ref.listen(workerOrderRealtimeProvider, (update) => {
    if (concernsAfterSales(update)) renewList();
  });
  return { resume: renewAll, tabs: { orders: renewList } };
}

const concernsAfterSales = ({ reconnected, change }: OrderRealtimeState) =>
  reconnected || change?.changeType === 'AFTER_SALE' || change?.changeType === 'REFUND';
