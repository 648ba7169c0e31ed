import { WorkerProfileApi } from '#api/worker-profile-api.ts';
import { RemoteWorkerProfileRepository } from '#features/profile/data/remote-worker-profile-repository.ts';
import {
  workerOnboardingChangesProvider,
  workerProfileRepositoryProvider,
} from '#features/profile/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export const profileBindings = ({
  endpoint,
  accessTokens,
  conversationEvents,
}: Network): readonly Binding[] => [
  override(
    workerProfileRepositoryProvider,
    new RemoteWorkerProfileRepository(endpoint(WorkerProfileApi), accessTokens.authorized),
  ),
  override(workerOnboardingChangesProvider, (listener) =>
    conversationEvents.onboardingChanges.listen(listener),
  ),
];
