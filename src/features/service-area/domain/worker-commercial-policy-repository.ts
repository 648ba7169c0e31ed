/*
 * Narrows the commercial policy API to its signed-in form and declares a port for it, so callers
 * can depend on the type alone.
 */
import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { WorkerCommercialPolicyApi } from '#api/worker-commercial-policy-api.ts';
import { port } from '#runtime/providers/index.ts';

/** On which terms the signed-in technician travels. */
export type WorkerCommercialPolicyRepository = SignedIn<WorkerCommercialPolicyApi>;

export const workerCommercialPolicyRepositoryProvider = port<WorkerCommercialPolicyRepository>(
  'WorkerCommercialPolicyRepository',
);
