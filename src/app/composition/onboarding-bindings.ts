import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import type { AppConfig } from '#core/config/app-config.ts';
import { readInstalledAppVersion } from '#core/config/installed-app-version.ts';
import { readDeviceHardwareInfo } from '#core/device/device-hardware-info.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { openedWhileSignedIn } from '#core/session/while-signed-in.ts';
import {
  CommitmentVideoDraftStore,
  commitmentDraftsFolder,
} from '#features/onboarding/data/commitment-video-draft-store.ts';
import { FilePaperStore, papersFolder } from '#features/onboarding/data/file-paper-store.ts';
import { StoredCommitmentVideoDiagnostics } from '#features/onboarding/data/stored-commitment-video-diagnostics.ts';
import {
  commitmentVideoDiagnosticsProvider,
  commitmentVideoDraftStoreProvider,
  paperStoreProvider,
} from '#features/onboarding/providers.ts';
import { files } from '#platform/files/index.ts';
import { type Binding, fill, fillWith, overrideWith } from '#runtime/providers/index.ts';
import { unsentProvider } from '#shared/application/feature-slots.ts';

/** What somebody photographs and records to become a technician is kept on the device until it has arrived. */
export const onboardingBindings = ({ apiBaseUrl }: AppConfig): readonly Binding[] => [
  overrideWith(
    paperStoreProvider,
    openedWhileSignedIn((accountId) => new FilePaperStore(files, apiBaseUrl, accountId)),
  ),
  overrideWith(
    commitmentVideoDraftStoreProvider,
    openedWhileSignedIn((accountId) => new CommitmentVideoDraftStore(files, apiBaseUrl, accountId)),
  ),
  overrideWith(
    commitmentVideoDiagnosticsProvider,
    openedWhileSignedIn((accountId, ref) => {
      const diagnostics = new StoredCommitmentVideoDiagnostics({
        files,
        apiBaseUrl,
        accountId,
        send: (event) => ref.read(workerProfileRepositoryProvider).reportCommitmentVideoDiagnostic(event),
        readHardware: readDeviceHardwareInfo,
        readVersion: readInstalledAppVersion,
      });
      ref.onDispose(ref.read(networkRecoveryEventsProvider)(() => void diagnostics.flush()));
      return diagnostics;
    }),
  ),
  fillWith(unsentProvider, (ref) => ({
    name: '没上传的证件照片',
    isThere: async () => ((await ref.read(paperStoreProvider)?.readAll())?.size ?? 0) > 0,
  })),
  fillWith(unsentProvider, (ref) => ({
    name: '没提交的视频',
    isThere: async () => (await ref.read(commitmentVideoDraftStoreProvider)?.hasAny()) ?? false,
  })),
  fill(signOutStepsProvider, {
    clearAccount: async (accountId) => {
      await files.remove(await papersFolder(apiBaseUrl, accountId));
      await files.remove(await commitmentDraftsFolder(apiBaseUrl, accountId));
    },
  }),
];
