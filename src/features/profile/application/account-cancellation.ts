import { StateError } from '#core/errors/state-error.ts';
import { authProvider } from '#features/auth/providers.ts';
import { asyncProvider, type Providers } from '#runtime/providers/index.ts';

/** Whether the account may be closed, and what stands in the way. */
export const accountCancellationEligibilityProvider = asyncProvider(
  'accountCancellationEligibility',
  async (ref) => {
    const auth = ref.notifier(authProvider);
    // The check shows in the sign-in's state, which may not change while a value is made.
    await null;
    const eligibility = await auth.accountCancellationEligibility();
    if (eligibility) return eligibility;
    throw new StateError(auth.takeError()?.message ?? '注销条件检查失败，请重试');
  },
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
