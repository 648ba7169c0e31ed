/*
 * Words an after-sale for its customer and tells how far the matter of an unreachable customer has
 * come. Headline and hint take the same path: a fee case goes to UnreachableFeePresentation, a
 * closed one to the reason it was closed for, and the rest to the table by status. The order of
 * these steps matters, since the later texts know nothing of fees. Statuses and close reasons are
 * plain strings, so each lookup has an answer for a value it doesn't know.
 */
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { afterSaleIsActive, serviceIncidentIsActive } from '#features/orders/domain/fulfilment-rules.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import type { StatusPresentation } from '#shared/ui/status/status-tone.ts';
import { isUnreachableFeeCase, UnreachableFeePresentation } from './unreachable-fee-presentation.ts';

/** An after-sale's status as its customer reads it. */
interface CustomerAfterSaleStatus extends StatusPresentation {
  /** In one line, for the card of the order. */
  readonly summary: string;
  /** What it means for the customer. */
  readonly hint: string;
}

/**
 * The headline of an after-sale takes summary, not label: for APPROVED it reads 退款申请已通过 and not
 * 已同意.
 */
const statuses = lookupTable<CustomerAfterSaleStatus>({
  PREPARING: {
    icon: 'phoneCall',
    label: '联系中',
    tone: 'warning',
    summary: '技师正在联系你',
    hint: '技师已到达服务地点，正在按平台规则联系你。',
  },
  SUBMITTED: {
    icon: 'receipt',
    label: '已提交',
    tone: 'info',
    summary: '等待技师确认',
    hint: '售后申请已提交，等待技师确认。',
  },
  UNDER_REVIEW: {
    icon: 'review',
    label: '等待平台审核',
    tone: 'info',
    summary: '等待平台审核',
    hint: '平台正在审核你的售后申请。',
  },
  WAITING_CUSTOMER: {
    icon: 'review',
    label: '等待您确认',
    tone: 'warning',
    summary: '等待您确认',
    hint: '技师申请取消订单，请核对下方扣款和退款金额，再选择同意或拒绝。',
  },
  CUSTOMER_REJECTED: {
    icon: 'negotiation',
    label: '已拒绝取消方案',
    tone: 'warning',
    summary: '已拒绝取消方案',
    hint: '你已拒绝取消方案，尚未执行退款。技师可以申请平台审核或撤回申请。',
  },
  WAITING_WORKER: {
    icon: 'hourglass',
    label: '等待技师确认',
    tone: 'warning',
    summary: '等待技师确认',
    hint: '已通知技师，请先通过聊天协商退款方案。',
  },
  WORKER_REJECTED: {
    icon: 'negotiation',
    label: '协商未达成',
    tone: 'warning',
    summary: '协商未达成',
    hint: '技师暂未同意退款，你可以继续协商或申请平台介入。',
  },
  APPROVED: {
    icon: 'success',
    label: '已同意',
    tone: 'success',
    summary: '退款申请已通过',
    hint: '申请已通过，即将进入退款处理。',
  },
  REFUNDING: {
    icon: 'sync',
    label: '退款中',
    tone: 'accent',
    summary: '退款处理中',
    hint: '退款正在原路退回，到账时间以支付机构为准。',
  },
  REFUND_FAILED: {
    icon: 'error',
    label: '退款失败',
    tone: 'danger',
    summary: '退款失败',
    hint: '退款未能成功，平台会重新处理或联系你。',
  },
  REFUNDED: {
    icon: 'success',
    label: '已退款',
    tone: 'info',
    summary: '退款成功',
    hint: '退款已成功，本次售后已完成。',
  },
  REJECTED: {
    icon: 'failure',
    label: '已拒绝',
    tone: 'danger',
    summary: '售后未通过',
    hint: '本次申请未通过，可在下方查看管理员说明。',
  },
  CLOSED: {
    icon: 'lock',
    label: '已关闭',
    tone: 'neutral',
    summary: '售后已关闭',
    hint: '本次售后已关闭。',
  },
});

/**
 * A status without an entry stays visible, as its code becomes the label, while summary and hint
 * turn general.
 */
export const customerAfterSaleStatus = (status: string): CustomerAfterSaleStatus =>
  statuses[status] ?? {
    icon: 'info',
    label: status,
    tone: 'neutral',
    summary: '查看售后进度',
    hint: '售后状态已更新。',
  };

/** The headline of one after-sale. */
export function customerAfterSaleDisplayLabel(afterSale: CustomerOrderAfterSaleModel): string {
  // Fee cases must leave here first: for them a closed after-sale is worded by whether an amount
  // was approved, which ending doesn't look at.
  if (isUnreachableFeeCase(afterSale)) return UnreachableFeePresentation.customer(afterSale).statusLabel;
  return ending(afterSale)?.label ?? customerAfterSaleStatus(afterSale.status).summary;
}

/** What stands below that headline. */
export function customerAfterSaleDisplayHint(afterSale: CustomerOrderAfterSaleModel): string {
  if (isUnreachableFeeCase(afterSale)) return UnreachableFeePresentation.customer(afterSale).hint();
  const { status, reasonCode, initiatorType } = afterSale;
  // Fee cases are gone by now, so this is reached only if someone other than the technician
  // started the matter and no service incident is linked to it.
  if (status === 'PREPARING' && reasonCode === 'CUSTOMER_UNREACHABLE') {
    return '技师已到达服务地点，请留意来电并保持电话畅通；恢复联系后本次处理会自动结束。';
  }
  // The table's hints for these statuses speak of the customer's own request, which would be wrong
  // for one that the technician made. The headline isn't changed by this.
  if (initiatorType === 'WORKER' && ['SUBMITTED', 'UNDER_REVIEW'].includes(status)) {
    return '技师已申请取消订单，平台正在审核。下方为申请方案，尚未执行扣款；有异议可联系客服说明。';
  }
  return ending(afterSale)?.hint ?? customerAfterSaleStatus(status).hint;
}

/** How a closed after-sale came to its end, where there is more to say than that. */
function ending({ status, closeReason, reasonCode }: CustomerOrderAfterSaleModel) {
  if (status !== 'CLOSED') return undefined;
  // There is no default: an unknown or missing reason yields undefined, and both callers then fall
  // back to the table's words for CLOSED.
  switch (closeReason) {
    case 'WORKER_WITHDREW':
      return { label: '技师已撤回', hint: '技师已撤回取消订单申请，本次处理记录仍会保留。' };
    case 'CUSTOMER_WITHDREW':
      return { label: '售后已撤销', hint: '你已撤销本次申请，协商记录仍会保留。' };
    case 'CUSTOMER_RECONNECTED':
      return { label: '已恢复联系', hint: '双方已恢复联系，本次失联处理已结束。' };
    case 'ADMIN_CLOSED':
      // With another reason code the general words for a closed after-sale are enough.
      if (reasonCode !== 'CUSTOMER_UNREACHABLE') return undefined;
      return { label: '失联处理完成', hint: '平台已完成本次客户失联处理，可在下方查看处理记录。' };
  }
}

/**
 * Translates the stages of a service incident into the statuses of an after-sale, so that callers
 * deal with one vocabulary. The same word can mean different things: SUBMITTED of an incident is
 * UNDER_REVIEW here.
 */
const incidentStages = lookupTable({
  WAITING: 'PREPARING',
  SUBMITTED: 'UNDER_REVIEW',
  APPROVED_REFUNDING: 'REFUNDING',
  APPROVED_SETTLING: 'APPROVED',
});

/**
 * How far the matter has come of a customer who can't be reached at the door, as the status of an after-sale. Nothing
 * if there is no such matter.
 */
export function customerOrderUnreachableProcessingStatus(
  { activeServiceIncidentStatus, afterSaleStatus }: FulfillmentOrderModel,
  afterSale?: CustomerOrderAfterSaleModel,
): string | undefined {
  // An active incident goes before the after-sale. With an incident WAITING and an after-sale
  // UNDER_REVIEW the result is PREPARING.
  if (activeServiceIncidentStatus !== undefined && serviceIncidentIsActive(activeServiceIncidentStatus)) {
    // PROCESSING has no entry in the status table above.
    return incidentStages[activeServiceIncidentStatus] ?? 'PROCESSING';
  }
  // An after-sale that has ended, or that isn't about this fee, doesn't count, even if it was
  // passed in.
  if (afterSale && isUnreachableFeeCase(afterSale) && afterSaleIsActive(afterSale.status))
    return afterSale.status;
  // The order's own field is the last resort, and of its values just PREPARING belongs to this
  // matter.
  return afterSaleStatus === 'PREPARING' ? 'PREPARING' : undefined;
}
