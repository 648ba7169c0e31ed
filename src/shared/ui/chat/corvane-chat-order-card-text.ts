import { lookupTable } from '#runtime/lookup-table.ts';
import { monthDayTimeText } from '#shared/format/dates.ts';

/** When the visit begins; `text` is a moment as the backend writes it. */
export function corvaneChatAppointmentText(text: string | undefined) {
  const start = new Date(text ?? Number.NaN);
  return Number.isNaN(start.getTime()) ? '预约时间待确认' : monthDayTimeText(start);
}

const statusLabels = lookupTable({
  PENDING_PAYMENT: '待付款',
  PENDING_WORKER_ACCEPTANCE: '待接单',
  ACCEPTED: '待出发',
  EN_ROUTE: '出发中',
  ARRIVED: '已到达',
  IN_SERVICE: '服务中',
  COMPLETED: '已完成',
  CANCELLED: '已取消',
  TRANSACTION_SUCCEEDED: '交易成功',
  TRANSACTION_CANCELLED: '已取消',
  AFTER_SALE_PROCESSING: '售后中',
  REFUNDING: '退款中',
  REFUND_FAILED: '退款失败',
  PARTIAL_REFUND_SUCCEEDED: '部分退款',
  REFUND_SUCCEEDED: '退款成功',
});

/** How far an order is, in the few characters that a chat has for it. */
export const corvaneChatOrderStatusLabel = (status: string | undefined) =>
  statusLabels[status ?? ''] ?? '订单';
