import {
  accountProfileRepositoryProvider,
  workerOnboardingChangesProvider,
  workerProfileRepositoryProvider,
} from '#features/profile/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export const profileBindings = ({ signedIn, conversationEvents }: Network): readonly Binding[] => [
  override(
    accountProfileRepositoryProvider,
    signedIn(async () => (await import('#api/account-profile-api.ts')).AccountProfileApi),
  ),
  override(
    workerProfileRepositoryProvider,
    signedIn(async () => (await import('#api/worker-profile-api.ts')).WorkerProfileApi),
  ),
  override(workerOnboardingChangesProvider, (listener) =>
    conversationEvents.onboardingChanges.listen(listener),
  ),
];
