import type { AppConfig } from '#core/config/app-config.ts';
import { workerReviewsRepositoryProvider } from '#features/reviews/providers.ts';
import { customerWorkerRepositoryProvider, workerShareOriginProvider } from '#features/workers/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

/** Technicians as customers find them, and what is written about them. */
export const workerBindings = ({ signedIn }: Network, { apiBaseUrl }: AppConfig): readonly Binding[] => [
  override(workerShareOriginProvider, apiBaseUrl),
  override(
    customerWorkerRepositoryProvider,
    signedIn(async () => (await import('#api/customer-workers-api.ts')).CustomerWorkersApi),
  ),
  override(
    workerReviewsRepositoryProvider,
    signedIn(async () => (await import('#api/worker-reviews-api.ts')).WorkerReviewsApi),
  ),
];
