import { workerReviewsRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerReviewSummaryModel } from '#api/worker-reviews-models.ts';
import { workerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { asyncProvider, type Ref } from '#runtime/providers/index.ts';
import type { ShellRefreshes } from '#shared/application/feature-slots.ts';
import type { WorkerTab } from '#shared/application/shell-tabs.ts';

/** What a technician has achieved so far. */
export interface WorkerMyStatistics {
  readonly completedOrders: number;
  readonly reviews: WorkerReviewSummaryModel;
}

const onlyOne = { page: 1, pageSize: 1 };

export const workerMyStatisticsProvider = asyncProvider(
  'workerMyStatistics',
  async (ref): Promise<WorkerMyStatistics> => {
    const orders = ref.watch(workerOrderRepositoryProvider);
    const reviews = ref.watch(workerReviewsRepositoryProvider);
    const [{ total }, { summary }] = await Promise.all([
      orders.list({ status: 'COMPLETED', ...onlyOne }),
      reviews.list('all', onlyOne),
    ]);
    return { completedOrders: total, reviews: summary };
  },
);

/** Every visit and every review changes them, and the tab that shows them stays open behind the others. */
export function keepWorkerMyStatisticsFresh(ref: Ref): ShellRefreshes<WorkerTab> {
  const renew = () => ref.invalidate(workerMyStatisticsProvider);
  return { resume: renew, tabs: { profile: renew } };
}

/** How many of a hundred reviews aren't bad ones; undefined while there are none. */
export const positivePercent = ({
  reviewCount,
  lowScoreCount,
}: Pick<WorkerReviewSummaryModel, 'reviewCount' | 'lowScoreCount'>) =>
  reviewCount === 0 ? undefined : Math.round(((reviewCount - lowScoreCount) * 100) / reviewCount);
