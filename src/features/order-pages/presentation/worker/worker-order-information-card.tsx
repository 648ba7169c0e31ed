/*
 * Lists the facts of an order for its technician: the visit, the address, the amounts, the
 * customer's remark and the time of ordering. The shared row components draw the visit and the
 * amounts from the order, and this card adds the rows between and after them. The address row also
 * carries up to two icon buttons, each with its own condition.
 */
import { displayAddress, type FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { copyText } from '#shared/presentation/copy-text.ts';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import {
  CorvaneOrderDetailGroup,
  CorvaneOrderDetailRow,
  CorvaneStackingRows,
} from '#shared/ui/orders/corvane-order-detail.tsx';
import { OrderAmountRows, OrderVisitRows } from '../order-information-rows.tsx';

interface WorkerOrderInformationCardProps {
  order: FulfillmentOrderModel;
  /** Shows the way to the customer. */
  onNavigate?: (() => void) | undefined;
}

/** What was ordered, for when and where, and what the customer pays. */
export function WorkerOrderInformationCard({ order, onNavigate }: WorkerOrderInformationCardProps) {
  const { customerRemark } = order;
  // Formatted once, so the text that is copied is exactly the text on show.
  const address = displayAddress(order.address);
  // Governs the copy button alone: an order awaiting acceptance, completed or cancelled still
  // shows its address but no such button. The navigation button depends solely on whether the
  // caller passed onNavigate.
  const isUnderWay = ['ACCEPTED', 'EN_ROUTE', 'ARRIVED', 'IN_SERVICE'].includes(order.status);
  return (
    <CorvaneOrderDetailGroup title="订单信息">
      <CorvaneStackingRows>
        <OrderVisitRows order={order} />
        <CorvaneOrderDetailRow
          label="服务地址"
          value={address}
          trailing={
            <>
              {isUnderWay && (
                <CorvaneIconButton
                  icon="copy"
                  semanticLabel="复制地址"
                  size="small"
                  iconSize={18}
                  onPressed={() => void copyText(address, '地址已复制')}
                  testId="workerOrderCopyAddress"
                />
              )}
              {onNavigate && (
                <CorvaneIconButton
                  icon="location"
                  semanticLabel="导航"
                  size="small"
                  iconSize={18}
                  onPressed={onNavigate}
                  testId="workerOrderNavigate"
                />
              )}
            </>
          }
        />
        <OrderAmountRows order={order} />
        {customerRemark && <CorvaneOrderDetailRow label="订单备注" value={customerRemark} />}
        <CorvaneOrderDetailRow label="下单时间" value={dateTimeText(order.createdAt)} />
      </CorvaneStackingRows>
    </CorvaneOrderDetailGroup>
  );
}
