/*
 * Lists a customer's orders page by page and leads from a chosen one into its refund.
 * `refundOrdersProvider` loads the pages, `LoadedList` shows them, and each row is a
 * `RefundOrderCard` whose press runs `refund`. That opens the refund entry first and, if it yields
 * an after-sale id, the detail of that after-sale next.
 */
import { useState } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import refundPicture from '#assets/images/order-status-after-sales.svg';
import { openCustomerAfterSaleDetail } from '#features/after-sales/routes.ts';
import { openCustomerRefundEntry } from '#features/order-pages/routes.ts';
import { customerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { paginatedList } from '#shared/application/paginated-list-notifier.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneFeedbackStyle } from './corvane-feedback-style.ts';
import { RefundOrderCard } from './refund-order-card.tsx';
import styles from './refund-orders-page.module.css';

/**
 * Cancelled orders are left out by the request, 20 orders to a page. The card still tests for
 * 'CANCELLED', because it draws the order from another provider, where the status may differ from
 * the listed one.
 */
const refundOrdersProvider = paginatedList('refundOrders', (ref, page) =>
  ref.read(customerOrderRepositoryProvider).list({ page, pageSize: 20, excludeCancelled: true }),
);

/** The orders of a customer, to ask for the money of one back or to see how that goes. */
export function RefundOrdersPage() {
  const route = useRoute();
  // `orderRow` keeps the `refund` of the first render, so whatever this reads from the component
  // stays at its first value. State added here later would be seen stale.
  const refund = async ({ id }: FulfillmentOrderModel) => {
    // Without an id there is no after-sale to show, and the customer stays where the entry left
    // them.
    const afterSaleId = await openCustomerRefundEntry(route, id);
    if (afterSaleId) await openCustomerAfterSaleDetail(route, afterSaleId);
  };
  // The same function on every render keeps rows as they are.
  const [orderRow] = useState(() => (order: FulfillmentOrderModel) => (
    <RefundOrderCard listed={order} onRefund={() => void refund(order)} />
  ));
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="选择退款订单" />}
      backgroundColor={CorvaneFeedbackStyle.background}
      scrollsInside
    >
      <LoadedList
        from={refundOrdersProvider}
        failure="订单加载失败"
        header={
          <div className={styles.header}>
            <img src={refundPicture} width={36} height={36} alt="" />
            <div>
              <CorvaneText as="h2" variant="itemTitle" className={styles.title}>
                选择需要退款的订单
              </CorvaneText>
              <CorvaneText as="p" variant="secondary">
                选择订单后申请退款，已有申请可查看处理进度
              </CorvaneText>
            </div>
          </div>
        }
        itemBuilder={orderRow}
        gap={12}
        padding="0 max(16px, 50% - 320px) calc(24px + var(--safe-bottom))"
        empty={<CorvaneEmpty fullPage type="orders" title="暂无可选订单" />}
      />
    </CorvanePage>
  );
}
