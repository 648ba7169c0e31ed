import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel, FulfillmentOrderRefundModel } from '#api/fulfillment-order-models.ts';
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

const ordersPage = lazyPage(() => import('./presentation/orders-page.tsx').then((m) => m.OrdersPage));
const orderDetailPage = lazyPage(() =>
  import('./presentation/customer-order-detail-page.tsx').then((m) => m.CustomerOrderDetailPage),
);
const refundEntryPage = lazyPage(() =>
  import('./presentation/customer-refund-entry-page.tsx').then((m) => m.CustomerRefundEntryPage),
);
const refundDestinationPage = lazyPage(() =>
  import('./presentation/refund-destination-page.tsx').then((m) => m.RefundDestinationPage),
);
const afterSaleApplyPage = lazyPage(() =>
  import('./presentation/customer-after-sale-apply-page.tsx').then((m) => m.CustomerAfterSaleApplyPage),
);
const afterSaleDetailPage = lazyPage(() =>
  import('./presentation/customer-after-sale-detail-page.tsx').then((m) => m.CustomerAfterSaleDetailPage),
);
const orderReviewPage = lazyPage(() =>
  import('./presentation/customer-order-review-page.tsx').then((m) => m.CustomerOrderReviewPage),
);

/** Which tab a customer's orders open with. */
export type CustomerOrdersInitialFilter =
  'all' | 'pendingPayment' | 'pendingAcceptance' | 'active' | 'completed' | 'afterSales';

/** A customer's orders. */
export const openOrders = (navigator: Navigator, initialFilter: CustomerOrdersInitialFilter = 'all') =>
  navigator.push(ordersPage({ initialTab: initialFilter === 'afterSales' ? 'afterSale' : initialFilter }), {
    name: 'orders',
  });

/** A customer's order. */
export const openCustomerOrderDetail = (navigator: Navigator, order: FulfillmentOrderModel) =>
  navigator.push(orderDetailPage({ order }), { name: 'customerOrderDetail' });

/** Where a customer asks for money back; returns the id of the after-sale that this made. */
export const openCustomerRefundEntry = (navigator: Navigator, orderId: string) =>
  navigator.push<string>(refundEntryPage({ orderId }), { name: 'customerRefundEntry' });

/** The form for an after-sale, or for the next round of `revised`; returns the id of the after-sale. */
export const openCustomerAfterSaleApply = (
  navigator: Navigator,
  order: FulfillmentOrderModel,
  revised?: CustomerOrderAfterSaleModel,
) => navigator.push<string>(afterSaleApplyPage({ order, revised }), { name: 'customerAfterSaleApply' });

export const openCustomerAfterSaleDetail = (
  navigator: Navigator,
  afterSaleId: string,
  initial?: CustomerOrderAfterSaleModel,
) => navigator.push(afterSaleDetailPage({ afterSaleId, initial }), { name: 'customerAfterSaleDetail' });

/** Where the money of an order's refunds went. */
export const openRefundDestination = (
  navigator: Navigator,
  orderTotalCents: number,
  refunds: readonly FulfillmentOrderRefundModel[],
) => navigator.push(refundDestinationPage({ orderTotalCents, refunds }), { name: 'refundDestination' });

/** Lets a customer rate a visit, or read what they said; returns true once a review is out. */
export const openCustomerOrderReview = (navigator: Navigator, order: FulfillmentOrderModel) =>
  navigator.push<boolean>(orderReviewPage({ order }), { name: 'customerOrderReview' });

/** The technician's tab with the orders. */
export const workerOrdersPage = () => comingPage('订单');

/** The same list as a page. */
export const openWorkerOrders = (navigator: Navigator) => navigator.push(comingPage('订单'));

/** An order as its technician sees it. */
export const openWorkerOrderDetail = (navigator: Navigator, _order: FulfillmentOrderModel) =>
  navigator.push(comingPage('订单详情'));
