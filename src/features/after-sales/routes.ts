import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const workerAfterSaleDetailPage = lazyPage(() =>
  import('./presentation/worker-after-sale-detail-page.tsx').then((m) => m.WorkerAfterSaleDetailPage),
);

/** A technician's after-sale. */
export const openWorkerAfterSaleDetail = (
  navigator: Navigator,
  afterSaleId: string,
  initial?: WorkerAfterSaleModel,
) => navigator.push(workerAfterSaleDetailPage({ afterSaleId, initial }), { name: 'workerAfterSaleDetail' });

export { AfterSaleApplicationCard } from './presentation/after-sale-application-card.tsx';
export { FeeRow } from './presentation/fee-row.tsx';
export { UnreachableFeeAmounts } from './presentation/unreachable-fee-amounts.tsx';
export { WorkerFeePlanAmounts } from './presentation/worker-fee-plan-amounts.tsx';
export { WorkerWithdrawUnreachableButton } from './presentation/worker-withdraw-buttons.tsx';
