/** What other features and the app's root need of reviews. */
export { customerWorkerReviewPreviewProvider } from './application/worker-reviews.ts';
