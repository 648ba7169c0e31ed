/*
 * Chooses which panel tells the customer how the order stands. The cases are tried in a fixed
 * order: a customer who can't be reached, a refund that arrived, a start code to hand over, and
 * finally the general status card with a hint. The same findings also decide what is spoken, so
 * sound and screen agree. The texts come from lookup tables with a fallback, which keeps a status
 * without an entry from leaving the panel blank.
 */
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { customerOrderUnreachableProcessingStatus } from '#features/after-sales/domain/customer-after-sale-format.ts';
import { afterSaleIsActive } from '#features/orders/domain/fulfilment-rules.ts';
import { customerOrderStatus } from '#features/orders/domain/order-status.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { yuanText } from '#shared/format/money.ts';
import { useSpoken } from '#shared/ui/announcements/use-spoken.ts';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneOrderStatusPanel } from '#shared/ui/orders/corvane-order-status-panel.tsx';
import { CorvaneRefundDestinationButton } from '#shared/ui/payment/corvane-refund-destination-button.tsx';
import { CorvaneCountdownTimer } from '#shared/ui/timers/corvane-countdown-timer.tsx';
import { OrderFulfillmentStatusCard } from '../order-fulfillment-status-card.tsx';
import { ServiceStartCodePanel } from './service-start-code-panel.tsx';

interface CustomerOrderStatusCardProps {
  order: FulfillmentOrderModel;
  /**
   * Left out when there is no after-sale or none has been loaded; the helper below then has just
   * the order to go by.
   */
  latestAfterSale?: CustomerOrderAfterSaleModel | undefined;
  onRefundDestination?: (() => void) | undefined;
}

/** How an order stands, in the words of its customer, with what they can do at this moment. */
export function CustomerOrderStatusCard({
  order,
  latestAfterSale,
  onRefundDestination,
}: CustomerOrderStatusCardProps) {
  // Spread into the panels so that the refund button and the test id survive whichever one is
  // chosen. The start-code panel takes them one by one instead.
  const panel = { onRefundDestination, testId: 'customerOrderStatusCard' };
  const status = customerOrderStatus(order);

  const unreachable = customerOrderUnreachableProcessingStatus(order, latestAfterSale);
  // An unreachable case suppresses the code, so it is neither shown nor spoken while that process
  // runs.
  const startCode = unreachable ? undefined : startCodeOf(order);
  const title = unreachable ? unreachableProcessing(unreachable).title : status.label;
  // Must stay above the returns below, since it is a hook. When there is a code it is spoken in
  // place of the title, because that is what the customer needs at the door.
  useSpoken(startCode ? `技师已到达，服务码 ${startCode.code}` : title);
  if (unreachable) {
    return <CorvaneOrderStatusPanel {...panel} {...unreachableProcessing(unreachable)} tone="warning" />;
  }
  // Compares with the label texts that customerOrderStatus returns, so rewording them there
  // without changing this list would turn the branch off. The amount has to be above 0 as well,
  // since the hint names it.
  if (order.succeededRefundAmountCents > 0 && ['退款成功', '部分退款'].includes(status.label)) {
    const hint = `${yuanText(order.succeededRefundAmountCents)} 已原路退回`;
    return (
      <CorvaneOrderStatusPanel {...panel} title={status.label} hint={hint} icon="success" tone="success" />
    );
  }
  if (startCode) {
    return (
      <ServiceStartCodePanel verification={startCode} testId={panel.testId}>
        {onRefundDestination && <CorvaneRefundDestinationButton onPressed={onRefundDestination} />}
      </ServiceStartCodePanel>
    );
  }
  return (
    <OrderFulfillmentStatusCard
      {...panel}
      order={order}
      status={status}
      hint={statusHint(order, status.label)}
      {...(order.status === 'PENDING_PAYMENT' && { timer: <PaymentCountdown order={order} /> })}
    />
  );
}

const PaymentCountdown = ({ order }: { order: FulfillmentOrderModel }) => (
  <CorvaneCountdownTimer
    deadline={order.paymentExpiresAt}
    prefix="支付剩余"
    expiredText="正在关闭"
    keepPrefixWhenExpired
    placeholder="支付截止时间异常"
  />
);

/** The code counts from the technician's arrival until the service begins, unless something went wrong. */
function startCodeOf(order: FulfillmentOrderModel) {
  const { status, displayStatus, afterSaleStatus, fulfillmentEndedAt, serviceStartVerification } = order;
  // Requiring both statuses to be equal rules out orders whose display has moved on: ARRIVED shown
  // as REFUNDING gives no code, and neither does a visit that has ended.
  const isDue = status === 'ARRIVED' && displayStatus === status && !fulfillmentEndedAt;
  // May be undefined even when due, if the order carries no verification; the general status card
  // is then shown.
  return isDue && !afterSaleIsActive(afterSaleStatus) ? serviceStartVerification : undefined;
}

const hints = lookupTable({
  PENDING_PAYMENT: '请完成支付，支付成功后订单才会发送给技师。',
  PENDING_WORKER_ACCEPTANCE: '订单已支付，正在等待技师接单。',
  ACCEPTED: '技师已接单，将按预约时间为你提供服务。',
  EN_ROUTE: '技师正在前往服务地址，请保持电话畅通。',
  ARRIVED: '',
  IN_SERVICE: '服务正在进行中，计时以技师确认开始为准。',
  COMPLETED: '本次服务已完成，感谢使用澜栖汇。',
});

/**
 * Used for a display status of REFUND_FAILED and for a cancelled order whose refund is FAILED, so
 * both say the same.
 */
const notRefunded = '订单已取消，但退款未成功，请联系客服处理。';

/**
 * Keyed by the status of the refund, not of the order. A cancelled order without a refund gets the
 * plain cancellation text instead.
 */
const cancelledHints = lookupTable({
  SUCCEEDED: '订单已取消，退款已原路退回。',
  CREATED: '订单已取消，退款正在原路退回。',
  PROCESSING: '订单已取消，退款正在原路退回。',
  FAILED: notRefunded,
});

function statusHint(
  { displayStatus, status, afterSaleStatus, fulfillmentEndedAt, refund }: FulfillmentOrderModel,
  label: string,
) {
  // The display status goes first because it is more specific: an IN_SERVICE order shown as
  // REFUNDING should speak of the refund, not of the running service.
  switch (displayStatus) {
    case 'REFUNDING':
      return '退款正在原路退回，请留意到账情况。';
    case 'REFUND_FAILED':
      // Without an after-sale there are no records to send the customer to, so a cancelled order
      // refers to customer support instead.
      if (status === 'CANCELLED' && !afterSaleStatus) return notRefunded;
      return '退款遇到异常，请在售后记录中查看处理进度。';
    case 'AFTER_SALE_PROCESSING':
      return fulfillmentEndedAt ? '现场履约已结束，售后仍在处理中。' : '售后正在处理中，请关注处理进度。';
  }
  // Tested before the order's status, whose own hint would still describe the visit as if it were
  // going on.
  if (label === '现场已结束') return '本次现场履约已结束，可在售后记录中查看处理结果。';
  if (status === 'CANCELLED') return cancelledHints[refund?.status ?? ''] ?? '订单已取消。';
  return hints[status] ?? '订单状态已更新。';
}

interface Processing {
  readonly title: string;
  readonly hint: string;
  readonly icon: IconName;
}

/**
 * Stands for both SUBMITTED and UNDER_REVIEW, which make no difference to the customer: nothing
 * has been deducted yet in either.
 */
const underReview: Processing = {
  title: '失联扣费审核中',
  hint: '技师反馈无法联系到你，平台正在核验，尚未执行扣费。',
  icon: 'receipt',
};

/** What becomes of a customer who can't be reached at the door. */
const unreachableStages = lookupTable<Processing>({
  PREPARING: {
    title: '技师正在联系你',
    hint: '技师已到达，请留意来电并保持电话畅通。',
    icon: 'phoneCall',
  },
  SUBMITTED: underReview,
  UNDER_REVIEW: underReview,
  REFUNDING: {
    title: '扣费已核定，余款退回中',
    hint: '扣除核定费用后，余款按原支付渠道退回。',
    icon: 'receipt',
  },
  REFUND_FAILED: {
    title: '余款退回异常',
    hint: '扣费方案已核定，平台会继续处理余款退回。',
    icon: 'receipt',
  },
  APPROVED: { title: '扣费已核定', hint: '请在扣费详情中查看核定金额及处理结果。', icon: 'receipt' },
});

/**
 * A stage missing from the table still gets a title and a hint, so the callers can use the result
 * without checking it.
 */
const unreachableProcessing = (stage: string): Processing =>
  unreachableStages[stage] ?? {
    title: '失联扣费处理中',
    hint: '平台正在处理本次失联扣费，请关注处理进度。',
    icon: 'receipt',
  };
