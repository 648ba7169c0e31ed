/*
 * Puts the customer's page for one order together from cards for status, information, contact,
 * after-sales and timeline. `useOrderDetail` takes the order passed in and supplies the detail
 * that feeds them all. Its `reload` serves the pull to refresh, the retry in the error notice and
 * the action bar after a change.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { useNavigator } from '#runtime/navigation/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import styles from '#shared/ui/orders/order-page.module.css';
import { CorvaneRefundDesign } from '#shared/ui/payment/corvane-refund-design.ts';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { customerOrderDetailSource } from '../application/customer-order-detail.ts';
import { customerRemainingRefundAmountCents, orderRefunds } from '../domain/customer-after-sale-policy.ts';
import { openCustomerAfterSaleDetail, openRefundDestination } from '../routes.ts';
import { CustomerAfterSaleHistoryCard } from './customer-after-sale-history-card.tsx';
import { CustomerOrderActions } from './customer-order-actions.tsx';
import { CustomerOrderContactCard } from './customer-order-contact-card.tsx';
import { CustomerOrderInformationCard } from './customer-order-information-card.tsx';
import { CustomerOrderStatusCard } from './customer-order-status-card.tsx';
import { InaccessibleOrderPage } from './inaccessible-order-page.tsx';
import { OrderErrorNotice } from './order-error-notice.tsx';
import { orderFailureText } from './order-failure.ts';
import {
  OrderFulfillmentTimelineCard,
  shouldShowOrderFulfillmentTimeline,
} from './order-fulfillment-timeline-card.tsx';
import { useOrderChat } from './use-order-chat.ts';
import { useOrderDetail } from './use-order-detail.ts';

interface CustomerOrderDetailPageProps {
  order: FulfillmentOrderModel;
}

/** One order of a customer: how it stands, all about it, and what can be done. */
export function CustomerOrderDetailPage({ order: opened }: CustomerOrderDetailPageProps) {
  // The order passed in isn't used again after this; a card that read it would miss what a reload
  // brings.
  const { detail, reload } = useOrderDetail(customerOrderDetailSource, opened);
  const navigator = useNavigator();
  const chat = useOrderChat(detail.order.worker.id);
  // A cancelled order offers no chat: both the action bar and the information card get undefined.
  const openChat = detail.order.status === 'CANCELLED' ? undefined : chat;

  // Has to stay below the hooks, since React needs the same ones to run in the same order on every
  // render. Neither cards nor actions are built for such an order.
  if (detail.inaccessible) return <InaccessibleOrderPage />;
  // An error comes along with the order and doesn't replace it: the notice stands above the cards,
  // which remain readable.
  const { order, afterSales, error } = detail;
  // The first after-sale is handed on as the latest, so `afterSales` must have the newest in
  // front. An order without refunds gets no callback for the refund destination, and one without
  // after-sales gets no history card.
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="订单详情" />}
      backgroundColor={CorvaneRefundDesign.background}
      className={styles.page}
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
            orderRefunds(order).length > 0 ? () => void openRefundDestination(navigator, order) : undefined
          }
        />
        <CustomerOrderInformationCard order={order} onChat={openChat} />
        <CustomerOrderContactCard order={order} />
        {afterSales.length > 0 && (
          <CustomerAfterSaleHistoryCard
            afterSales={afterSales}
            remainingCents={customerRemainingRefundAmountCents(order)}
            onOpen={(id) => void openCustomerAfterSaleDetail(navigator, id)}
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
