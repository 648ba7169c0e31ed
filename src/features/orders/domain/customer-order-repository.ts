import { port } from '#runtime/providers/index.ts';
import type { cachedCustomerOrders } from '../data/cached-customer-orders.ts';

/**
 * A customer's orders: placing, paying and following them, and getting money back. Orders that it returns are the
 * newest copies known; `customerOrderCacheProvider` publishes their changes.
 */
export type CustomerOrderRepository = ReturnType<typeof cachedCustomerOrders>;

export const customerOrderRepositoryProvider = port<CustomerOrderRepository>('CustomerOrderRepository');
