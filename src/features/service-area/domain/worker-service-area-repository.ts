import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { WorkerServiceAreaApi } from '#api/worker-service-area-api.ts';
import { port } from '#runtime/providers/index.ts';

/** Where a technician takes orders, and whether they do at the moment. */
export type WorkerServiceAreaRepository = SignedIn<WorkerServiceAreaApi>;

export const workerServiceAreaRepositoryProvider = port<WorkerServiceAreaRepository>(
  'WorkerServiceAreaRepository',
);
