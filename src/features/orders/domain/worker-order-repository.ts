import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { WorkerOrdersApi } from '#api/worker-orders-api.ts';
import { port } from '#runtime/providers/index.ts';

/**
 * A technician's orders, from the offer to the last step. Orders that it returns are the newest copies known;
 * `workerOrderCacheProvider` publishes their changes.
 */
export type WorkerOrderRepository = SignedIn<WorkerOrdersApi> & {
  /** Fetches cached orders again that the server hasn't confirmed for a while. */
  reconcileCache(): Promise<void>;
};

export const workerOrderRepositoryProvider = port<WorkerOrderRepository>('WorkerOrderRepository');
