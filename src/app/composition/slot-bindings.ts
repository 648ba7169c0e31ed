import { signOutStepsProvider } from '#core/session/sign-out-steps.ts';
import { customerAddressesProvider } from '#features/address/providers.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { type Binding, fill, override } from '#runtime/providers/index.ts';
import { accountScopedProvider } from '#shared/application/feature-slots.ts';
import { forgetKeptImages } from '#shared/ui/images/kept-images.ts';

/** What features put into the slots that they share. */
export const slotBindings: readonly Binding[] = [
  override(accountScopedProvider, [workerProfileProvider, customerAddressesProvider]),
  fill(signOutStepsProvider, { clearAccount: forgetKeptImages }),
];
