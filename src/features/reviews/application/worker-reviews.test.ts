import { beforeEach, expect, test, vi } from 'vitest';
import type { CustomerWorkerReviewModel } from '#api/customer-workers-models.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { workerReviewsRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerReviewsApi } from '#api/worker-reviews-api.ts';
import { Container, override } from '#runtime/providers/index.ts';
import {
  customerReviewViewsProvider,
  saveReviewFeedback,
  workerReviewListProvider,
} from './worker-reviews.ts';

const workerNo = 'JS1003';
const review = { id: 'r1', usefulCount: 3, notUsefulCount: 0, viewCount: 7 } as CustomerWorkerReviewModel;
const key = { workerNo, reviewId: review.id };

const repository = {
  listCustomerWorker: vi.fn(async () => ({ items: [review], total: 1, page: 1, pageSize: 20, summary: {} })),
  updateCustomerReviewFeedback: vi.fn(async () => ({ value: 'useful', usefulCount: 4, notUsefulCount: 0 })),
  recordCustomerReviewView: vi.fn(async () => 8),
};
const all = workerReviewListProvider({ workerNo, filter: 'all' });
const fiveStars = workerReviewListProvider({ workerNo, filter: 'fiveStar' });
let container: Container;
const shown = (list: typeof all) => container.read(list).value?.items[0];

beforeEach(async () => {
  vi.clearAllMocks();
  container = new Container([
    override(workerReviewsRepositoryProvider, repository as unknown as SignedIn<WorkerReviewsApi>),
  ]);
  for (const list of [all, fiveStars]) container.listen(list, () => {});
  await Promise.all([container.outcome(all), container.outcome(fiveStars)]);
});

test('what somebody thinks of a review stays with it in every list', async () => {
  await saveReviewFeedback(container, { ...key, feedback: 'useful' });
  for (const list of [all, fiveStars]) {
    expect(shown(list)).toMatchObject({ viewerFeedback: 'useful', usefulCount: 4, viewCount: 7 });
  }
  repository.updateCustomerReviewFeedback.mockRejectedValueOnce(new Error('offline'));
  await expect(saveReviewFeedback(container, { ...key, feedback: undefined })).rejects.toThrow('offline');
  expect(shown(all)).toMatchObject({ viewerFeedback: 'useful' });
});

test('whoever looks at a review counts once, and again on coming back to it', async () => {
  const views = customerReviewViewsProvider(key);
  const look = () => container.listen(views, () => {});
  const [leave, leaveToo] = [look(), look()];
  await container.outcome(views);
  expect(repository.recordCustomerReviewView).toHaveBeenCalledTimes(1);
  expect(shown(fiveStars)).toMatchObject({ viewCount: 8 });

  leave();
  leaveToo();
  await vi.waitFor(() => expect(container.exists(views)).toBe(false));
  look();
  await container.outcome(views);
  expect(repository.recordCustomerReviewView).toHaveBeenCalledTimes(2);
});
