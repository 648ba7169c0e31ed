import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import type { HomeServiceLocation } from '#features/home/domain/home-service-location.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

/** The customer's tab with the technicians near by. */
export const customerWorkersPage = () => comingPage('技师');

/** The same list as a page; a booking made from it uses the coupon. */
export const openWorkers = (navigator: Navigator, _options: { readonly couponId?: string } = {}) =>
  navigator.push(comingPage('技师'));

/** Lets a customer choose a technician who offers the service; returns nothing when they go back. */
export const pickWorker = (navigator: Navigator, _service: ServiceItemModel) =>
  navigator.push<CustomerWorkerModel>(comingPage('选择技师'));

interface WorkerDetailOptions {
  /** What is known of the technician already, so that the page isn't empty while it loads. */
  readonly worker?: CustomerWorkerModel;
  readonly couponId?: string;
  readonly location?: HomeServiceLocation;
}

/** A technician's page. */
export const openWorkerDetail = (
  navigator: Navigator,
  _workerNo: string,
  _options: WorkerDetailOptions = {},
) => navigator.push(comingPage('技师详情'));

export { WorkerTravelText } from './presentation/worker-travel-text.tsx';
