import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { type Binding, fill } from '#runtime/providers/index.ts';
import { forgetKeptImages } from '#shared/ui/images/kept-images.ts';

/** What features put into the slots that they share. */
export const slotBindings: readonly Binding[] = [
  fill(signOutStepsProvider, { clearAccount: forgetKeptImages }),
];
