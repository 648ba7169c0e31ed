import { refine, type SignedIn } from '#api/deferred-endpoint.ts';
import type { WorkerOrdersApi } from '#api/worker-orders-api.ts';
import type { OrderCache } from './order-cache.ts';
import { OrderCalls } from './order-calls.ts';

/** The technician's order endpoint, whose orders go through the cache. */
export function cachedWorkerOrders(api: SignedIn<WorkerOrdersApi>, cache: OrderCache | undefined) {
  const orders = new OrderCalls(cache);
  const get = (orderId: string) => orders.get(orderId, () => api.get(orderId));
  return refine(api, {
    get,
    // Only whole lists are kept; those of one status merely serve to count it.
    list: (query) => (query.status ? api.list(query) : orders.list(query, () => api.list(query))),
    reject: (orderId, reason) => orders.change(orderId, () => api.reject(orderId, reason)),
    transition: (orderId, ...step) => orders.change(orderId, () => api.transition(orderId, ...step)),
    confirmArrival: (orderId, ...proof) =>
      orders.change(orderId, () => api.confirmArrival(orderId, ...proof)),
    startService: (orderId, start) => orders.change(orderId, () => api.startService(orderId, start)),
    completeService: (orderId) => orders.change(orderId, () => api.completeService(orderId)),
    /** Fetches cached orders again that the server hasn't confirmed for a while. */
    reconcileCache: () => orders.reconcile(get),
  } satisfies Partial<typeof api> & Record<'reconcileCache', unknown>);
}
