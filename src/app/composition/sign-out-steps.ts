import type { SignOutSteps } from '#core/session/sign-out-steps.ts';
import { accountDeviceLifecycleProvider } from '#features/devices/providers.ts';
import { pushRegistrationLifecycleProvider } from '#features/push/providers.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { forgetKeptImages } from '#shared/ui/images/kept-images.ts';

/** Whatever keeps something for an account has its line here. */
export function signOutSteps(providers: Providers): SignOutSteps {
  return {
    beforeLogout: [
      () => providers.read(accountDeviceLifecycleProvider).suspend(),
      (accessToken) => providers.read(pushRegistrationLifecycleProvider).deactivateBeforeLogout(accessToken),
    ],
    clearAccount: [forgetKeptImages],
  };
}
