/** What other features draw with, and the hooks that go with it. */
export { RatingStars } from './presentation/rating-stars.tsx';
export { ReviewContent } from './presentation/review-content.tsx';
export { ReviewsAvailabilityGate } from './presentation/reviews-availability-gate.tsx';
