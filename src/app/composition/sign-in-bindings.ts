import { readInstalledAppVersion } from '#core/config/installed-app-version.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { SecureAccountCancellationReceiptStore } from '#core/session/secure-account-cancellation-receipt-store.ts';
import { signOutProvider, signOutStepsProvider } from '#core/session/sign-out.ts';
import { RemoteAuthRepository } from '#features/auth/data/remote-auth-repository.ts';
import { authProvider, authRepositoryProvider } from '#features/auth/providers.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { type Binding, overrideWith } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export function signInBindings({
  authApi,
  accessTokens,
  refreshSession,
  deviceIds,
  sessions,
}: Network): readonly Binding[] {
  return [
    overrideWith(
      authRepositoryProvider,
      (ref) =>
        new RemoteAuthRepository({
          api: authApi,
          accessTokens,
          refreshSession,
          networkRecovery: ref.read(networkRecoveryEventsProvider),
          sessions,
          deviceIds,
          readVersion: readInstalledAppVersion,
          receipts: new SecureAccountCancellationReceiptStore(secureStorage),
          storage: secureStorage,
          signOutSteps: ref.read(signOutStepsProvider),
        }),
    ),
    overrideWith(signOutProvider, (ref) => () => ref.notifier(authProvider).logout()),
  ];
}
