/*
 * Tells a technician how an order stands, on screen and through announcements. The order and its
 * current after-sale are first turned into one presentation, in which the more specific situations
 * are tested before the general ones. That presentation picks the panel with or without a timer,
 * and its label is also what gets announced, so both use the same words. A ref keeps the last
 * settled place and label, which the next change is compared with.
 */
import { useEffect, useRef } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import {
  isUnreachableFeeCase,
  UnreachableFeePresentation,
} from '#features/after-sales/domain/unreachable-fee-presentation.ts';
import {
  workerAfterSaleAmountSummary,
  workerAfterSaleStatus,
} from '#features/after-sales/domain/worker-after-sale-format.ts';
import { afterSaleIsActive } from '#features/orders/domain/fulfilment-rules.ts';
import { workerOrderStatus } from '#features/orders/domain/order-status.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { yuanText } from '#shared/format/money.ts';
import { announce } from '#shared/ui/announcements/announce.ts';
import { CorvaneOrderStatusPanel } from '#shared/ui/orders/corvane-order-status-panel.tsx';
import type { StatusPresentation } from '#shared/ui/status/status-tone.ts';
import { OrderFulfillmentStatusCard } from '../order-fulfillment-status-card.tsx';

interface WorkerOrderStatusCardProps {
  order: FulfillmentOrderModel;
  /** The after-sale that the order's status speaks of. */
  currentAfterSale: WorkerAfterSaleModel | undefined;
  busy: boolean;
}

/** How an order stands, in the words of its technician. */
export function WorkerOrderStatusCard({ order, currentAfterSale, busy }: WorkerOrderStatusCardProps) {
  // Takes hint and hasTimer out, so that status holds just the fields of a StatusPresentation for
  // the card that expects one.
  const { hint, hasTimer = false, ...status } = presentationOf(order, currentAfterSale);
  useSpokenStatus(order.displayStatus, status.label, busy);
  return hasTimer ? (
    <OrderFulfillmentStatusCard order={order} status={status} hint={hint} busy={busy} />
  ) : (
    <CorvaneOrderStatusPanel
      title={status.label}
      icon={status.icon}
      tone={status.tone}
      hint={hint}
      busy={busy}
    />
  );
}

interface WorkerOrderPresentation extends StatusPresentation {
  readonly hint: string;
  readonly hasTimer?: boolean;
}

function presentationOf(
  order: FulfillmentOrderModel,
  currentAfterSale: WorkerAfterSaleModel | undefined,
): WorkerOrderPresentation {
  const { status, displayStatus, afterSaleStatus, succeededRefundAmountCents } = order;
  const presentation = workerOrderStatus(order);
  // Comes first, so a visit that has ended outranks fee and refund wording. Completed and
  // cancelled orders are exempt and keep their own status. No timer is asked for here, so the
  // plain panel is used.
  if (order.fulfillmentEndedAt && !['COMPLETED', 'CANCELLED'].includes(status)) {
    return afterSaleIsActive(afterSaleStatus)
      ? {
          ...presentation,
          label: '现场已结束 · 售后处理中',
          hint: '已释放接单时间，可在售后记录中查看处理进度。',
        }
      : { ...presentation, label: '现场已结束', hint: '本次现场服务已结束，可查看订单和售后记录。' };
  }
  // Stays undefined for any after-sale that isn't about an unreachable customer, and when there is
  // no current one.
  const fee =
    currentAfterSale && isUnreachableFeeCase(currentAfterSale)
      ? UnreachableFeePresentation.worker(currentAfterSale)
      : undefined;
  // A fee still being prepared, or one that came to nothing, falls through to the wording of the
  // order below.
  if (currentAfterSale && fee && !fee.preparing && !fee.endedWithoutFee) {
    return {
      icon: 'receipt',
      label: fee.statusLabel,
      tone: workerAfterSaleStatus(currentAfterSale.status).tone,
      hint: `${fee.hint({ worker: true })}\n${workerAfterSaleAmountSummary(currentAfterSale)}。`,
      hasTimer: true,
    };
  }
  if (['REFUND_SUCCEEDED', 'PARTIAL_REFUND_SUCCEEDED'].includes(displayStatus)) {
    // Names the amount if it is above zero. With 0 succeeded cents, the general hint stands in, so
    // the card doesn't speak of a refund of nothing.
    const hint =
      succeededRefundAmountCents > 0
        ? `退款金额 ${yuanText(succeededRefundAmountCents)}`
        : workerStatusHint(order);
    return { ...presentation, hint, icon: 'success', tone: 'success' };
  }
  return { ...presentation, hint: workerStatusHint(order), hasTimer: true };
}

/**
 * The order of the entries matters: a status's index is its place in the visit, and
 * useSpokenStatus takes a higher index for progress made by the technician. A status that isn't
 * listed, such as REFUNDING, gets -1.
 */
const course = [
  'PENDING_WORKER_ACCEPTANCE',
  'ACCEPTED',
  'EN_ROUTE',
  'ARRIVED',
  'IN_SERVICE',
  'COMPLETED',
  'TRANSACTION_SUCCEEDED',
];

/** Announces what others have done about the order: technicians were told of their own steps when they took them. */
function useSpokenStatus(displayStatus: string, label: string, isLoading: boolean) {
  // Starts with the label of the first render, so opening the page is silent unless that label has
  // changed by the time loading ends.
  const last = useRef({ place: -1, label });
  useEffect(() => {
    // The order comes a moment before its after-sale, which may have other words for it.
    if (isLoading) return;
    const place = course.indexOf(displayStatus);
    // A move forward from a known place counts as the technician's own. ARRIVED to IN_SERVICE goes
    // from 3 to 4 and stays silent; ARRIVED to REFUNDING goes from 3 to -1 and is spoken, as is
    // the return from -1 to 3.
    const isOwnStep = last.current.place >= 0 && place > last.current.place;
    if (label !== last.current.label && !isOwnStep) announce(label);
    // Stored after silent changes as well, so the next comparison starts from what was last on
    // show. Renders during loading return earlier and leave it alone, so a change in that time is
    // judged once, when loading ends.
    last.current = { place, label };
  }, [displayStatus, label, isLoading]);
}

const hints = lookupTable({
  PENDING_PAYMENT: '等待客户完成支付，支付成功后才可接单。',
  PENDING_WORKER_ACCEPTANCE: '请在接单截止时间前处理，超时系统会自动关闭订单。',
  ACCEPTED: '订单已接受，请按预约时间准备出发。',
  EN_ROUTE: '你已确认出发，到达客户地址后请及时更新状态。',
  ARRIVED: '你已到达，和客户核对后再开始服务。',
  IN_SERVICE: '实际服务结束后，可点击「服务完成」。如平台要求达到约定时长，请查看服务倒计时。',
  COMPLETED: '订单已完成，收入以最终结算记录为准。',
  CANCELLED: '订单已取消，无需继续履约。',
});

function workerStatusHint({ displayStatus, status }: FulfillmentOrderModel) {
  // The two display statuses are tested before the table, which is keyed by status. An order can
  // be ARRIVED and display REFUNDING at the same time, and the table would then tell the
  // technician to start the service.
  if (displayStatus === 'REFUNDING') return '退款正在处理中，请关注退款进度。';
  if (displayStatus === 'AFTER_SALE_PROCESSING') return '售后正在处理中，请关注处理进度。';
  return hints[status] ?? '订单状态已更新。';
}
