/*
 * Gives the rest of the app functions that open the after-sale pages without loading those pages
 * up front. Each page sits behind a dynamic import in `lazyPage`, and the functions push it onto
 * the navigator under a fixed route name.
 */
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

/**
 * Import the page's module here in no other way: a static import would pull it into the bundle of
 * whoever uses these functions. `then` picks the named export.
 */
const workerAfterSaleDetailPage = lazyPage(() =>
  import('./presentation/worker-after-sale-detail-page.tsx').then((m) => m.WorkerAfterSaleDetailPage),
);

/** A technician's after-sale. */
export const openWorkerAfterSaleDetail = (
  navigator: Navigator,
  afterSaleId: string,
  initial?: WorkerAfterSaleModel,
) => navigator.push(workerAfterSaleDetailPage({ afterSaleId, initial }), { name: 'workerAfterSaleDetail' });

const afterSaleApplyPage = lazyPage(() =>
  import('./presentation/customer-after-sale-apply-page.tsx').then((m) => m.CustomerAfterSaleApplyPage),
);
const afterSaleDetailPage = lazyPage(() =>
  import('./presentation/customer-after-sale-detail-page.tsx').then((m) => m.CustomerAfterSaleDetailPage),
);

/** The form for an after-sale, or for the next round of one; returns the id of the after-sale. */
export const openCustomerAfterSaleApply = (
  navigator: Navigator,
  form: Parameters<typeof afterSaleApplyPage>[0],
) => navigator.push<string>(afterSaleApplyPage(form), { name: 'customerAfterSaleApply' });

/** A customer's after-sale. */
export const openCustomerAfterSaleDetail = (
  navigator: Navigator,
  afterSaleId: string,
  initial?: CustomerOrderAfterSaleModel,
) => navigator.push(afterSaleDetailPage({ afterSaleId, initial }), { name: 'customerAfterSaleDetail' });
