import { accountDevicesApiProvider, appVersionsApiProvider } from '#api/endpoints.ts';
import type { AppEnvironment } from '#core/config/app-config.ts';
import { readInstalledAppVersion } from '#core/config/installed-app-version.ts';
import { readDeviceHardwareInfo } from '#core/device/device-hardware-info.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { PlatformAppVersionLifecycle } from '#features/app-version/data/platform-app-version-lifecycle.ts';
import { appVersionLifecycleProvider } from '#features/app-version/providers.ts';
import { PlatformAccountDeviceLifecycle } from '#features/devices/data/platform-account-device-lifecycle.ts';
import { accountDeviceLifecycleProvider } from '#features/devices/providers.ts';
import { type Binding, fillWith, overrideWith } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

/** Reports this installation to the backend, and checks its version there. */
export const deviceBindings = (
  { accessTokens, sessions, deviceIds }: Network,
  environment: AppEnvironment,
): readonly Binding[] => [
  overrideWith(
    accountDeviceLifecycleProvider,
    (ref) =>
      new PlatformAccountDeviceLifecycle({
        api: ref.read(accountDevicesApiProvider),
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
  overrideWith(
    appVersionLifecycleProvider,
    (ref) => new PlatformAppVersionLifecycle(ref.read(appVersionsApiProvider)),
  ),
];
