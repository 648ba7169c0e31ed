import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import type { HomeServiceLocation } from '#features/service-location/domain/home-service-location.ts';
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const workersPage = lazyPage(() =>
  import('./presentation/customer-workers-page.tsx').then((module) => module.CustomerWorkersPage),
);

/** The customer's tab with the technicians near by. */
export const customerWorkersPage = () => workersPage({ isTab: true });

/** The same list as a page; a booking made from it uses the coupon. */
export const openWorkers = (navigator: Navigator, { couponId }: { readonly couponId?: string } = {}) =>
  navigator.push(workersPage({ couponId }), { name: 'workers' });

/** Lets a customer choose a technician who offers the service; returns nothing when they go back. */
export const pickWorker = (navigator: Navigator, service: ServiceItemModel) =>
  navigator.push<CustomerWorkerModel>(workersPage({ service, isPicker: true }), { name: 'workerPicker' });

interface WorkerDetailOptions {
  /** What is known of the technician already, so that the page isn't empty while it loads. */
  readonly worker?: CustomerWorkerModel;
  readonly couponId?: string | undefined;
  readonly location?: HomeServiceLocation;
}

const detailPage = lazyPage(() =>
  import('./presentation/worker-detail-page.tsx').then((module) => module.WorkerDetailPage),
);

/** A technician's page. */
export const openWorkerDetail = (navigator: Navigator, workerNo: string, options: WorkerDetailOptions = {}) =>
  navigator.push(detailPage({ workerNo, ...options }), { name: 'workerDetail' });

/** For lists of technicians: the first tap opens the page as fast as any other. */
export const preloadWorkerDetail = detailPage.preload;
