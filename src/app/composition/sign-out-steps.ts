import type { SignOutSteps } from '#core/session/sign-out-steps.ts';
import type { Providers } from '#runtime/providers/index.ts';

/** Whatever keeps something for an account has its line here. */
export function signOutSteps(_providers: Providers): SignOutSteps {
  return {
    beforeLogout: [],
    clearAccount: [],
  };
}
