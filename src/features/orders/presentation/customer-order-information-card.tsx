/*
 * Builds the information card of a customer's order out of rows, with those for the visit and the
 * amounts coming from components of their own. Two rows react to a tap: the technician's name
 * opens the chat, and the address is copied.
 */
import { displayAddress, type FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { copyText } from '#shared/presentation/copy-text.ts';
import { CorvaneOrderDetailGroup, CorvaneOrderDetailRow } from '#shared/ui/orders/corvane-order-detail.tsx';
import { OrderAmountRows, OrderVisitRows } from './order-information-rows.tsx';

interface CustomerOrderInformationCardProps {
  order: FulfillmentOrderModel;
  /** Opens the chat with the technician. */
  onChat?: (() => void) | undefined;
}

/** What was ordered, for when and where, and what it costs. */
export function CustomerOrderInformationCard({ order, onChat }: CustomerOrderInformationCardProps) {
  const { worker } = order;
  // Made once for showing and copying, so that what is copied is the very text in the row.
  const address = displayAddress(order.address);
  // `onChat` goes to the row unchanged, so without it the technician's name stays but has no tap
  // handler.
  return (
    <CorvaneOrderDetailGroup title="订单信息" testId="customerOrderInformationCard">
      <OrderVisitRows order={order} />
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
      <OrderAmountRows order={order} />
    </CorvaneOrderDetailGroup>
  );
}
