/*
 * Shows the rating, the most frequent tags and the first reviews of a technician, and reports
 * which of those reviews come into view. Reviews that came with the worker are used as they are;
 * only without them is the preview page asked for, and its items, count and average then take
 * over. The visit controller is both told of visible reviews and watched for view counts, so a new
 * count reaches the text under a review through the same provider.
 */
import { Fragment, useEffect, useRef } from 'react';
import type { CustomerWorkerModel, CustomerWorkerReviewModel } from '#api/customer-workers-models.ts';
import { type WorkerReviewPageModel, workerReviewTagLabel } from '#api/worker-reviews-models.ts';
import { customerWorkerReviewPreviewProvider } from '#features/reviews/providers.ts';
import { openCustomerWorkerReviews } from '#features/reviews/routes.ts';
import { ReviewContent } from '#features/reviews/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import {
  AsyncValue,
  type NotifierProvider,
  provider,
  useProviders,
  useValue,
} from '#runtime/providers/index.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useInView } from '#shared/ui/images/use-in-view.ts';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneEmptyImage } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import type { CustomerWorkerVisitController } from '../application/customer-worker-visit.ts';
import styles from './worker-reviews-preview.module.css';

/**
 * Limits only the reviews drawn in full. Tags gets the whole list, so its counts can be higher
 * than the reviews on screen suggest.
 */
const mostReviews = 2;
const mostTags = 4;

/**
 * Lets useValue be called on each render, as hooks require, even when there is nothing to fetch.
 * Its value is undefined, so the code below falls back to what the worker brought along.
 */
const nothingToLoadProvider = provider('nothingToLoad', () =>
  AsyncValue.of<WorkerReviewPageModel | undefined>(undefined),
);

interface WorkerReviewsPreviewProps {
  worker: CustomerWorkerModel;
  visit: NotifierProvider<CustomerWorkerVisitController>;
}

/** What customers say of the technician, in short. */
export function WorkerReviewsPreview({ worker, visit }: WorkerReviewsPreviewProps) {
  const { workerNo, recentReviews } = worker;
  const providers = useProviders();
  const route = useRoute();
  const viewCounts = useValue(visit);
  // Mostly the reviews come with the technician.
  const { value: page, loading } = useValue(
    recentReviews.length > 0 ? nothingToLoadProvider : customerWorkerReviewPreviewProvider(workerNo),
  );
  const reviews = page?.items ?? recentReviews;
  const shown = reviews.slice(0, mostReviews);
  // Uses || so that an average of 0 counts as none: a page with 0 and a worker with 4.5 give 4.5,
  // and if both lack one the header says 查看全部. The review count in the header uses ?? instead,
  // because there a 0 from the page is a real answer.
  const rating = page?.summary.averageRating || worker.averageRating;

  const box = useRef<HTMLDivElement>(null);
  const isInView = useInView(box);
  // The list of shown reviews is a new array on each render and would restart the effect each
  // time. Joined into one string, such as a,b, it compares by content, so the effect runs again
  // only when the ids themselves change.
  const shownIds = shown.map(({ id }) => id).join();
  useEffect(() => {
    // Without reviews the string is empty, and splitting it would still yield one empty id to
    // report.
    if (!isInView || !shownIds) return;
    for (const id of shownIds.split(',')) void providers.notifier(visit).reviewVisible(workerNo, id);
  }, [providers, visit, isInView, shownIds, workerNo]);

  return (
    <div ref={box} className={styles.preview}>
      <CorvanePressable
        className={styles.header}
        onPressed={() => void openCustomerWorkerReviews(route, workerNo)}
      >
        <h2>{`用户评价（${page?.summary.reviewCount ?? worker.reviewCount}）`}</h2>
        {rating ? (
          <span className={styles.score}>{`综合评分 ${rating.toFixed(1)}`}</span>
        ) : (
          <span className={styles.more}>查看全部</span>
        )}
        <CorvaneDisclosureArrow size={20} />
      </CorvanePressable>
      <Tags reviews={reviews} />
      {shown.map((review, index) => (
        <Fragment key={review.id}>
          {index > 0 && <CorvaneInsetDivider indent={16} endIndent={16} />}
          <div className={styles.review}>
            <ReviewContent isPreview review={review} />
            <CorvaneText as="p" className={styles.views}>
              {`浏览 ${viewCounts.get(review.id) ?? review.viewCount}`}
            </CorvaneText>
          </div>
        </Fragment>
      ))}
      {shown.length === 0 &&
        (loading ? (
          <div className={styles.loading}>
            <CorvaneCircularProgress strokeWidth={3} />
          </div>
        ) : (
          <div className={styles.none}>
            <CorvaneEmptyImage type="messages" />
            暂无评价
          </div>
        ))}
    </div>
  );
}

/** What is said most often. */
function Tags({ reviews }: { reviews: readonly CustomerWorkerReviewModel[] }) {
  // Tags are grouped by code, and the label is taken from the first review that has the code. An
  // entry is changed in place after that, so three reviews with the same code leave one entry with
  // count 3.
  const tags = new Map<string, { readonly label: string; count: number }>();
  for (const review of reviews) {
    for (const code of review.tagCodes) {
      const tag = tags.get(code) ?? { label: workerReviewTagLabel(review, code), count: 0 };
      tag.count += 1;
      tags.set(code, tag);
    }
  }
  if (tags.size === 0) return null;
  // The spread makes an array, since the values of a Map can't be sorted directly. Sorting is
  // stable, so equal counts keep the order in which they were first met: A 2, B 3, C 2 becomes B,
  // A, C.
  const mostFrequent = [...tags.values()].sort((one, other) => other.count - one.count).slice(0, mostTags);
  return (
    <ul className={styles.tags}>
      {mostFrequent.map(({ label, count }) => (
        <li key={label} className={styles.tag}>
          {`${label} ${count}`}
        </li>
      ))}
    </ul>
  );
}
