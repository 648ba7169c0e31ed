/*
 * Words an after-sale for the technician: a badge by status, a title, and one line about money.
 * Title and money line first ask whether it is a fee case and then leave the words to
 * UnreachableFeePresentation; other after-sales use the table here and their refund. For a fee
 * case the money line is about the technician's compensation, not about what the customer gets
 * back.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { yuanText } from '#shared/format/money.ts';
import type { StatusPresentation } from '#shared/ui/status/status-tone.ts';
import {
  compensationLabel,
  isUnreachableFeeCase,
  UnreachableFeePresentation,
} from './unreachable-fee-presentation.ts';

/** An after-sale's status as the technician reads it. */
interface WorkerAfterSaleStatus extends StatusPresentation {
  /** What the card of the order says instead of the label. */
  readonly summary: string;
}

/**
 * A summary stands only where the card should say something other than the label;
 * workerAfterSaleStatus fills in the rest.
 */
const statuses = lookupTable<StatusPresentation & { readonly summary?: string }>({
  PREPARING: { icon: 'phoneCall', label: '联系客户中', tone: 'warning' },
  SUBMITTED: { icon: 'headset', label: '等待处理', tone: 'info', summary: '等待您确认' },
  UNDER_REVIEW: { icon: 'headset', label: '等待平台审核', tone: 'info' },
  WAITING_CUSTOMER: { icon: 'headset', label: '等待用户确认', tone: 'warning' },
  CUSTOMER_REJECTED: { icon: 'headset', label: '客人已拒绝', tone: 'warning' },
  WAITING_WORKER: { icon: 'bellRinging', label: '等待您确认', tone: 'warning' },
  WORKER_REJECTED: { icon: 'negotiation', label: '等待用户决定', tone: 'warning' },
  APPROVED: { icon: 'refund', label: '已同意', tone: 'info', summary: '退款申请已通过' },
  REJECTED: { icon: 'error', label: '已拒绝', tone: 'danger', summary: '售后未通过' },
  REFUNDING: { icon: 'sync', label: '退款中', tone: 'accent', summary: '退款处理中' },
  REFUND_FAILED: { icon: 'error', label: '退款失败', tone: 'danger' },
  REFUNDED: { icon: 'success', label: '已退款', tone: 'info', summary: '退款成功' },
  CLOSED: { icon: 'lock', label: '已关闭', tone: 'neutral', summary: '售后已关闭' },
});

/**
 * Callers get a summary in every case. The title of an after-sale uses the label, though, so
 * SUBMITTED reads 等待处理 there and 等待您确认 on the card.
 */
export function workerAfterSaleStatus(status: string): WorkerAfterSaleStatus {
  const known = statuses[status];
  // The summary has to follow the spread, so that the filled-in value is the one that counts.
  if (known) return { ...known, summary: known.summary ?? known.label };
  // An unknown status shows its code as the label.
  return { icon: 'headset', label: status, tone: 'info', summary: '查看售后进度' };
}

/** The title of one after-sale, wherever it is shown. */
export const workerAfterSaleDisplayLabel = (afterSale: WorkerAfterSaleModel) =>
  isUnreachableFeeCase(afterSale)
    ? UnreachableFeePresentation.worker(afterSale).statusLabel
    : workerAfterSaleStatus(afterSale.status).label;

/** What it is about in money, in one line. */
export function workerAfterSaleAmountSummary(afterSale: WorkerAfterSaleModel): string {
  if (!isUnreachableFeeCase(afterSale)) {
    // An approved amount replaces the one asked for, whatever the status: 5000 approved against
    // 7000 gives ¥50.00.
    return `退款金额 ${yuanText(afterSale.approvedRefundAmountCents ?? afterSale.requestedRefundAmountCents)}`;
  }
  const fee = UnreachableFeePresentation.worker(afterSale);
  // These two checks come before the compensation, so an amount that the plan may hold isn't shown
  // while nothing is charged or after the case ended without a fee.
  if (fee.preparing) return '尚未产生扣费';
  if (fee.endedWithoutFee) return '本次未执行扣款';
  const { workerFeePlan } = afterSale;
  // Covers a missing plan as well as a missing amount. A compensation of 0 isn't missing and is
  // shown as an amount.
  if (workerFeePlan?.compensationCents === undefined) return '空单费待核算';
  return `${compensationLabel(workerFeePlan)} ${yuanText(workerFeePlan.compensationCents)}`;
}

/** What the button says that leads to the matter of a customer who can't be reached. */
export const workerUnreachableActionLabel = ({
  activeServiceIncidentStatus,
  afterSaleStatus,
}: FulfillmentOrderModel) =>
  activeServiceIncidentStatus === 'WAITING' || afterSaleStatus === 'PREPARING' ? '处理失联' : '查看售后';
