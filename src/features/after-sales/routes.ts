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
