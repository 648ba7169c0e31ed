import { type AccessToken, Endpoint, path, shortTimeoutMs } from './endpoint.ts';
import { itemsOf } from './json/index.ts';
import {
  WorkerEstimatedSettlementModel,
  WorkerFinanceSummaryModel,
  WorkerFinanceTransactionPageModel,
  WorkerWithdrawalModel,
  WorkerWithdrawalPageModel,
} from './worker-finance-models.ts';

const pageSize = 20;

/** What a technician earns, and how the money reaches them. */
export class WorkerFinanceApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  getSummary(accessToken: AccessToken) {
    return this.call('GET', path`/worker/finance/ledger-summary`, WorkerFinanceSummaryModel, { accessToken });
  }

  estimatedSettlements(accessToken: AccessToken) {
    const settlements = itemsOf(WorkerEstimatedSettlementModel);
    return this.call('GET', path`/worker/finance/estimated-settlements`, settlements, { accessToken });
  }

  listTransactions(accessToken: AccessToken, page: number) {
    return this.call('GET', path`/worker/finance/transactions`, WorkerFinanceTransactionPageModel, {
      accessToken,
      query: { page, pageSize },
    });
  }

  listWithdrawals(accessToken: AccessToken, page: number) {
    return this.call('GET', path`/worker/finance/withdrawals`, WorkerWithdrawalPageModel, {
      accessToken,
      query: { page, pageSize },
    });
  }

  /** A second try with the same request id makes no second withdrawal. */
  createWithdrawal(accessToken: AccessToken, amountCents: number, clientRequestId: string) {
    return this.call('POST', path`/worker/finance/withdrawals`, WorkerWithdrawalModel, {
      accessToken,
      body: { amountCents, clientRequestId },
    });
  }

  /** Has the backend ask the payment provider for the state of the withdrawal. */
  refreshWithdrawal(accessToken: AccessToken, withdrawalId: string) {
    return this.call('POST', path`/worker/finance/withdrawals/${withdrawalId}/query`, WorkerWithdrawalModel, {
      accessToken,
    });
  }
}
