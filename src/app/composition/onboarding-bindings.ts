import { apiBaseUrlProvider } from '#core/config/app-config.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { commitmentDraftsFolder } from '#features/onboarding/data/commitment-video-draft-store.ts';
import { files } from '#platform/files/index.ts';
import { type Binding, fillWith } from '#runtime/providers/index.ts';

/** The video with which somebody becomes a technician is kept on the device until it has arrived. */
export const onboardingBindings: readonly Binding[] = [
  fillWith(signOutStepsProvider, (ref) => ({
    clearAccount: async (accountId) =>
      files.remove(await commitmentDraftsFolder(ref.read(apiBaseUrlProvider), accountId)),
  })),
];
