import { StateError } from '#core/errors/state-error.ts';
import { authProvider, authRepositoryProvider } from '#features/auth/providers.ts';
import { asyncProvider, type Providers } from '#runtime/providers/index.ts';

/** Whether the account may be closed, and what prevents it. */
export const accountCancellationEligibilityProvider = asyncProvider(
  'accountCancellationEligibility',
  (ref) => ref.watch(authRepositoryProvider).accountCancellationEligibility(),
  { retry: false },
);

/** The account may not be closed any more: something came in between. */
export class CancellationEligibilityChanged extends Error {
  override readonly name = 'CancellationEligibilityChanged';
}

/**
 * Asks for the end of the account. From then on the session is gone; the person is still shown as signed in, to read
 * the result, until `completeAccountCancellationLogout`.
 */
export async function requestAccountCancellation(providers: Providers) {
  const auth = providers.notifier(authProvider);
  const result = await auth.requestAccountCancellation();
  if (result) return result;
  const error = auth.takeError();
  if (error?.code === 'ACCOUNT_CANCELLATION_BLOCKED') {
    providers.invalidate(accountCancellationEligibilityProvider);
    throw new CancellationEligibilityChanged();
  }
  throw new StateError(error?.message ?? '操作失败，请稍后重试');
}
