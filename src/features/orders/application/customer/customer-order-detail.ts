/*
 * Tells the shared order detail controller how to get a customer's order: from which cache, on
 * which live updates, and by a load that brings the after-sales along.
 */
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import { customerOrderCacheProvider } from '../../data/order-cache.ts';
import type { OrderDetailSource, OrderDetailState } from '../order-detail-controller.ts';
import { customerOrderRealtimeProvider } from '../order-realtime-controller.ts';
import { orderWithAfterSales } from './customer-order-after-sales.ts';
import { customerOrderSummaryProvider } from './customer-order-tabs.ts';

export type CustomerOrderDetailState = OrderDetailState<CustomerOrderAfterSaleModel>;

export const customerOrderDetailSource: OrderDetailSource<CustomerOrderAfterSaleModel> = {
  cache: customerOrderCacheProvider,
  realtime: customerOrderRealtimeProvider,
  async load(providers, orderId, event) {
    // News has them counted again by itself.
    if (!event) providers.invalidate(customerOrderSummaryProvider);
    const { order, afterSales, historyError } = await orderWithAfterSales(providers, orderId, event);
    // After a failed history the after-sales are left out rather than given as empty, so the
    // controller keeps those it already shows.
    return historyError === undefined ? { order, afterSales } : { order, error: historyError };
  },
};
