import { port } from '#runtime/providers/index.ts';
import type { cachedWorkerOrders } from '../data/cached-worker-orders.ts';

/**
 * A technician's orders, from the offer to the last step. Orders that it returns are the newest copies known;
 * `workerOrderCacheProvider` publishes their changes.
 */
export type WorkerOrderRepository = ReturnType<typeof cachedWorkerOrders>;

export const workerOrderRepositoryProvider = port<WorkerOrderRepository>('WorkerOrderRepository');
