import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { WorkerProfileApi } from '#api/worker-profile-api.ts';
import { port } from '#runtime/providers/index.ts';

/** How the technician's own side reaches the backend. */
export type WorkerProfileRepository = SignedIn<WorkerProfileApi>;

export const workerProfileRepositoryProvider = port<WorkerProfileRepository>('WorkerProfileRepository');
