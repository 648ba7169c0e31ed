import { asyncProvider, family } from '#runtime/providers/index.ts';
import { workerProfileRepositoryProvider } from '../domain/worker-profile-repository.ts';

/** The picture of one uploaded document, by its id. Documents are private: they have no address to show them by. */
export const workerCertificationDocumentProvider = family((id: string) =>
  asyncProvider('workerCertificationDocument', (ref) =>
    ref.read(workerProfileRepositoryProvider).downloadCertificationDocument(id),
  ),
);
