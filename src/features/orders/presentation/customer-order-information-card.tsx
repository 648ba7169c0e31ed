import { displayAddress, type FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { dateTimeText, monthDayTimeText } from '#shared/format/dates.ts';
import { copyText } from '#shared/presentation/copy-text.ts';
import {
  CorvaneOrderAmountDivider,
  CorvaneOrderDetailGroup,
  CorvaneOrderDetailRow,
  CorvaneOrderMoneyRow,
} from '#shared/ui/orders/corvane-order-detail.tsx';

interface CustomerOrderInformationCardProps {
  order: FulfillmentOrderModel;
  /** Opens the chat with the technician. */
  onChat?: (() => void) | undefined;
}

/** What was ordered, for when and where, and what it costs. */
export function CustomerOrderInformationCard({ order, onChat }: CustomerOrderInformationCardProps) {
  const { service, worker, amount, orderNo } = order;
  const address = displayAddress(order.address);
  return (
    <CorvaneOrderDetailGroup title="订单信息" testId="customerOrderInformationCard">
      <CorvaneOrderDetailRow label="服务项目" value={`${service.name} ×${service.quantity}`} />
      <CorvaneOrderDetailRow label="预约时间" value={monthDayTimeText(order.appointmentStartAt)} />
      <CorvaneOrderDetailRow
        label="订单编号"
        value={orderNo}
        actionIcon="copy"
        semanticLabel="复制订单号"
        onTap={() => void copyText(orderNo, '订单号已复制')}
      />
      <CorvaneOrderDetailRow label="服务时长" value={`${service.quantity * service.durationMinutes} 分钟`} />
      <CorvaneOrderDetailRow
        label="技师名称"
        value={worker.displayName}
        actionIcon="comment"
        semanticLabel="咨询技师"
        onTap={onChat}
      />
      <CorvaneOrderDetailRow
        label="服务地址"
        value={address}
        actionIcon="copy"
        semanticLabel="复制地址"
        onTap={() => void copyText(address, '地址已复制')}
        testId="customerOrderCopyAddress"
      />
      <CorvaneOrderDetailRow label="下单时间" value={dateTimeText(order.createdAt)} />
      <CorvaneOrderAmountDivider />
      <CorvaneOrderMoneyRow label="服务费" amountCents={amount.serviceCents} />
      <CorvaneOrderMoneyRow label="出行费" amountCents={amount.fareCents} />
      <CorvaneOrderMoneyRow label="订单总额" amountCents={amount.totalCents} emphasized />
    </CorvaneOrderDetailGroup>
  );
}
