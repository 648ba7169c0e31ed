import { refine, type SignedIn } from '#api/deferred-endpoint.ts';
import type { WorkerOrdersApi } from '#api/worker-orders-api.ts';
import type { OrderCache } from './order-cache.ts';

/** The technician's order endpoint, whose orders go through the cache. */
export function cachedWorkerOrders(api: SignedIn<WorkerOrdersApi>, cache: OrderCache) {
  const get = (orderId: string) => cache.get(orderId, () => api.get(orderId));
  return refine(api, {
    get,
    // Only whole lists are kept; those of one status merely serve to count it.
    list: (query) => (query.status ? api.list(query) : cache.list(query, () => api.list(query))),
    reject: (orderId, reason) => cache.change(orderId, () => api.reject(orderId, reason)),
    transition: (orderId, ...step) => cache.change(orderId, () => api.transition(orderId, ...step)),
    confirmArrival: (orderId, ...proof) => cache.change(orderId, () => api.confirmArrival(orderId, ...proof)),
    startService: (orderId, start) => cache.change(orderId, () => api.startService(orderId, start)),
    completeService: (orderId) => cache.change(orderId, () => api.completeService(orderId)),
    /** Fetches cached orders again that the server hasn't confirmed for a while. */
    reconcileCache: () => cache.reconcile(get),
  } satisfies Partial<typeof api> & Record<'reconcileCache', unknown>);
}
