import type { CustomerOrdersApi } from '#api/customer-orders-api.ts';
import { refine, type SignedIn } from '#api/deferred-endpoint.ts';
import type { OrderCache } from './order-cache.ts';

/** The customer's order endpoint, whose orders go through the cache. */
export function cachedCustomerOrders(api: SignedIn<CustomerOrdersApi>, cache: OrderCache) {
  const get = (orderId: string) => cache.get(orderId, () => api.get(orderId));
  return refine(api, {
    get,
    list: (query) => cache.list(query, () => api.list(query)),
    cancelUnpaid: (orderId) => cache.change(orderId, () => api.cancelUnpaid(orderId)),
    requestRefund: (orderId) =>
      cache.inTurn(orderId, async () => {
        const { order, refund } = await api.requestRefund(orderId);
        return { order: await cache.keep(order), refund };
      }),
    /** Fetches cached orders again that the server hasn't confirmed for a while. */
    reconcileCache: () => cache.reconcile(get),
  } satisfies Partial<typeof api> & Record<'reconcileCache', unknown>);
}
