import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { WorkerProfileApi } from '#api/worker-profile-api.ts';
import { asyncProvider, family, port, provider } from '#runtime/providers/index.ts';

/** The technician's profile and application at the backend. */
export type WorkerProfileRepository = SignedIn<WorkerProfileApi>;

export const workerProfileRepositoryProvider = port<WorkerProfileRepository>('WorkerProfileRepository');

/** The picture of one uploaded document, by its id. Documents are private: they have no address to show them by. */
export const workerCertificationDocumentProvider = family((id: string) =>
  asyncProvider('workerCertificationDocument', (ref) =>
    ref.read(workerProfileRepositoryProvider).downloadCertificationDocument(id),
  ),
);

/** Calls the listener whenever the technician's application may have changed, until the returned function is called. */
type WorkerOnboardingChanges = (listener: () => void) => () => void;

export const workerOnboardingChangesProvider = provider<WorkerOnboardingChanges>(
  'workerOnboardingChanges',
  () => () => () => {},
  { keep: true },
);
