import { type FulfillmentOrderModel, showOnsiteEndedStatus } from '#api/fulfillment-order-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import type { StatusPresentation } from '#shared/ui/status/status-tone.ts';

const succeeded: StatusPresentation = { icon: 'success', label: '交易成功', tone: 'info' };
const cancelled: StatusPresentation = { icon: 'failure', label: '订单取消', tone: 'neutral' };

/** As customers read them. */
const statuses = lookupTable<StatusPresentation>({
  PENDING_PAYMENT: { icon: 'banknote', label: '待付款', tone: 'warning' },
  PENDING_WORKER_ACCEPTANCE: { icon: 'hourglass', label: '等待接单', tone: 'warning' },
  ACCEPTED: { icon: 'done', label: '技师已接单', tone: 'info' },
  EN_ROUTE: { icon: 'car', label: '技师出发中', tone: 'info' },
  ARRIVED: { icon: 'location', label: '技师已到达', tone: 'info' },
  IN_SERVICE: { icon: 'timer', label: '服务中', tone: 'info' },
  COMPLETED: succeeded,
  TRANSACTION_SUCCEEDED: succeeded,
  CANCELLED: cancelled,
  TRANSACTION_CANCELLED: cancelled,
  AFTER_SALE_PROCESSING: { icon: 'headset', label: '售后中', tone: 'warning' },
  REFUNDING: { icon: 'sync', label: '退款中', tone: 'warning' },
  REFUND_FAILED: { icon: 'error', label: '退款失败', tone: 'danger' },
  PARTIAL_REFUND_SUCCEEDED: { icon: 'refund', label: '部分退款', tone: 'info' },
  REFUND_SUCCEEDED: { icon: 'refund', label: '退款成功', tone: 'info' },
});

/** What technicians see in another way: for them it is what they wait for, or do next. */
const workerStatuses = lookupTable<Partial<StatusPresentation>>({
  PENDING_PAYMENT: { icon: 'hourglass' },
  PENDING_WORKER_ACCEPTANCE: { label: '待接单' },
  ACCEPTED: { label: '待出发' },
  EN_ROUTE: { label: '出发中' },
  ARRIVED: { label: '已到达' },
});

const statusOf = (code: string): StatusPresentation =>
  statuses[code] ?? { icon: 'info', label: code, tone: 'neutral' };

/** Where an order stands, as its customer reads it. */
export const customerOrderStatus = (order: FulfillmentOrderModel): StatusPresentation =>
  showOnsiteEndedStatus(order)
    ? { icon: 'done', label: '现场已结束', tone: 'neutral' }
    : statusOf(order.displayStatus);

/** Where an order stands, as its technician reads it on the order's page. */
export const workerOrderStatus = ({ displayStatus }: FulfillmentOrderModel): StatusPresentation => ({
  ...statusOf(displayStatus),
  ...workerStatuses[displayStatus],
});

/** The same for a list, which names cancelled orders after the tab that they stand under. */
export function workerOrderCardStatus(order: FulfillmentOrderModel): StatusPresentation {
  const status = order.status === 'CANCELLED' ? { ...cancelled, label: '已取消' } : workerOrderStatus(order);
  return showOnsiteEndedStatus(order) ? { ...status, label: '现场已结束' } : status;
}

/** What an order's total is on its card. */
export function orderAmountLabel(status: string) {
  if (status === 'PENDING_PAYMENT') return '待付金额';
  return status === 'CANCELLED' ? '订单总额' : '实付金额';
}
