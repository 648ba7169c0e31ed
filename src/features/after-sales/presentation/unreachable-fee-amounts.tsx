/*
 * Shows the money side of an unreachable-customer case, from the view of either the customer or
 * the technician. The figures and labels come ready in the presentation, and the component only
 * picks the layout: a placeholder, the technician's plan, or the customer's fee and refund.
 */
import { yuanText } from '#shared/format/money.ts';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import type { UnreachableFeePresentation } from '../domain/unreachable-fee-presentation.ts';
import styles from './fee-amounts.module.css';
import { FeeRow } from './fee-row.tsx';
import { WorkerFeePlanAmounts } from './worker-fee-plan-amounts.tsx';

interface UnreachableFeeAmountsProps {
  presentation: UnreachableFeePresentation;
  /** Whether a technician looks at it. */
  worker: boolean;
}

/** What an unreachable customer pays and gets back, or what the technician gets of it. */
export function UnreachableFeeAmounts({ presentation, worker }: UnreachableFeeAmountsProps) {
  const { fee, approved, endedWithoutFee, breakdown, refundCents, totalFeeCents } = presentation;
  // While the case is being prepared, a technician gets the placeholder regardless, but a customer
  // gets it only as long as they have no fee plan. Once there is one, they see its amounts.
  if (presentation.preparing && (worker || !fee.customerFeePlan)) {
    return <CorvaneText variant="body">当前尚未产生扣费或退款</CorvaneText>;
  }
  // A case that ended without a fee pays the technician nothing from this plan, so they fall
  // through to the layout below, which shows the original proposal.
  if (worker && !endedWithoutFee) {
    return (
      <WorkerFeePlanAmounts
        plan={fee.workerFeePlan}
        approved={approved}
        totalDeductionCents={totalFeeCents}
        showCustomerDeduction
      />
    );
  }
  // The breakdown is optional and its rows go with it. The refund row is left out for a case that
  // ended without a fee, because no deduction was made that would leave a remainder to return.
  return (
    <div className={styles.amounts}>
      <CorvaneText variant="secondary">{presentation.amountLabel}</CorvaneText>
      <CorvanePriceText amountCents={totalFeeCents} size="display" />
      {breakdown && (
        <>
          <FeeRow label="空单费" value={yuanText(breakdown.emptyOrderFeeCents)} />
          <FeeRow label="出行费" value={yuanText(breakdown.fareCents)} />
        </>
      )}
      {!endedWithoutFee && <FeeRow label={presentation.refundLabel} value={yuanText(refundCents)} />}
      <CorvaneText variant="secondary">{noteOf(presentation)}</CorvaneText>
    </div>
  );
}

function noteOf({ endedWithoutFee, approved }: UnreachableFeePresentation) {
  // Must come before the approval check, as both other texts say that the fee is taken from the
  // payment.
  if (endedWithoutFee) return '以上为原申请方案，未执行本次扣款。';
  return approved ? '费用从订单已付款中扣除，无需额外支付。' : '审核通过后从订单已付款中扣除，无需额外支付。';
}
