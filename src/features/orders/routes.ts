import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

/** Which tab a customer's orders open with. */
export type CustomerOrdersInitialFilter =
  'all' | 'pendingPayment' | 'pendingAcceptance' | 'active' | 'completed' | 'afterSales';

/** A customer's orders. */
export const openOrders = (navigator: Navigator, _initialFilter: CustomerOrdersInitialFilter = 'all') =>
  navigator.push(comingPage('我的订单'));

/** A customer's order. */
export const openCustomerOrderDetail = (navigator: Navigator, _order: FulfillmentOrderModel) =>
  navigator.push(comingPage('订单详情'));

/** Where a customer asks for money back; returns the id of the after-sale that this made. */
export const openCustomerRefundEntry = (navigator: Navigator, _orderId: string) =>
  navigator.push<string>(comingPage('申请退款'));

export const openCustomerAfterSaleDetail = (
  navigator: Navigator,
  _afterSaleId: string,
  _initial?: CustomerOrderAfterSaleModel,
) => navigator.push(comingPage('售后详情'));

/** The technician's tab with the orders. */
export const workerOrdersPage = () => comingPage('订单');

/** The same list as a page. */
export const openWorkerOrders = (navigator: Navigator) => navigator.push(comingPage('订单'));

/** An order as its technician sees it. */
export const openWorkerOrderDetail = (navigator: Navigator, _order: FulfillmentOrderModel) =>
  navigator.push(comingPage('订单详情'));
