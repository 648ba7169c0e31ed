import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { OrderServiceIncidentModel } from '#api/order-service-incident-models.ts';
import { customerOrderRepositoryProvider } from '#features/orders/domain/customer-order-repository.ts';
import type { OrderListTab } from '#features/orders/domain/order-list-tab.ts';
import { workerOrderRepositoryProvider } from '#features/orders/domain/worker-order-repository.ts';
import { lazyPage, type Navigator, type OpenPage } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';

const ordersPage = lazyPage(() =>
  import('./presentation/customer/orders-page.tsx').then((m) => m.OrdersPage),
);
const orderDetailPage = lazyPage(() =>
  import('./presentation/customer/customer-order-detail-page.tsx').then((m) => m.CustomerOrderDetailPage),
);
const refundEntryPage = lazyPage(() =>
  import('./presentation/customer/customer-refund-entry-page.tsx').then((m) => m.CustomerRefundEntryPage),
);
const refundDestinationPage = lazyPage(() =>
  import('./presentation/customer/refund-destination-page.tsx').then((m) => m.RefundDestinationPage),
);
const orderReviewPage = lazyPage(() =>
  import('./presentation/customer/customer-order-review-page.tsx').then((m) => m.CustomerOrderReviewPage),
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
  navigator.push(orderDetailPage({ order }), { name: 'customerOrderDetail', subject: order.id });

/** Where a customer asks for money back; returns the id of the after-sale that this made. */
export const openCustomerRefundEntry = (navigator: Navigator, orderId: string) =>
  navigator.push<string>(refundEntryPage({ orderId }), { name: 'customerRefundEntry' });

/** Where the money of an order's refunds went. */
export const openRefundDestination = (navigator: Navigator, order: FulfillmentOrderModel) =>
  navigator.push(refundDestinationPage({ order }), { name: 'refundDestination' });

/** Lets a customer rate a visit, or read what they said. */
export const openCustomerOrderReview = (navigator: Navigator, order: FulfillmentOrderModel) =>
  navigator.push(orderReviewPage({ order }), { name: 'customerOrderReview' });

const workerOrders = lazyPage(() =>
  import('./presentation/worker/worker-orders-page.tsx').then((m) => m.WorkerOrdersPage),
);
const workerOrderDetail = lazyPage(() =>
  import('./presentation/worker/worker-order-detail-page.tsx').then((m) => m.WorkerOrderDetailPage),
);
const arrivalCheckInPage = lazyPage(() =>
  import('./presentation/worker/worker-arrival-check-in-page.tsx').then((m) => m.WorkerArrivalCheckInPage),
);
const startServicePage = lazyPage(() =>
  import('./presentation/worker/worker-start-service-page.tsx').then((m) => m.WorkerStartServicePage),
);
const startExceptionPage = lazyPage(() =>
  import('./presentation/worker/worker-start-service-exception-page.tsx').then(
    (m) => m.WorkerStartServiceExceptionPage,
  ),
);
const serviceDisputePage = lazyPage(() =>
  import('./presentation/worker/worker-service-dispute-page.tsx').then((m) => m.WorkerServiceDisputePage),
);
const customerUnreachablePage = lazyPage(() =>
  import('./presentation/worker/worker-customer-unreachable-page.tsx').then(
    (m) => m.WorkerCustomerUnreachablePage,
  ),
);

/** The technician's tab with the orders. */
export const workerOrdersPage = () => workerOrders({});

/** The same list as a page. */
export const openWorkerOrders = (navigator: Navigator, initialTab?: OrderListTab) =>
  navigator.push(workerOrders({ initialTab }), { name: 'workerOrders' });

/** An order as its technician sees it. `onAccepted` runs once it was accepted there. */
export const openWorkerOrderDetail = (
  navigator: Navigator,
  order: FulfillmentOrderModel,
  onAccepted?: () => void,
) =>
  navigator.push(workerOrderDetail({ order, onAccepted }), { name: 'workerOrderDetail', subject: order.id });

/** Where a technician shows that they stand at the door. */
export const openWorkerArrivalCheckIn = (navigator: Navigator, order: FulfillmentOrderModel) =>
  navigator.push(arrivalCheckInPage({ order }), { name: 'workerArrivalCheckIn' });

/** Where a service begins, or where a technician turns when it can't. */
export const openWorkerStartServicePage = (navigator: Navigator, order: FulfillmentOrderModel) =>
  navigator.push(startServicePage({ order }), { name: 'workerStartService' });

/** The way to begin without the customer's code. `onTaken` runs once the service does. */
export const openWorkerStartException = (
  navigator: Navigator,
  order: FulfillmentOrderModel,
  onTaken: () => void,
) => navigator.push(startExceptionPage({ order, onTaken }), { name: 'workerStartException' });

/** Where a technician breaks a visit off. `onTaken` runs once that is asked for. */
export const openWorkerServiceDispute = (
  navigator: Navigator,
  order: FulfillmentOrderModel,
  onTaken: () => void,
) => navigator.push(serviceDisputePage({ order, onTaken }), { name: 'workerServiceDispute' });

/** What is done about a customer who can't be reached at the door. */
export const openWorkerCustomerUnreachable = (
  navigator: Navigator,
  orderId: string,
  incident: OrderServiceIncidentModel,
) => navigator.push(customerUnreachablePage({ orderId, incident }), { name: 'workerCustomerUnreachable' });

/** Loads an order as somebody in this role sees it, and returns what opens it. */
export async function orderDetailFor(
  providers: Providers,
  mode: AppMode,
  orderId: string,
): Promise<OpenPage> {
  if (mode === 'worker') {
    const order = await providers.read(workerOrderRepositoryProvider).get(orderId);
    return (navigator) => openWorkerOrderDetail(navigator, order);
  }
  const order = await providers.read(customerOrderRepositoryProvider).get(orderId);
  return (navigator) => openCustomerOrderDetail(navigator, order);
}
