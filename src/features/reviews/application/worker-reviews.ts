import type { CustomerWorkerReviewModel, WorkerReviewFeedback } from '#api/customer-workers-models.ts';
import { workerReviewsRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerReviewFilter } from '#api/worker-reviews-api.ts';
import type { WorkerReviewSummaryModel } from '#api/worker-reviews-models.ts';
import { asyncProvider, command, family, notifier, type Providers } from '#runtime/providers/index.ts';
import { PaginatedListNotifier } from '#shared/application/paginated-list-notifier.ts';

/** In the order of their tabs. */
export const reviewFilters: readonly WorkerReviewFilter[] = ['all', 'fiveStar', 'withContent', 'lowScore'];

interface ReviewListQuery {
  /** The signed-in technician reads their own without a number. */
  readonly workerNo: string | undefined;
  readonly filter: WorkerReviewFilter;
}

class WorkerReviewList extends PaginatedListNotifier<
  CustomerWorkerReviewModel,
  { readonly summary: WorkerReviewSummaryModel }
> {
  readonly #query: ReviewListQuery;

  constructor(query: ReviewListQuery) {
    super();
    this.#query = query;
  }

  protected fetchPage(page: number) {
    const { workerNo, filter } = this.#query;
    const repository = this.ref.read(workerReviewsRepositoryProvider);
    const request = { page, pageSize: 20 };
    return workerNo === undefined
      ? repository.list(filter, request)
      : repository.listCustomerWorker(workerNo, filter, request);
  }

  readonly itemKey = ({ id }: CustomerWorkerReviewModel) => id;

  change(reviewId: string, changes: Partial<CustomerWorkerReviewModel>) {
    const { value: list } = this.state;
    if (!list?.items.some(({ id }) => id === reviewId)) return;
    const items = list.items.map((review) => (review.id === reviewId ? { ...review, ...changes } : review));
    this.show({ ...list, items });
  }
}

export const workerReviewListProvider = family((query: ReviewListQuery) =>
  notifier('workerReviewList', () => new WorkerReviewList(query), { retry: false }),
);

/** A review may stand in several lists at once. */
function changeReview(
  providers: Providers,
  { workerNo, reviewId }: ReviewKey,
  changes: Partial<CustomerWorkerReviewModel>,
) {
  for (const filter of reviewFilters) {
    const list = workerReviewListProvider({ workerNo, filter });
    if (providers.exists(list)) providers.notifier(list).change(reviewId, changes);
  }
}

/** The newest reviews of a technician, for their page. */
export const customerWorkerReviewPreviewProvider = family((workerNo: string) =>
  asyncProvider('customerWorkerReviewPreview', (ref) =>
    ref.watch(workerReviewsRepositoryProvider).listCustomerWorker(workerNo, 'all', { page: 1, pageSize: 3 }),
  ),
);

interface ReviewKey {
  readonly workerNo: string;
  readonly reviewId: string;
}

/** Counts a view of a review. Who listens on hasn't read it again. */
export const customerReviewViewsProvider = family((review: ReviewKey) =>
  asyncProvider(
    'customerReviewViews',
    async (ref) => {
      const viewCount = await ref
        .watch(workerReviewsRepositoryProvider)
        .recordCustomerReviewView(review.workerNo, review.reviewId);
      changeReview(ref, review, { viewCount });
      return viewCount;
    },
    { retry: false },
  ),
);

interface ReviewFeedback extends ReviewKey {
  readonly feedback: WorkerReviewFeedback | undefined;
}

/** Tells whether a review helped; no feedback takes it back. The lists have the new numbers afterwards. */
export const saveReviewFeedback = command('saveReviewFeedback', {
  send: (ref, { workerNo, reviewId, feedback }: ReviewFeedback) =>
    ref.read(workerReviewsRepositoryProvider).updateCustomerReviewFeedback(workerNo, reviewId, feedback),
  find: 'again',
  tellsElsewhere: false,
  renew(ref, review, saved) {
    if (!saved) return;
    const { value, ...counts } = saved;
    changeReview(ref, review, { viewerFeedback: value, ...counts });
  },
  by: ({ reviewId }: Pick<ReviewKey, 'reviewId'>) => reviewId,
  pending: (review: CustomerWorkerReviewModel, { feedback }) => ({ ...review, viewerFeedback: feedback }),
});
