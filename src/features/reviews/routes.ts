import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const reviewsPage = lazyPage(() =>
  import('./presentation/worker-reviews-page.tsx').then((module) => module.WorkerReviewsPage),
);

/** What customers say of a technician, as other customers read it. */
export const openCustomerWorkerReviews = (navigator: Navigator, workerNo: string) =>
  navigator.push(reviewsPage({ workerNo }), { name: 'workerReviews' });

/** What customers say of the signed-in technician. */
export const openWorkerReviews = (navigator: Navigator) =>
  navigator.push(reviewsPage(), { name: 'workerReviews' });
