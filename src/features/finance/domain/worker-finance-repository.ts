import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { WorkerFinanceApi } from '#api/worker-finance-api.ts';
import { port } from '#runtime/providers/index.ts';

/** What the signed-in technician earns, and how it reaches them. */
export type WorkerFinanceRepository = SignedIn<WorkerFinanceApi>;

export const workerFinanceRepositoryProvider = port<WorkerFinanceRepository>('WorkerFinanceRepository');
