/*
 * Tells the shared order detail how a customer's order is cached, followed and loaded. A load gets
 * the order together with its after-sales, and a failed history still leaves the order to show.
 */
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { OrderDetailSource, OrderDetailState } from '#features/orders/providers.ts';
import {
  customerOrderCacheProvider,
  customerOrderRealtimeProvider,
  customerOrderSummaryProvider,
  orderWithAfterSales,
} from '#features/orders/providers.ts';

export type CustomerOrderDetailState = OrderDetailState<CustomerOrderAfterSaleModel>;

export const customerOrderDetailSource: OrderDetailSource<CustomerOrderAfterSaleModel> = {
  cache: customerOrderCacheProvider,
  realtime: customerOrderRealtimeProvider,
  async load(providers, orderId, event) {
    // News has them counted again by itself.
    if (!event) providers.invalidate(customerOrderSummaryProvider);
    const { order, afterSales, historyError } = await orderWithAfterSales(providers, orderId, event);
    // The error takes the place of the after-sales, so a missing history can't pass for an empty
    // one.
    return historyError === undefined ? { order, afterSales } : { order, error: historyError };
  },
};
