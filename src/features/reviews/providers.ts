/** What other features and the application's root need of reviews. */
export { customerWorkerReviewPreviewProvider } from './application/worker-reviews.ts';
