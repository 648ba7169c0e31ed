/*
 * Joins the status wording chosen by the caller with a timer chosen here from the order. The
 * remaining props go to the status panel untouched. Service and acceptance have countdowns of
 * their own, and the other cases are left to the shared title timer.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { CorvaneOrderStatusPanel } from '#shared/ui/orders/corvane-order-status-panel.tsx';
import type { StatusPresentation } from '#shared/ui/status/status-tone.ts';
import { CorvaneCountdownTimer } from '#shared/ui/timers/corvane-countdown-timer.tsx';
import { buildOrderStatusTitleTimer, orderServiceDeadline } from './order-status-timers.tsx';

interface OrderFulfillmentStatusCardProps {
  order: FulfillmentOrderModel;
  status: StatusPresentation;
  busy?: boolean;
  hint?: string;
  onRefundDestination?: (() => void) | undefined;
  testId?: string;
}

/** How a visit stands, with the time that runs meanwhile. */
export const OrderFulfillmentStatusCard = ({ order, status, ...panel }: OrderFulfillmentStatusCardProps) => (
  <CorvaneOrderStatusPanel
    title={status.label}
    icon={status.icon}
    tone={status.tone}
    timer={fulfillmentTimer(order)}
    {...panel}
  />
);

/**
 * The order of the checks matters. The display status comes first, so an after-sale case takes
 * precedence over a visit that is still marked as in service and would otherwise show its
 * countdown.
 */
function fulfillmentTimer(order: FulfillmentOrderModel) {
  const { displayStatus, status } = order;
  // While money is on its way back no deadline is shown, not even the one from the shared title
  // timer.
  if (displayStatus === 'REFUNDING') return undefined;
  if (displayStatus === 'AFTER_SALE_PROCESSING') return buildOrderStatusTitleTimer(order);
  // Once an end is recorded the countdown stops, even if the status still says that the service is
  // running; the order then falls through to the shared timer.
  if (status === 'IN_SERVICE' && !order.fulfillmentEndedAt) return <ServiceCountdown order={order} />;
  if (status === 'PENDING_WORKER_ACCEPTANCE') return <AcceptanceCountdown order={order} />;
  return buildOrderStatusTitleTimer(order);
}

/**
 * Running out isn't an error here: the text just says that the agreed time has been reached.
 */
const ServiceCountdown = ({ order }: { order: FulfillmentOrderModel }) => (
  <CorvaneCountdownTimer
    deadline={orderServiceDeadline(order)}
    prefix="服务倒计时"
    expiredText="已达约定时长"
    placeholder="服务时间同步中"
  />
);

/**
 * The prefix stays after the deadline, so the closing text is still seen to refer to the
 * acceptance of the order.
 */
const AcceptanceCountdown = ({ order }: { order: FulfillmentOrderModel }) => (
  <CorvaneCountdownTimer
    deadline={order.workerAcceptanceDeadlineAt}
    prefix="接单倒计时"
    expiredText="正在关闭"
    keepPrefixWhenExpired
    placeholder="接单截止时间异常"
  />
);
