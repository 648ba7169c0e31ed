import type {
  CustomerOrderAfterSaleModel,
  CustomerOrderAfterSaleRefundPreviewModel,
} from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';

const inFulfilment = ['EN_ROUTE', 'ARRIVED', 'IN_SERVICE'];

/** Until the technician sets off, an order is cancelled at once and refunded in full. */
export const customerOrderCanCancelBeforeDeparture = (status: string) =>
  ['PENDING_WORKER_ACCEPTANCE', 'ACCEPTED'].includes(status);

/** Whether the state of an order allows an after-sale. Whether anything is left to refund is another question. */
export function customerOrderCanApplyAfterSale(order: FulfillmentOrderModel, now: Date): boolean {
  const { status, cancelType, afterSaleApplyDeadlineAt } = order;
  const isOver = status === 'COMPLETED' || (status === 'CANCELLED' && cancelType === 'CUSTOMER_UNREACHABLE');
  if (isOver) return afterSaleApplyDeadlineAt !== undefined && now < afterSaleApplyDeadlineAt;
  return inFulfilment.includes(status);
}

/** Whether there may be after-sales that are worth asking for. */
export const customerOrderShouldLoadAfterSales = ({ afterSaleStatus, status }: FulfillmentOrderModel) =>
  afterSaleStatus !== undefined || status === 'COMPLETED' || inFulfilment.includes(status);

/** All refunds of an order, also where the backend names only one. */
export const orderRefunds = ({ refunds, refund }: FulfillmentOrderModel) =>
  refunds.length > 0 || !refund ? refunds : [refund];

/** How much of an order could still be given back. */
export function customerRemainingRefundAmountCents(order: FulfillmentOrderModel): number {
  const { totalCents } = order.amount;
  return Math.min(Math.max(0, totalCents - order.succeededRefundAmountCents), totalCents);
}

/** Reads the amount that a customer typed. The backend names its own where it can't be chosen: then there is none. */
export function customerRequestedRefund(
  { amountEditable }: Pick<CustomerOrderAfterSaleRefundPreviewModel, 'amountEditable'>,
  remainingCents: number,
  amountText: string,
): { cents?: number; error?: string } {
  if (!amountEditable) return {};
  const yuan = Number(amountText.trim());
  if (!Number.isFinite(yuan) || yuan <= 0) return { error: '请输入正确的退款金额' };
  const cents = Math.round(yuan * 100);
  return cents > remainingCents ? { error: '退款金额不能超过剩余可退金额' } : { cents };
}

/** What earlier refunds of the order took. */
export function previousRefundCents(afterSale: CustomerOrderAfterSaleModel): number {
  const { customerDeduction, paidTotalCentsSnapshot } = afterSale;
  if (!customerDeduction) return 0;
  const refundCents = customerDeduction.refundCents ?? refundAmountCents(afterSale);
  return Math.max(0, paidTotalCentsSnapshot - customerDeduction.totalCents - refundCents);
}

/** What the customer gets back, as far as it is known. */
export const refundAmountCents = (afterSale: CustomerOrderAfterSaleModel) =>
  afterSale.refund?.amountCents ??
  afterSale.approvedRefundAmountCents ??
  afterSale.requestedRefundAmountCents;

export const refundAmountFinal = ({ status }: CustomerOrderAfterSaleModel) =>
  ['APPROVED', 'REFUNDING', 'REFUNDED', 'REFUND_FAILED'].includes(status);

export const endedWithoutRefund = ({ status }: CustomerOrderAfterSaleModel) =>
  ['CLOSED', 'REJECTED'].includes(status);

/** What agreeing to a refund means for the visit itself, at the stage where the after-sale began. */
export function refundConsequence(orderStatus: string): string {
  if (['EN_ROUTE', 'ARRIVED'].includes(orderStatus)) {
    return '技师出发后、开始服务前提出的申请，双方同意退款即取消本次服务并释放技师档期，无需等待退款到账。';
  }
  if (orderStatus !== 'IN_SERVICE') return '';
  return (
    '服务中提出的申请，若本次退款加上此前已退金额达到实付总额，同意后即结束履约并释放技师档期。' +
    '累计只退部分金额时，订单保留，仍需技师确认服务完成。'
  );
}
