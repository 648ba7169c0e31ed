import {
  dropped,
  type ModelOf,
  mapped,
  optional,
  pageOf,
  record,
  text,
  timestamp,
  trueOnlyWhenTrue,
  wholeNumber,
  withDefault,
} from './json/index.ts';

const LedgerSummary = record({
  postedLedgerBalanceCents: withDefault(wholeNumber, 0),
  pendingSettlementCents: withDefault(wholeNumber, 0),
  serviceIncomeCents: withDefault(wholeNumber, 0),
  fareIncomeCents: withDefault(wholeNumber, 0),
  totalIncomeCents: withDefault(wholeNumber, 0),
  withdrawalPrincipalCents: dropped(optional(wholeNumber)),
  withdrawalFeeCents: dropped(optional(wholeNumber)),
  withdrawalReturnedCents: dropped(optional(wholeNumber)),
  lastTransactionAt: dropped(optional(timestamp)),
  /** `AVAILABLE` when the payment provider's balance could be read. */
  providerBalanceStatus: withDefault(text, 'UNAVAILABLE'),
  providerAvailableBalanceCents: optional(wholeNumber),
  providerPendingBalanceCents: optional(wholeNumber),
  providerCurrentBalanceCents: dropped(optional(wholeNumber)),
  providerFrozenBalanceCents: dropped(optional(wholeNumber)),
  withdrawableBalanceCents: optional(wholeNumber),
  /** One withdrawal at a time. */
  hasActiveWithdrawal: trueOnlyWhenTrue,
});

/** The technician's money, in cents. The payment provider holds what can be paid out. */
export const WorkerFinanceSummaryModel = mapped(LedgerSummary, (summary) => ({
  ...summary,
  /** What a withdrawal can take at most. Absent while unknown. */
  withdrawableBalanceCents: withdrawableBalance(summary),
}));
export type WorkerFinanceSummaryModel = ModelOf<typeof WorkerFinanceSummaryModel>;

function withdrawableBalance(summary: ModelOf<typeof LedgerSummary>) {
  const available = summary.providerAvailableBalanceCents;
  if (summary.hasActiveWithdrawal) return 0;
  if (summary.providerBalanceStatus !== 'AVAILABLE' || available === undefined) return undefined;
  const allowed = summary.withdrawableBalanceCents ?? available;
  return Math.max(0, Math.min(allowed, available, summary.postedLedgerBalanceCents));
}

/** One entry of the technician's ledger. */
export const WorkerFinanceTransactionModel = record({
  id: text,
  transactionNo: dropped(text),
  /**
   * `ORDER_SETTLEMENT`, `ORDER_REFUND_REVERSAL`, `WITHDRAWAL`, `WITHDRAWAL_FEE`, `WITHDRAWAL_RETURN` and others.
   */
  type: text,
  direction: dropped(text),
  amountCents: wholeNumber,
  /** Positive for money that comes in. */
  signedAmountCents: wholeNumber,
  serviceShareCents: withDefault(wholeNumber, 0),
  fareShareCents: withDefault(wholeNumber, 0),
  providerFeeCents: dropped(optional(wholeNumber)),
  balanceAfterCents: wholeNumber,
  title: text,
  /** The number of the order or of the withdrawal. */
  relatedBusinessNo: optional(text),
  relatedId: dropped(optional(text)),
  serviceName: optional(text),
  remark: dropped(optional(text)),
  providerTradeNo: dropped(optional(text)),
  occurredAt: timestamp,
});
export type WorkerFinanceTransactionModel = ModelOf<typeof WorkerFinanceTransactionModel>;

export const WorkerFinanceTransactionPageModel = pageOf(
  WorkerFinanceTransactionModel,
  record({ page: dropped(wholeNumber), pageSize: dropped(wholeNumber), total: wholeNumber }),
);
export type WorkerFinanceTransactionPageModel = ModelOf<typeof WorkerFinanceTransactionPageModel>;

export const WorkerWithdrawalModel = record({
  id: text,
  withdrawalNo: text,
  requestedAmountCents: wholeNumber,
  withdrawalFeeCents: optional(wholeNumber),
  actualReceivedCents: optional(wholeNumber),
  providerDebitedAmountCents: dropped(optional(wholeNumber)),
  returnedAmountCents: dropped(optional(wholeNumber)),
  feeBearer: dropped(text),
  /** `SUCCEEDED`, `FAILED`, `RETURNED`, `CANCELLED`; others are still under way. */
  status: text,
  providerOrderNo: optional(text),
  providerState: dropped(optional(text)),
  failureReason: optional(text),
  requestedAt: optional(timestamp),
  completedAt: dropped(optional(timestamp)),
  createdAt: timestamp,
});
export type WorkerWithdrawalModel = ModelOf<typeof WorkerWithdrawalModel>;

export const WorkerWithdrawalPageModel = pageOf(
  WorkerWithdrawalModel,
  record({ page: wholeNumber, pageSize: wholeNumber, total: wholeNumber }),
);
export type WorkerWithdrawalPageModel = ModelOf<typeof WorkerWithdrawalPageModel>;

/** What a finished order will bring. */
export const WorkerEstimatedSettlementModel = record({
  id: dropped(text),
  settlementNo: dropped(text),
  orderId: dropped(text),
  orderNo: text,
  serviceName: text,
  estimatedServiceIncomeCents: wholeNumber,
  estimatedFareIncomeCents: wholeNumber,
  paymentFeeCents: wholeNumber,
  estimatedNetIncomeCents: wholeNumber,
  /** `PENDING`, `READY`, `PROCESSING`, `FAILED`. */
  status: text,
  /** From then on it can be settled. */
  eligibleAt: timestamp,
  updatedAt: dropped(timestamp),
});
export type WorkerEstimatedSettlementModel = ModelOf<typeof WorkerEstimatedSettlementModel>;
