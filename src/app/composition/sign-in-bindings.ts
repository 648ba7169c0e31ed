import { readInstalledAppVersion } from '#core/config/installed-app-version.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { SecureAccountCancellationReceiptStore } from '#core/session/secure-account-cancellation-receipt-store.ts';
import { signInAgainProvider, signOutStepsProvider } from '#core/session/sign-out.ts';
import { openForAccountsProvider, signInProvider } from '#core/session/while-signed-in.ts';
import { RemoteAuthRepository } from '#features/auth/data/remote-auth-repository.ts';
import { authProvider, authRepositoryProvider } from '#features/auth/providers.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { type Binding, fillWith, overrideWith } from '#runtime/providers/index.ts';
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
    overrideWith(signInProvider, (ref) => ref.watch(authProvider, ({ session }) => session)),
    // The first of all steps: nothing may write to what the others remove. Whoever only has to sign in again still sees
    // their chats, and what they write there is stored.
    fillWith(signOutStepsProvider, (ref) => ({
      clearAccount: (accountId) => ref.read(openForAccountsProvider).close(accountId),
    })),
    overrideWith(signInAgainProvider, (ref) => () => ref.notifier(authProvider).logout('toSignInAgain')),
  ];
}
