import type { CustomerOrdersApi } from '#api/customer-orders-api.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { port } from '#runtime/providers/index.ts';

/**
 * A customer's orders: placing, paying and following them, and getting money back. Orders that it returns are the
 * newest copies known; `customerOrderCacheProvider` publishes their changes.
 */
export type CustomerOrderRepository = SignedIn<CustomerOrdersApi> & {
  /** Fetches cached orders again that the server hasn't confirmed for a while. */
  reconcileCache(): Promise<void>;
};

export const customerOrderRepositoryProvider = port<CustomerOrderRepository>('CustomerOrderRepository');
