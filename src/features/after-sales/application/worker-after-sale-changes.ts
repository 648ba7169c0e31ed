import { workerAfterSalesRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerAfterSaleAnswer } from '#api/worker-after-sales-api.ts';
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { invalidateWorkerOrders } from '#features/orders/providers.ts';
import { AsyncValue, command, lane, type Ref } from '#runtime/providers/index.ts';
import { workerAfterSaleDetailProvider, workerAfterSalesProvider } from './worker-after-sales.ts';

/** Each after-sale takes one change at a time. */
export const workerAfterSaleChanges = lane(
  'workerAfterSaleChanges',
  ({ afterSaleId }: AboutAfterSale) => afterSaleId,
);

const afterSalesOf = (ref: Ref) => ref.read(workerAfterSalesRepositoryProvider);

interface AboutAfterSale {
  readonly afterSaleId: string;
}

/** Each of these decides about money. */
export const answerElsewhere = { tellsElsewhere: '售后处理可能未提交，请返回售后查看' };

const changesAfterSale = {
  ...answerElsewhere,
  lane: workerAfterSaleChanges,
  /** Shows at once what the step has brought. */
  renew(ref: Ref, { afterSaleId }: AboutAfterSale, changed?: unknown) {
    const detail = workerAfterSaleDetailProvider(afterSaleId);
    if (changed && ref.exists(detail)) ref.notifier(detail).show(changed as WorkerAfterSaleModel);
    ref.invalidate(detail);
    ref.invalidate(workerAfterSalesProvider);
    invalidateWorkerOrders(ref);
  },
};

/** The technician looked at another plan than the one that stands now. */
export class AfterSaleChangedError extends StateError {
  constructor() {
    super('售后方案已更新，请重新确认');
  }
}

interface Answer extends AboutAfterSale {
  /** What the technician had before their eyes, by `answerable`. */
  readonly seen: ReturnType<typeof answerable>;
  readonly answer: WorkerAfterSaleAnswer;
}

/** Answers a customer who wants money back. */
export const answerAfterSale = command('answerAfterSale', {
  ...changesAfterSale,
  async send(ref, { afterSaleId, seen, answer }: Answer) {
    const detail = workerAfterSaleDetailProvider(afterSaleId);
    // It is gone if the technician has left its page meanwhile.
    const shown = ref.exists(detail)
      ? ref.read(detail)
      : AsyncValue.of(await afterSalesOf(ref).get(afterSaleId));
    const { value: current, loading, error } = shown;
    if (!current || loading || error !== undefined) throw new StateError('请等待售后信息更新后重试');
    if (current.status !== 'WAITING_WORKER' || answerable(current).plan !== seen.plan) {
      throw new AfterSaleChangedError();
    }
    if (answer.decision === 'REJECT' && answer.statement.trim().length < 2) {
      throw new StateError('请填写拒绝原因');
    }
    return afterSalesOf(ref).respond(afterSaleId, answer);
  },
  async find(ref, { afterSaleId, seen }) {
    const current = await afterSalesOf(ref).get(afterSaleId);
    return answerable(current).answers > seen.answers ? current : undefined;
  },
  isAskedFor: ({ workerResponses }, { seen, answer }) =>
    workerResponses[seen.answers]?.decision === answer.decision,
  overtaken: '之前的处理结果已提交，这次填写的内容未提交',
});

/** What an answer agrees to or refuses, and how many were given before: each plan of the customer gets one. */
export const answerable = ({
  orderStatusSnapshot,
  order,
  updatedAt,
  requestedRefundAmountCents,
  workerResponses,
}: WorkerAfterSaleModel) => ({
  plan: [orderStatusSnapshot, order.status, updatedAt.getTime(), requestedRefundAmountCents].join(),
  answers: workerResponses.length,
});

/** Takes back the technician's own wish to cancel. */
export const withdrawCancellation = command('withdrawCancellation', {
  ...changesAfterSale,
  send: (ref, { afterSaleId }: AboutAfterSale) => afterSalesOf(ref).withdraw(afterSaleId),
  async find(ref, { afterSaleId }) {
    const afterSale = await afterSalesOf(ref).get(afterSaleId);
    return afterSale.closeReason === 'WORKER_WITHDREW' ? afterSale : undefined;
  },
});

/** Has the platform decide on that wish. */
export const requestCancellationReview = command('requestCancellationReview', {
  ...changesAfterSale,
  send: (ref, { afterSaleId }: AboutAfterSale) => afterSalesOf(ref).requestCancellationReview(afterSaleId),
  async find(ref, { afterSaleId }) {
    const afterSale = await afterSalesOf(ref).get(afterSaleId);
    return afterSale.status === 'UNDER_REVIEW' ? afterSale : undefined;
  },
});
