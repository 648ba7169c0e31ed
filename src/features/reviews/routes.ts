import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

export { ReviewsAvailabilityGate } from './presentation/reviews-availability-gate.tsx';

/** What customers say of a technician, as other customers read it. */
export const openCustomerWorkerReviews = (navigator: Navigator, _workerNo: string) =>
  navigator.push(comingPage('全部评价'));

/** What customers say of the signed-in technician. */
export const openWorkerReviews = (navigator: Navigator) => navigator.push(comingPage('客户评价'));
