import type { ReactNode } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { CorvaneCountdownTimer } from '#shared/ui/timers/corvane-countdown-timer.tsx';
import { CorvaneElapsedTimer } from '#shared/ui/timers/corvane-elapsed-timer.tsx';

/** When a service that has begun will have taken the time that was booked. */
export function orderServiceDeadline(order: FulfillmentOrderModel): Date | undefined {
  const { durationMinutes, quantity } = order.service;
  const start = order.fulfillmentTimerStartedAt ?? order.serviceStartedAt;
  return start && new Date(start.getTime() + durationMinutes * quantity * 60_000);
}

/** What runs beside an order's status in a list. Only its customer sees how long the order can still be paid. */
export function buildOrderCardStatusTimer(
  order: FulfillmentOrderModel,
  { showPaymentCountdown }: { showPaymentCountdown: boolean },
): ReactNode {
  if (order.displayStatus === 'AFTER_SALE_PROCESSING') return buildOrderStatusTitleTimer(order);
  if (order.fulfillmentEndedAt) return undefined;
  const { paymentExpiresAt, workerAcceptanceDeadlineAt } = order;
  switch (order.status) {
    case 'PENDING_PAYMENT':
      return showPaymentCountdown && paymentExpiresAt && countdown(paymentExpiresAt, '支付剩余', '正在关闭');
    case 'PENDING_WORKER_ACCEPTANCE':
      return workerAcceptanceDeadlineAt && countdown(workerAcceptanceDeadlineAt, '接单倒计时', '正在关闭');
    case 'IN_SERVICE':
      return countdown(orderServiceDeadline(order), '服务倒计时', '已结束');
    default:
      return buildOrderStatusTitleTimer(order);
  }
}

/** The time left in an after-sale, or the time on the way. */
export function buildOrderStatusTitleTimer(order: FulfillmentOrderModel): ReactNode {
  const { displayStatus, status, afterSaleActionDeadlineAt } = order;
  if (displayStatus === 'AFTER_SALE_PROCESSING') {
    return afterSaleActionDeadlineAt && countdown(afterSaleActionDeadlineAt, '售后处理倒计时', '已结束');
  }
  if (order.fulfillmentEndedAt || status !== 'EN_ROUTE') return undefined;
  return (
    <CorvaneElapsedTimer
      startedAt={order.fulfillmentTimerStartedAt ?? order.departedAt}
      semanticLabel="已出发"
    />
  );
}

/** Shows the time alone; the label is only read aloud. */
const countdown = (deadline: Date | undefined, semanticLabel: string, expiredText: string) => (
  <CorvaneCountdownTimer deadline={deadline} semanticLabel={semanticLabel} expiredText={expiredText} />
);
