import { expect, test, vi } from 'vitest';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { workerFinanceRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerFinanceApi } from '#api/worker-finance-api.ts';
import type { WorkerFinanceTransactionModel, WorkerWithdrawalModel } from '#api/worker-finance-models.ts';
import { Container, override } from '#runtime/providers/index.ts';
import type { paginatedList } from '#shared/application/paginated-list-notifier.ts';
import {
  queryWithdrawal,
  refreshFinance,
  workerTransactionsProvider,
  workerWithdrawalsProvider,
} from './worker-finance.ts';

test('years of transactions aren’t loaded again, only what is new and a withdrawal that is under way', async () => {
  let settled = 200;
  const pageOf =
    <T>(total: number, itemAt: (place: number) => T) =>
    async (page: number) => ({
      items: Array.from({ length: 20 }, (_, index) => itemAt(page * 20 - 20 + index)),
      page,
      pageSize: 20,
      total,
    });
  let status = 'PROCESSING';
  const listTransactions = vi.fn((page: number) =>
    pageOf(settled, (place) => ({ id: `t${settled - place}` }) as WorkerFinanceTransactionModel)(page),
  );
  const listWithdrawals = vi.fn((page: number) =>
    pageOf(
      100,
      (place) => ({ id: `w${place}`, status: place === 25 ? status : 'SUCCEEDED' }) as WorkerWithdrawalModel,
    )(page),
  );
  const app = new Container([
    override(workerFinanceRepositoryProvider, {
      listTransactions,
      listWithdrawals,
      refreshWithdrawal: async (id: string) => ({ id, status: 'RETURNED' }) as WorkerWithdrawalModel,
    } as Partial<SignedIn<WorkerFinanceApi>> as never),
  ]);
  const readOn = async <T extends { readonly id: string }>(list: ReturnType<typeof paginatedList<T>>) => {
    app.listen(list, () => {});
    await app.outcome(list);
    for (let page = 2; page <= 5; page += 1) await app.notifier(list).loadMore();
  };
  await Promise.all([readOn(workerTransactionsProvider), readOn(workerWithdrawalsProvider)]);
  settled += 1;
  status = 'SUCCEEDED';

  // The page with the withdrawal gets lost.
  listWithdrawals
    .mockImplementationOnce(listWithdrawals.getMockImplementation() as never)
    .mockRejectedValueOnce(new Error('offline'));
  expect(await refreshFinance(app)).toBe(false);

  vi.clearAllMocks();
  expect(await refreshFinance(app)).toBe(true);
  expect(listTransactions.mock.calls).toEqual([[1]]);
  expect(listWithdrawals.mock.calls).toEqual([[1], [2]]);
  const transactions = app.read(workerTransactionsProvider).value?.items;
  expect([transactions?.length, transactions?.[0]?.id]).toEqual([101, 't201']);
  const withdrawals = () => app.read(workerWithdrawalsProvider).value?.items;
  expect(withdrawals()?.[25]?.status).toBe('SUCCEEDED');

  // Money that had arrived long ago has come back.
  await queryWithdrawal(app, 'w50');
  await vi.waitFor(() => expect(app.read(workerWithdrawalsProvider).loading).toBe(false));
  expect(withdrawals()?.[50]?.status).toBe('RETURNED');
  app.dispose();
});
