import { afterEach, expect, test, vi } from 'vitest';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { workerFinanceRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerFinanceApi } from '#api/worker-finance-api.ts';
import type { WorkerFinanceSummaryModel, WorkerWithdrawalModel } from '#api/worker-finance-models.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { workerFinanceProvider, workerWithdrawalsProvider } from './worker-finance.ts';

afterEach(() => {
  vi.useRealTimers();
});

test('the open page learns that money has come, and loads its lists again only then', async () => {
  vi.useFakeTimers();
  let status = 'PROCESSING';
  const listWithdrawals = vi.fn(async () => ({
    items: [{ id: 'w1', status } as WorkerWithdrawalModel],
    page: 1,
    pageSize: 20,
    total: 1,
  }));
  const repository: Partial<SignedIn<WorkerFinanceApi>> = {
    getSummary: async () => ({ hasActiveWithdrawal: status === 'PROCESSING' }) as WorkerFinanceSummaryModel,
    listWithdrawals,
  };
  const app = new Container([
    override(workerFinanceRepositoryProvider, repository as SignedIn<WorkerFinanceApi>),
  ]);
  app.listen(workerFinanceProvider, () => {});
  app.listen(workerWithdrawalsProvider, () => {});
  await vi.advanceTimersByTimeAsync(65_000);
  expect(listWithdrawals).toHaveBeenCalledOnce();

  status = 'SUCCEEDED';
  await vi.advanceTimersByTimeAsync(30_000);
  expect(app.read(workerFinanceProvider).value?.hasActiveWithdrawal).toBe(false);
  expect(app.read(workerWithdrawalsProvider).value?.items[0]?.status).toBe('SUCCEEDED');
  app.dispose();
});
