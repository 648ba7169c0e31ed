import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

/** A technician's after-sale. Bring the order up to date when it has closed. */
export const openWorkerAfterSaleDetail = (
  navigator: Navigator,
  _afterSaleId: string,
  _initial?: WorkerAfterSaleModel,
) => navigator.push(comingPage('售后详情'));

export { UnreachableFeeAmounts } from './presentation/unreachable-fee-amounts.tsx';
