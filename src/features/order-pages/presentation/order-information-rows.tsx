/*
 * Supplies the rows that describe an order, in two fragments without a surrounding card, so the
 * caller decides where they are placed. The duration covers the whole booking: two units of 60
 * minutes read as 120 minutes. The amount rows begin with a divider and so are meant to follow
 * other rows, and the total is taken from the order instead of being added up from the fees above
 * it.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { monthDayTimeText } from '#shared/format/dates.ts';
import { copyText } from '#shared/presentation/copy-text.ts';
import {
  CorvaneOrderAmountDivider,
  CorvaneOrderDetailRow,
  CorvaneOrderMoneyRow,
} from '#shared/ui/orders/corvane-order-detail.tsx';

/** What was ordered, and for when. */
export const OrderVisitRows = ({ order: { service, orderNo, appointmentStartAt } }: OrderRowsProps) => (
  <>
    <CorvaneOrderDetailRow label="服务项目" value={`${service.name} ×${service.quantity}`} />
    <CorvaneOrderDetailRow label="预约时间" value={monthDayTimeText(appointmentStartAt)} />
    <CorvaneOrderDetailRow
      label="订单编号"
      value={orderNo}
      actionIcon="copy"
      semanticLabel="复制订单号"
      onTap={() => void copyText(orderNo, '订单号已复制')}
    />
    <CorvaneOrderDetailRow label="服务时长" value={`${service.quantity * service.durationMinutes} 分钟`} />
  </>
);

/** What it costs. */
export const OrderAmountRows = ({ order: { amount } }: OrderRowsProps) => (
  <>
    <CorvaneOrderAmountDivider />
    <CorvaneOrderMoneyRow label="服务费" amountCents={amount.serviceCents} />
    <CorvaneOrderMoneyRow label="出行费" amountCents={amount.fareCents} />
    <CorvaneOrderMoneyRow label="订单总额" amountCents={amount.totalCents} emphasized />
  </>
);

/**
 * Both row groups take the whole order and pick out their own parts, so a caller can pass the same
 * object to each.
 */
interface OrderRowsProps {
  order: FulfillmentOrderModel;
}
