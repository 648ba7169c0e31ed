import { workerFinanceRepositoryProvider } from '#api/endpoints.ts';
import { asyncProvider, type Providers } from '#runtime/providers/index.ts';
import { paginatedList } from '#shared/application/paginated-list-notifier.ts';

/** The balance, and what it came from. */
export const workerFinanceProvider = asyncProvider('workerFinance', (ref) =>
  ref.watch(workerFinanceRepositoryProvider).getSummary(),
);

/** What finished orders will bring, until it is booked. */
export const estimatedSettlementsProvider = asyncProvider('estimatedSettlements', (ref) =>
  ref.watch(workerFinanceRepositoryProvider).estimatedSettlements(),
);

/** Everything that has changed the balance, the newest first. */
export const workerTransactionsProvider = paginatedList(
  'workerTransactions',
  (ref, page) => ref.read(workerFinanceRepositoryProvider).listTransactions(page),
  { canChange: () => false },
);

/** What was paid out, or is on its way. */
export const workerWithdrawalsProvider = paginatedList(
  'workerWithdrawals',
  (ref, page) => ref.read(workerFinanceRepositoryProvider).listWithdrawals(page),
  { canChange: ({ status }) => !['SUCCEEDED', 'FAILED', 'RETURNED', 'CANCELLED'].includes(status) },
);

/** The figures only make sense together. Returns whether all of them are new: what fails keeps its old ones. */
export async function refreshFinance(providers: Providers): Promise<boolean> {
  const parts = await Promise.allSettled(
    [
      workerFinanceProvider,
      estimatedSettlementsProvider,
      workerTransactionsProvider,
      workerWithdrawalsProvider,
    ].map((part) => providers.exists(part) && providers.refresh<unknown>(part)),
  );
  return parts.every(({ status }) => status === 'fulfilled');
}

/** Asks the bank how a withdrawal stands. Its money may have moved by now. */
export async function queryWithdrawal(providers: Providers, withdrawalId: string) {
  const withdrawal = await providers.read(workerFinanceRepositoryProvider).refreshWithdrawal(withdrawalId);
  // Of a long list, the page with an old one isn't loaded again.
  if (providers.exists(workerWithdrawalsProvider)) {
    providers.notifier(workerWithdrawalsProvider).take(withdrawal);
  }
  void refreshFinance(providers);
  return withdrawal;
}
