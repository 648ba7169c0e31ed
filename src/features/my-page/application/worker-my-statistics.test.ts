/*
 * Checks the share of good reviews and the renewal of a technician's statistics when the profile
 * tab opens.
 */
import { expect, test, vi } from 'vitest';
import { workerReviewsRepositoryProvider } from '#api/endpoints.ts';
import { workerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { Container, fillWith, override } from '#runtime/providers/index.ts';
import { workerRefreshesProvider } from '#shared/application/feature-slots.ts';
import { workerShellTabProvider } from '#shared/application/shell-tabs.ts';
import {
  keepWorkerMyStatisticsFresh,
  positivePercent,
  workerMyStatisticsProvider,
} from './worker-my-statistics.ts';

// The second row covers rounding: (3 - 1) * 100 / 3 is 66.67 and becomes 67. The last row has no
// reviews and expects undefined, where a division would give NaN.
test.each([
  [10, 3, 70],
  [3, 1, 67],
  [1, 1, 0],
  [0, 0, undefined],
])('%i reviews, %i of them bad: %s %%', (reviewCount, lowScoreCount, percent) => {
  expect(positivePercent({ reviewCount, lowScoreCount })).toBe(percent);
});

test('a visit that was completed since counts when the technician opens the tab again', async () => {
  // The fake repository reads this variable on each call, so changing it later stands for a newly
  // completed visit.
  let total = 109;
  const app = new Container([
    override(workerOrderRepositoryProvider, { list: async () => ({ total }) } as never),
    override(workerReviewsRepositoryProvider, { list: async () => ({ summary: {} }) } as never),
    fillWith(workerRefreshesProvider, keepWorkerMyStatisticsFresh),
  ]);
  // Keeps the provider listened to, like a tab that stays open behind the others.
  app.listen(workerMyStatisticsProvider, () => {});
  expect(await app.outcome(workerMyStatisticsProvider)).toMatchObject({ completedOrders: 109 });
  total = 110;
  // The reload is asynchronous, hence the wait for 110.
  app.notifier(workerShellTabProvider).openTab('profile');
  await vi.waitFor(() => expect(app.read(workerMyStatisticsProvider).value?.completedOrders).toBe(110));
});
