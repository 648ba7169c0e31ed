/*
 * Lays out the full page of one customer order: status, visit, contact, after-sales and timeline,
 * with the action bar at the bottom. The page starts from the order it was opened with, and
 * useOrderDetail then supplies the current order, its after-sales and any error. The cards and the
 * bar read from that one detail, so they agree with each other after a reload. Pulling to refresh,
 * the retry button and the actions in the bar share the same reload. An inaccessible order
 * replaces the whole page, while other errors appear as a notice above the content already there.
 */
import { displayAddress, type FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import {
  customerRemainingRefundAmountCents,
  orderRefunds,
} from '#features/orders/domain/customer-after-sale-policy.ts';
import { orderContactPhoneVisible } from '#features/orders/domain/order-contact.ts';
import { orderFailureText } from '#features/orders/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { copyText } from '#shared/presentation/copy-text.ts';
import { useDialler } from '#shared/presentation/phone-apps.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneOrderDetailGroup, CorvaneOrderDetailRow } from '#shared/ui/orders/corvane-order-detail.tsx';
import styles from '#shared/ui/orders/order-page.module.css';
import { CorvaneRefundDesign } from '#shared/ui/payment/corvane-refund-design.ts';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { customerOrderDetailSource } from '../../application/customer-order-detail.ts';
import { openRefundDestination } from '../../routes.ts';
import { InaccessibleOrderPage } from '../inaccessible-order-page.tsx';
import { OrderErrorNotice } from '../order-error-notice.tsx';
import {
  OrderFulfillmentTimelineCard,
  shouldShowOrderFulfillmentTimeline,
} from '../order-fulfillment-timeline-card.tsx';
import { OrderAmountRows, OrderVisitRows } from '../order-information-rows.tsx';
import { useOrderChat } from '../use-order-chat.ts';
import { useOrderDetail } from '../use-order-detail.ts';
import { CustomerAfterSaleHistoryCard } from './customer-after-sale-history-card.tsx';
import { CustomerOrderActions } from './customer-order-actions.tsx';
import { CustomerOrderStatusCard } from './customer-order-status-card.tsx';

interface CustomerOrderDetailPageProps {
  /**
   * Just the starting point: after the first hook the page reads detail.order, which may be newer
   * than this one.
   */
  order: FulfillmentOrderModel;
}

/** One order of a customer: how it stands, all about it, and what can be done. */
export function CustomerOrderDetailPage({ order: opened }: CustomerOrderDetailPageProps) {
  const { detail, reload } = useOrderDetail(customerOrderDetailSource, opened);
  const route = useRoute();
  // Called before the inaccessible check, because a hook placed after that return would be skipped
  // on some renders.
  const chat = useOrderChat(detail.order.worker.id);
  // One value feeds both the bottom bar and the technician's row, so chat appears or disappears in
  // both places together. For a CANCELLED order the bar has no consult button and the row can't be
  // tapped.
  const openChat = detail.order.status === 'CANCELLED' ? undefined : chat;

  // Nothing of the order is shown from here on, not even the data the page was opened with.
  if (detail.inaccessible) return <InaccessibleOrderPage />;
  // The error can be set alongside an order, which is why it's read from the same detail and
  // doesn't end the render. The first after-sale is handed to the status card as the latest, the
  // same reading the action bar uses.
  const { order, afterSales, error } = detail;
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="订单详情" />}
      backgroundColor={CorvaneRefundDesign.background}
      scrollsInside
      bottomBar={<CustomerOrderActions detail={detail} onChat={openChat} onChanged={reload} />}
    >
      <CorvaneRefresh onRefresh={reload} className={styles.sections}>
        {error !== undefined && (
          <OrderErrorNotice message={orderFailureText(error)} onRetry={() => void reload()} />
        )}
        <CustomerOrderStatusCard
          order={order}
          latestAfterSale={afterSales[0]}
          onRefundDestination={
            orderRefunds(order).length > 0 ? () => void openRefundDestination(route, order) : undefined
          }
        />
        <CustomerOrderInformationCard order={order} onChat={openChat} />
        <CustomerOrderContactCard order={order} />
        {afterSales.length > 0 && (
          <CustomerAfterSaleHistoryCard
            afterSales={afterSales}
            remainingCents={customerRemainingRefundAmountCents(order)}
          />
        )}
        {shouldShowOrderFulfillmentTimeline(order) && (
          <CorvaneSurfaceCard testId="customerOrderRecordCard">
            <OrderFulfillmentTimelineCard order={order} />
          </CorvaneSurfaceCard>
        )}
      </CorvaneRefresh>
    </CorvanePage>
  );
}

interface CustomerOrderInformationCardProps {
  /**
   * The current order from the detail, so a change of technician or address shows up after a
   * reload.
   */
  order: FulfillmentOrderModel;
  /** Opens the chat with the technician. */
  onChat?: (() => void) | undefined;
}

/** What was ordered, for when and where, and what it costs. */
function CustomerOrderInformationCard({ order, onChat }: CustomerOrderInformationCardProps) {
  const { worker } = order;
  // Kept in a variable so that the text on screen and the text put on the clipboard are the same.
  const address = displayAddress(order.address);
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

/** Whom the technician meets, and what they should know. Nothing if there is nothing to say. */
function CustomerOrderContactCard({ order }: { order: FulfillmentOrderModel }) {
  // Name and remark are shown whenever they have text. The phone number follows a rule of its own.
  const { contactName, contactPhone } = order.address;
  // Whether the number may be seen depends on the whole order and not just on the number being
  // there, so ask this helper before showing it anywhere else.
  const showsPhone = orderContactPhoneVisible(order);
  // Any one of the three is enough to keep the card. An order with just a remark, for example,
  // shows the group with that single row.
  if (!showsPhone && !contactName && !order.customerRemark) return null;
  return (
    <CorvaneOrderDetailGroup title="联系人信息">
      {contactName && <CorvaneOrderDetailRow label="联系人" value={contactName} />}
      {showsPhone && <CustomerOrderContactPhoneRow phone={contactPhone} />}
      {order.customerRemark && <CorvaneOrderDetailRow label="订单备注" value={order.customerRemark} />}
    </CorvaneOrderDetailGroup>
  );
}

function CustomerOrderContactPhoneRow({ phone }: { phone: string }) {
  const call = useDialler();
  // Accepts an optional plus and then 7 to 20 digits, ignoring spaces at the ends. "+1234567" can
  // be dialled; "123456" is too short, and "123****4567" fails on its asterisks. A number that
  // fails still appears, but its row has no tap handler, so the dialler is never handed a masked
  // number.
  const canCall = /^\+?[0-9]{7,20}$/.test(phone.trim());
  return (
    <CorvaneOrderDetailRow
      label="联系电话"
      value={phone}
      actionIcon="phone"
      semanticLabel="拨打联系人电话"
      onTap={canCall ? () => void call(phone) : undefined}
    />
  );
}
