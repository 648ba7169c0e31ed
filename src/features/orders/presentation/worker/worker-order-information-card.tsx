/*
 * Lays out one order for its technician as labelled rows, followed by the money and the order's
 * own details. It keeps no state: everything shown is worked out from the order on each render.
 * The order's status decides whether the address can be copied, while the caller decides through
 * its callback whether there is a way to navigate.
 */
import { displayAddress, type FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { dateTimeText, monthDayTimeText } from '#shared/format/dates.ts';
import { copyText } from '#shared/presentation/copy-text.ts';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import {
  CorvaneOrderAmountDivider,
  CorvaneOrderDetailGroup,
  CorvaneOrderDetailRow,
  CorvaneOrderMoneyRow,
} from '#shared/ui/orders/corvane-order-detail.tsx';

interface WorkerOrderInformationCardProps {
  order: FulfillmentOrderModel;
  /**
   * While true, both address buttons stay in place but get no handler. Copying the order number
   * isn't held back by it.
   */
  isBusy: boolean;
  /** Shows the way to the customer. */
  onNavigate?: (() => void) | undefined;
}

/** What was ordered, for when and where, and what the customer pays. */
export function WorkerOrderInformationCard({ order, isBusy, onNavigate }: WorkerOrderInformationCardProps) {
  // The duration row multiplies quantity by minutes: 2 units of 60 minutes read "120 分钟". The
  // amounts are passed on in cents, and the total is taken from the order, not added up here. An
  // empty remark leaves its row out.
  const { service, amount, orderNo, customerRemark } = order;
  // Worked out once, so that the text on the screen and the text that gets copied are the same.
  const address = displayAddress(order.address);
  // From acceptance until the service is running. In any other status the copy button isn't drawn
  // at all, whereas the navigation button depends on `onNavigate` alone.
  const isUnderWay = ['ACCEPTED', 'EN_ROUTE', 'ARRIVED', 'IN_SERVICE'].includes(order.status);
  return (
    <CorvaneOrderDetailGroup title="订单信息">
      <CorvaneOrderDetailRow label="服务项目" value={`${service.name} ×${service.quantity}`} />
      <CorvaneOrderDetailRow
        label="预约时间"
        value={monthDayTimeText(order.appointmentStartAt)}
        testId="workerOrderAppointment"
      />
      <CorvaneOrderDetailRow
        label="订单编号"
        value={orderNo}
        actionIcon="copy"
        semanticLabel="复制订单号"
        onTap={() => void copyText(orderNo, '订单号已复制')}
      />
      <CorvaneOrderDetailRow label="服务时长" value={`${service.quantity * service.durationMinutes} 分钟`} />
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
                onPressed={isBusy ? undefined : () => void copyText(address, '地址已复制')}
                testId="workerOrderCopyAddress"
              />
            )}
            {onNavigate && (
              <CorvaneIconButton
                icon="location"
                semanticLabel="导航"
                size="small"
                iconSize={18}
                onPressed={isBusy ? undefined : onNavigate}
                testId="workerOrderNavigate"
              />
            )}
          </>
        }
      />
      <CorvaneOrderAmountDivider />
      <CorvaneOrderMoneyRow label="服务费" amountCents={amount.serviceCents} />
      <CorvaneOrderMoneyRow label="出行费" amountCents={amount.fareCents} />
      <CorvaneOrderMoneyRow label="订单总额" amountCents={amount.totalCents} emphasized />
      {customerRemark && <CorvaneOrderDetailRow label="订单备注" value={customerRemark} />}
      <CorvaneOrderDetailRow label="下单时间" value={dateTimeText(order.createdAt)} />
    </CorvaneOrderDetailGroup>
  );
}
