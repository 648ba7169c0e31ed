/*
 * Boils an order's refunds down to one status, amount and completion time, and breaks a single
 * refund into the steps to display. Callers go through `RefundDestinationSummary.from`, which
 * gives undefined for an empty list. The constructor sorts a copy before anything else, because
 * the overall status may fall back on the newest refund.
 */
import type { FulfillmentOrderRefundModel } from '#api/fulfillment-order-models.ts';

/** The money is on its way. */
export const isPendingOrderRefund = ({ status }: FulfillmentOrderRefundModel) =>
  ['CREATED', 'PROCESSING'].includes(status);

/** What became of all refunds of an order together. */
export class RefundDestinationSummary {
  /** The newest first. */
  readonly refunds: readonly FulfillmentOrderRefundModel[];
  readonly status: string;
  /** What has arrived; before anything has, what is asked for. */
  readonly amountCents: number;
  readonly anySucceeded: boolean;
  readonly fullyRefunded: boolean;
  readonly latestCompletion: Date | undefined;

  private constructor(orderTotalCents: number, refunds: readonly FulfillmentOrderRefundModel[]) {
    this.refunds = [...refunds].sort(compareRefunds);
    const succeeded = this.refunds.filter(({ status }) => status === 'SUCCEEDED');
    const succeededCents = sum(succeeded);
    this.anySucceeded = succeeded.length > 0;
    // A sum of 0 counts as nothing arrived, and then all refunds are added up whatever their
    // status: FAILED 3000 and CLOSED 1000 give 4000, while SUCCEEDED 3000 with CREATED 1000 gives
    // 3000.
    this.amountCents = succeededCents || sum(this.refunds);
    // Without the first check, an order total of 0 would count as fully refunded, since 0 >= 0.
    this.fullyRefunded = orderTotalCents > 0 && succeededCents >= orderTotalCents;
    this.status = overallStatus(this.refunds, succeededCents);
    // Succeeded refunds without a completion time drop out in flatMap, so this stays undefined if
    // none has one.
    this.latestCompletion = succeeded
      .flatMap(({ completedAt }) => completedAt ?? [])
      .reduce<Date | undefined>((latest, time) => (latest && latest > time ? latest : time), undefined);
  }

  /** Nothing for an order without refunds. */
  static from(orderTotalCents: number, refunds: readonly FulfillmentOrderRefundModel[]) {
    return refunds.length > 0 ? new RefundDestinationSummary(orderTotalCents, refunds) : undefined;
  }
}

const sum = (refunds: readonly FulfillmentOrderRefundModel[]) =>
  refunds.reduce((total, { amountCents }) => total + amountCents, 0);

/**
 * The order of the checks decides: one pending refund outweighs those that succeeded, and success
 * outweighs failure. If none of these applies, the newest refund's own status stands, such as
 * CLOSED.
 */
function overallStatus(refunds: readonly FulfillmentOrderRefundModel[], succeededCents: number) {
  if (refunds.some(isPendingOrderRefund)) return 'PROCESSING';
  if (succeededCents > 0) return 'SUCCEEDED';
  return refunds.some(({ status }) => status === 'FAILED') ? 'FAILED' : (refunds[0]?.status ?? '');
}

/** The newest first; those without any time at the end, by their numbers. */
function compareRefunds(one: FulfillmentOrderRefundModel, other: FulfillmentOrderRefundModel) {
  // The request time goes first even where a completion time exists, so a refund asked for earlier
  // but finished later still sorts below.
  const timeOf = ({ requestedAt, completedAt }: FulfillmentOrderRefundModel) =>
    (requestedAt ?? completedAt)?.getTime() ?? 0;
  return timeOf(other) - timeOf(one) || one.refundNo.localeCompare(other.refundNo);
}

export type RefundFlowStage =
  'submitted' | 'processing' | 'channelCompleted' | 'returned' | 'failed' | 'closed';

export interface RefundProgressStep {
  readonly stage: RefundFlowStage;
  readonly at?: Date | undefined;
}

/** How far one refund has come, step by step. */
export function refundProgressSteps(refund: FulfillmentOrderRefundModel): readonly RefundProgressStep[] {
  const submitted: RefundProgressStep = { stage: 'submitted', at: refund.requestedAt };
  switch (refund.status) {
    case 'SUCCEEDED':
      return [submitted, { stage: 'channelCompleted' }, { stage: 'returned', at: refund.completedAt }];
    case 'FAILED':
      return [submitted, { stage: 'failed' }];
    case 'CLOSED':
      return [submitted, { stage: 'closed' }];
    // Takes every status not named above, so an unknown one reads as under way.
    default:
      return [submitted, { stage: 'processing' }];
  }
}
