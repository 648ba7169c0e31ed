/*
 * Shows the customer the state of an after-sale and its money, in one of two layouts. Fee cases
 * get a status panel and a list of costs, both fed by a single UnreachableFeePresentation. Other
 * after-sales get one card, with words from the customer's format functions and amounts from the
 * order policy. The two layouts are separate components, so the choice between them involves no
 * hook.
 */
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import {
  endedWithoutRefund,
  previousRefundCents,
  refundAmountCents,
  refundAmountFinal,
} from '#features/orders/domain/customer-after-sale-policy.ts';
import { yuanText } from '#shared/format/money.ts';
import { useSpoken } from '#shared/ui/announcements/use-spoken.ts';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneOrderDetailGroup, CorvaneOrderDetailRow } from '#shared/ui/orders/corvane-order-detail.tsx';
import { CorvaneOrderStatusPanel } from '#shared/ui/orders/corvane-order-status-panel.tsx';
import { CorvaneRefundHeader } from '#shared/ui/payment/corvane-refund-header.tsx';
import { type CorvaneStatusTone, corvaneStatusToneColors } from '#shared/ui/status/status-tone.ts';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { cssColor } from '#shared/ui/theme/color.ts';
import { CorvaneCountdownTimer } from '#shared/ui/timers/corvane-countdown-timer.tsx';
import {
  customerAfterSaleDisplayHint,
  customerAfterSaleDisplayLabel,
  customerAfterSaleStatus,
} from '../domain/customer-after-sale-format.ts';
import { isUnreachableFeeCase, UnreachableFeePresentation } from '../domain/unreachable-fee-presentation.ts';
import styles from './after-sale-hero-card.module.css';
import { UnreachableFeeAmounts } from './unreachable-fee-amounts.tsx';

/** How an after-sale stands, and what it costs and brings. */
export const AfterSaleHeroCard = ({ item }: { item: CustomerOrderAfterSaleModel }) =>
  isUnreachableFeeCase(item) ? <UnreachableFeeCards item={item} /> : <AfterSaleCard item={item} />;

/**
 * Expects a fee case, which AfterSaleHeroCard has checked. The hook below sits here and not behind
 * a condition in the parent, as hooks must run in the same order on every render.
 */
function UnreachableFeeCards({ item }: { item: CustomerOrderAfterSaleModel }) {
  const fee = UnreachableFeePresentation.customer(item);
  // Trimming turns a note of blanks into an empty string, and its row is then left out like that
  // of a missing one.
  const reasonText = item.reasonText?.trim();
  const adminNote = item.adminNote?.trim();
  const status = feeStatus(item.status, fee);
  useSpoken(status.title);
  return (
    <>
      <CorvaneOrderStatusPanel {...status} />
      <CorvaneOrderDetailGroup title="费用明细" testId="customerUnreachableFeeDetails">
        <UnreachableFeeAmounts presentation={fee} worker={false} />
        <CorvaneInsetDivider verticalPadding={12} />
        <CorvaneSectionTitle title="扣费原因" />
        <CorvaneText as="p" variant="body" className={styles.reason}>
          技师反馈到达后无法联系到你
        </CorvaneText>
        {reasonText && <CorvaneOrderDetailRow label="技师说明" value={reasonText} />}
        {adminNote && <CorvaneOrderDetailRow label="平台说明" value={adminNote} />}
      </CorvaneOrderDetailGroup>
    </>
  );
}

/**
 * Chooses tone, icon and words for the panel. While the technician waits or the platform reviews,
 * the words are the panel's own; from the decision on they are those of the presentation.
 */
function feeStatus(status: string, fee: UnreachableFeePresentation) {
  // The failed refund has to come first: with an approved amount that status counts as approved
  // too, and would show as a success. A case that ended without a fee is neutral, and one still
  // open is a warning.
  const tone: CorvaneStatusTone =
    status === 'REFUND_FAILED'
      ? 'danger'
      : fee.endedWithoutFee
        ? 'neutral'
        : fee.approved
          ? 'success'
          : 'warning';
  // Follows the same precedence as the tone, but a case that ended without a fee keeps the receipt
  // of an open one.
  const icon: IconName = status === 'REFUND_FAILED' ? 'error' : fee.approved ? 'success' : 'receipt';
  if (status === 'PREPARING') {
    return {
      title: '技师正在联系你',
      hint: '请留意来电并保持电话畅通，尚未执行扣费。',
      tone,
      icon: 'phoneCall',
    } as const;
  }
  // The tone is a warning here even if an amount is already set, since approved also depends on
  // the status.
  if (['SUBMITTED', 'UNDER_REVIEW'].includes(status)) {
    return { title: '扣费审核中', hint: '平台正在核验技师提交的凭证，尚未执行扣费。', tone, icon };
  }
  // Also takes unknown statuses, for which the presentation has a general label.
  return { title: fee.statusLabel, hint: fee.hint(), tone, icon };
}

function AfterSaleCard({ item }: { item: CustomerOrderAfterSaleModel }) {
  // The deadline shows only after the technician's refusal, when the customer has to choose what
  // comes next, and only if there is one. It takes its colour from the same tone as the header.
  const { status, customerActionDeadlineAt } = item;
  // The table has REFUNDED as plain information; the header turns it into a success, while the
  // icon stays that of the table.
  const { tone, icon } = customerAfterSaleStatus(status);
  const adminNote = item.adminNote?.trim();
  // Kept in one place because the visible title and its spoken form must say the same.
  const label = customerAfterSaleDisplayLabel(item);
  return (
    <CorvaneSurfaceCard padding={16}>
      <CorvaneRefundHeader
        title={label}
        semanticLabel={`售后状态：${label}`}
        subtitle={customerAfterSaleDisplayHint(item)}
        tone={status === 'REFUNDED' ? 'success' : tone}
        icon={icon}
      />
      {adminNote && (
        <CorvaneText as="p" variant="body" className={styles.note}>
          平台说明：{adminNote}
        </CorvaneText>
      )}
      <div className={styles.amounts}>
        <AfterSaleAmounts item={item} />
      </div>
      {status === 'WORKER_REJECTED' && customerActionDeadlineAt && (
        <div
          className={styles.deadline}
          style={{ color: cssColor(corvaneStatusToneColors[tone].foreground) }}
        >
          请选择后续处理方式
          <span data-testid="afterSaleActionCountdown">
            <CorvaneCountdownTimer
              deadline={customerActionDeadlineAt}
              prefix="剩余"
              semanticLabel="售后处理剩余时间"
            />
          </span>
        </div>
      )}
    </CorvaneSurfaceCard>
  );
}

/** What is kept of the payment, and what comes back. */
function AfterSaleAmounts({ item }: { item: CustomerOrderAfterSaleModel }) {
  // Fee cases never come here, so this is an unreachable customer whose after-sale the technician
  // didn't start and that has no incident linked. Nothing has been charged yet, and rows of
  // amounts would suggest otherwise.
  if (item.status === 'PREPARING' && item.reasonCode === 'CUSTOMER_UNREACHABLE') {
    return <CorvaneText variant="body">当前尚未产生扣费或退款</CorvaneText>;
  }
  // Has to return before the amounts, which would otherwise list deductions for a case that ended
  // without any.
  if (endedWithoutRefund(item)) return <CorvaneSectionTitle title="本次未执行扣款" />;
  // Without a deduction the card says that the details are still open, rather than showing zeros.
  // The refund row takes the deduction's own refund where there is one, so that it fits the rows
  // above it.
  const { customerDeduction, requestedRefundAmountCents } = item;
  // Decides between the words for an estimate and those for a settled amount, and whether the
  // original request may appear.
  const isFinal = refundAmountFinal(item);
  // Stands in for the deduction's refund where that is missing. It is also what the request is
  // compared with: 8000 settled against 7000 asked for adds a row with the 7000.
  const refundCents = refundAmountCents(item);
  // Refunds made before get a row of their own among the deductions, but only above zero.
  const earlierCents = previousRefundCents(item);
  return (
    <>
      <CorvaneSectionTitle title={isFinal ? '核定扣款' : '预计扣款'} />
      {customerDeduction ? (
        <>
          <CorvaneOrderDetailRow label="订单总额" value={yuanText(item.paidTotalCentsSnapshot)} />
          <CorvaneOrderDetailRow label="服务费" value={`-${yuanText(customerDeduction.serviceCents)}`} />
          <CorvaneOrderDetailRow label="出行费" value={`-${yuanText(customerDeduction.fareCents)}`} />
          {earlierCents > 0 && <CorvaneOrderDetailRow label="已退款" value={`-${yuanText(earlierCents)}`} />}
        </>
      ) : (
        <CorvaneText as="p" variant="secondary" className={styles.reason}>
          扣款明细待确认
        </CorvaneText>
      )}
      <CorvaneInsetDivider verticalPadding={4} />
      <div className={styles.refund}>
        <CorvaneOrderDetailRow
          label={isFinal ? '退款金额' : '预计退款'}
          value={yuanText(customerDeduction?.refundCents ?? refundCents)}
        />
      </div>
      {isFinal && refundCents !== requestedRefundAmountCents && (
        <CorvaneOrderDetailRow label="原申请退款" value={yuanText(requestedRefundAmountCents)} />
      )}
    </>
  );
}
