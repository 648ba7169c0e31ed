/*
 * Shows the reviews of one technician in tabs, one for each filter. The page first loads the 'all'
 * list, whose summary fills the header and the counts on the tabs; then each filter gets a
 * preloader and a list. Rows report when they come into view, and one map for the whole page
 * remembers which reviews were noted. A missing workerNo means the signed-in technician's own
 * reviews: the rows then have no action bar and no views are noted.
 */
import { clsx } from 'clsx';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { CustomerWorkerReviewModel } from '#api/customer-workers-models.ts';
import type { WorkerReviewFilter } from '#api/worker-reviews-api.ts';
import type { WorkerReviewSummaryModel } from '#api/worker-reviews-models.ts';
import { useKept, useProviders } from '#runtime/providers/index.ts';
import { reloadFromTop } from '#shared/application/paginated-list-notifier.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAttempt } from '#shared/ui/buttons/use-attempt.ts';
import { useInView } from '#shared/ui/images/use-in-view.ts';
import { CorvaneListContent } from '#shared/ui/lists/corvane-list-content.tsx';
import { useProviderList } from '#shared/ui/lists/use-provider-list.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePinnedTabs } from '#shared/ui/tabs/corvane-pinned-tabs.tsx';
import { CorvaneTabBar } from '#shared/ui/tabs/corvane-tab-bar.tsx';
import { useTabController } from '#shared/ui/tabs/tab-controller.ts';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  customerReviewViewsProvider,
  reviewFilters,
  workerReviewListProvider,
} from '../application/worker-reviews.ts';
import { CustomerReviewActionBar } from './customer-review-action-bar.tsx';
import { ReviewContent } from './review-content.tsx';
import { ReviewSummary } from './review-summary.tsx';
import { ReviewsAvailabilityGate } from './reviews-availability-gate.tsx';
import styles from './worker-reviews-page.module.css';

interface WorkerReviewsPageProps {
  /** Whose reviews a customer reads. The signed-in technician reads their own without a number. */
  workerNo?: string | undefined;
}

/**
 * The gate stands outside Loaded, so the list isn't loaded while reviews are switched off.
 * Whichever tab is opened later, the summary comes from the 'all' list.
 */
export const WorkerReviewsPage = ({ workerNo }: WorkerReviewsPageProps) => (
  <ReviewsAvailabilityGate>
    <CorvanePage scrollsInside appBar={<CorvaneAppBar title="客户评价" />}>
      <Loaded from={workerReviewListProvider({ workerNo, filter: 'all' })} failure="评价加载失败">
        {({ summary }) => <ReviewTabs workerNo={workerNo} summary={summary} />}
      </Loaded>
    </CorvanePage>
  </ReviewsAvailabilityGate>
);

/**
 * Labels, pages and preloaders are all built from reviewFilters, so a tab's index means the same
 * filter in each of them.
 */
function ReviewTabs({ workerNo, summary }: WorkerReviewsPageProps & { summary: WorkerReviewSummaryModel }) {
  const providers = useProviders();
  const attempt = useAttempt(() => CorvaneToast.info('评价刷新失败，请稍后重试', 4000));
  const tabs = useTabController();
  // At a scale of exactly 1.1 the label and count keep their usual layout; anything above adds the
  // stacked class.
  const isTextLarge = useTextScale() > 1.1;
  // Shared by all lists, so a review that appears under both 'all' and 'fiveStar' is noted once.
  const noteView = useReviewViews(workerNo);
  const refresh = () => {
    // Read at the moment of the pull, so the tab open then is the one reloaded. An index without a
    // filter falls back to 'all'.
    const filter = reviewFilters[tabs.state.selected] ?? 'all';
    return attempt(() => reloadFromTop(providers, workerReviewListProvider({ workerNo, filter })));
  };
  // The Record type demands an entry for each filter, so a new filter doesn't compile until it has
  // a label and a count. The order of the tabs comes from reviewFilters, not from here.
  const counts: Record<WorkerReviewFilter, readonly [string, number]> = {
    all: ['全部', summary.reviewCount],
    fiveStar: ['五星', summary.fiveStarCount],
    withContent: ['有内容', summary.withContentCount],
    lowScore: ['低分', summary.lowScoreCount],
  };
  return (
    <>
      {reviewFilters.map((filter) => (
        <Preload key={filter} workerNo={workerNo} filter={filter} />
      ))}
      <CorvanePinnedTabs
        tabs={tabs}
        header={<ReviewSummary summary={summary} />}
        bar={
          <CorvaneTabBar
            size="small"
            tabs={tabs}
            className={styles.bar}
            labels={reviewFilters.map((filter) => {
              const [label, count] = counts[filter];
              return (
                <span key={filter} className={clsx(styles.tab, isTextLarge && styles.stacked)}>
                  {label}
                  <small>{count}</small>
                </span>
              );
            })}
          />
        }
        pages={reviewFilters.map((filter) => (
          <ReviewList key={filter} workerNo={workerNo} filter={filter} onSeen={noteView} />
        ))}
        onRefresh={refresh}
        testId="workerReviewScroll"
      />
    </>
  );
}

interface ReviewListProps extends WorkerReviewsPageProps {
  filter: WorkerReviewFilter;
}

/** Loads a tab before it is opened. */
function Preload({ workerNo, filter }: ReviewListProps) {
  // Being a component of its own lets each filter have its own hook call while the parent maps
  // over the list.
  useKept(workerReviewListProvider({ workerNo, filter }));
  return null;
}

/**
 * The row builder is made on the first render and keeps the workerNo and onSeen of that moment, so
 * both must stay the same while the list is mounted.
 */
function ReviewList({ workerNo, filter, onSeen }: ReviewListProps & { onSeen: (reviewId: string) => void }) {
  const list = useProviderList(workerReviewListProvider({ workerNo, filter }), '评价加载失败');
  // The same function on every render keeps rows as they are.
  const [reviewRow] = useState(() => (review: CustomerWorkerReviewModel) => (
    <ReviewRow review={review} workerNo={workerNo} onSeen={onSeen} />
  ));
  // The footer checks its cases in order: a failed load of more rows wins and offers a retry
  // through the same onLoadMore, then comes the spinner, then the hint to pull, and the closing
  // line only when nothing is left.
  return (
    <CorvaneListContent
      {...list}
      itemBuilder={reviewRow}
      gap={12}
      padding="8px max(16px, 50% - 320px) calc(24px + var(--safe-bottom))"
      empty={<CorvaneEmpty type="messages" title="暂无评价" />}
      footer={
        <div className={styles.footer}>
          {list.loadMoreError !== undefined ? (
            <>
              更多评价加载失败
              <CorvaneButton type="text" label="重新加载" onPressed={list.onLoadMore} />
            </>
          ) : list.isLoadingMore ? (
            <CorvaneCircularProgress strokeWidth={3} />
          ) : list.hasMore ? (
            '上拉加载更多'
          ) : (
            '到底了~'
          )}
        </div>
      }
    />
  );
}

interface ReviewRowProps extends WorkerReviewsPageProps {
  review: CustomerWorkerReviewModel;
  onSeen: (reviewId: string) => void;
}

/**
 * The observed element is the div inside the card, which holds the review and, for customers, the
 * action bar.
 */
function ReviewRow({ review, workerNo, onSeen }: ReviewRowProps) {
  const row = useRef<HTMLDivElement>(null);
  const isInView = useInView(row);
  // Runs again whenever the row comes back into view, which does no harm because onSeen skips ids
  // it already has. It relies on onSeen being a stable function; a new one on each render would
  // run it each time.
  useEffect(() => {
    if (isInView) onSeen(review.id);
  }, [isInView, onSeen, review.id]);
  return (
    <CorvaneSurfaceCard padding={16}>
      <div ref={row}>
        <ReviewContent review={review} />
        {workerNo !== undefined && <CustomerReviewActionBar workerNo={workerNo} review={review} />}
      </div>
    </CorvaneSurfaceCard>
  );
}

/** Counts each review that a customer sees as read once, however often it comes by while the page is open. */
function useReviewViews(workerNo: string | undefined) {
  const providers = useProviders();
  // Maps a review id to the function that ends its listening. It lives in state without a setter,
  // so the same map lasts as long as the page and adding to it draws nothing anew.
  const [views] = useState(() => new Map<string, () => void>());
  useEffect(
    () => () => {
      // Ends every listening when the page goes. The map is emptied too, since an id left in it
      // would be skipped if the effect were set up again.
      for (const end of views.values()) end();
      views.clear();
    },
    [views],
  );
  // Memoized because rows have it as an effect dependency and lists keep the first one they get.
  return useCallback(
    (reviewId: string) => {
      // Technicians reading their own reviews add no views, and an id already in the map isn't
      // listened to twice.
      if (workerNo === undefined || views.has(reviewId)) return;
      const view = customerReviewViewsProvider({ workerNo, reviewId });
      // The callback is empty because no value is needed here: what counts is that the provider is
      // listened to, from the first sight of the review until the cleanup above.
      views.set(
        reviewId,
        providers.listen(view, () => {}),
      );
    },
    [providers, views, workerNo],
  );
}
