import type { AppEnvironment } from '#core/config/app-config.ts';
import { readInstalledAppVersion } from '#core/config/installed-app-version.ts';
import { readDeviceHardwareInfo } from '#core/device/device-hardware-info.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { PlatformAppVersionLifecycle } from '#features/app-version/data/platform-app-version-lifecycle.ts';
import { appVersionLifecycleProvider } from '#features/app-version/providers.ts';
import { PlatformAccountDeviceLifecycle } from '#features/devices/data/platform-account-device-lifecycle.ts';
import { accountDeviceLifecycleProvider } from '#features/devices/providers.ts';
import { type Binding, fillWith, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

/** Reports this installation to the backend, and checks its version there. */
export const deviceBindings = (
  { deferred, accessTokens, sessions, deviceIds }: Network,
  environment: AppEnvironment,
): readonly Binding[] => [
  override(
    accountDeviceLifecycleProvider,
    new PlatformAccountDeviceLifecycle({
      api: deferred(async () => (await import('#api/account-devices-api.ts')).AccountDevicesApi),
      accessTokens,
      sessions,
      deviceIds,
      environment,
      readHardware: readDeviceHardwareInfo,
      readVersion: readInstalledAppVersion,
    }),
  ),
  fillWith(signOutStepsProvider, (ref) => ({
    suspend: () => ref.read(accountDeviceLifecycleProvider).suspend(),
  })),
  override(
    appVersionLifecycleProvider,
    new PlatformAppVersionLifecycle(
      deferred(async () => (await import('#api/app-versions-api.ts')).AppVersionsApi),
    ),
  ),
];
