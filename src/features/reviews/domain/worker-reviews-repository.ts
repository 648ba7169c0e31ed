/*
 * Types the worker reviews API as SignedIn and declares a port, so other code asks a container for
 * it.
 */
import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { WorkerReviewsApi } from '#api/worker-reviews-api.ts';
import { port } from '#runtime/providers/index.ts';

/** What customers write about technicians. */
export type WorkerReviewsRepository = SignedIn<WorkerReviewsApi>;

export const workerReviewsRepositoryProvider = port<WorkerReviewsRepository>('WorkerReviewsRepository');
