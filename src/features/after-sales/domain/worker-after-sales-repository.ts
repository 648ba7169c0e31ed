import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { WorkerAfterSalesApi } from '#api/worker-after-sales-api.ts';
import { port } from '#runtime/providers/index.ts';

/** What customers and the platform want to settle about a technician's orders. */
export type WorkerAfterSalesRepository = SignedIn<WorkerAfterSalesApi>;

export const workerAfterSalesRepositoryProvider = port<WorkerAfterSalesRepository>(
  'WorkerAfterSalesRepository',
);
