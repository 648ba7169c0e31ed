import { apiBaseUrlProvider } from '#core/config/app-config.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import {
  commitmentDraftsFolder,
  commitmentVideoDraftStoreProvider,
} from '#features/onboarding/data/commitment-video-draft-store.ts';
import { paperStoreProvider, papersFolder } from '#features/onboarding/data/paper-store.ts';
import { files } from '#platform/files/index.ts';
import { type Binding, fillWith } from '#runtime/providers/index.ts';
import { unsentProvider } from '#shared/application/feature-slots.ts';

/** What somebody photographs and records to become a technician is kept on the device until it has arrived. */
export const onboardingBindings: readonly Binding[] = [
  fillWith(unsentProvider, (ref) => ({
    name: '没上传的证件照片',
    isThere: async () => ((await ref.read(paperStoreProvider)?.readAll())?.size ?? 0) > 0,
  })),
  fillWith(unsentProvider, (ref) => ({
    name: '没提交的视频',
    isThere: async () => (await ref.read(commitmentVideoDraftStoreProvider)?.hasAny()) ?? false,
  })),
  fillWith(signOutStepsProvider, (ref) => ({
    clearAccount: async (accountId) => {
      await files.remove(await papersFolder(ref.read(apiBaseUrlProvider), accountId));
      await files.remove(await commitmentDraftsFolder(ref.read(apiBaseUrlProvider), accountId));
    },
  })),
];
