import type { CustomerOrdersApi } from '#api/customer-orders-api.ts';
import { refine, type SignedIn } from '#api/deferred-endpoint.ts';
import type { OrderCache } from './order-cache.ts';
import { OrderCalls } from './order-calls.ts';

/** The customer's order endpoint, whose orders go through the cache. */
export function cachedCustomerOrders(api: SignedIn<CustomerOrdersApi>, cache: OrderCache | undefined) {
  const orders = new OrderCalls(cache);
  const get = (orderId: string) => orders.get(orderId, () => api.get(orderId));
  return refine(api, {
    get,
    list: (query) => orders.list(query, () => api.list(query)),
    cancelUnpaid: (orderId) => orders.change(orderId, () => api.cancelUnpaid(orderId)),
    requestRefund: (orderId) =>
      orders.inTurn(orderId, async () => {
        const { order, refund } = await api.requestRefund(orderId);
        return { order: await orders.keep(order), refund };
      }),
    /** Fetches cached orders again that the server hasn't confirmed for a while. */
    reconcileCache: () => orders.reconcile(get),
  } satisfies Partial<typeof api> & Record<'reconcileCache', unknown>);
}
