import { pushDevicesApiProvider } from '#api/endpoints.ts';
import type { AppEnvironment } from '#core/config/app-config.ts';
import { readDeviceHardwareInfo } from '#core/device/device-hardware-info.ts';
import { appPermissionsProvider, permissionDialogsProvider } from '#core/permissions/app-permissions.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { PlatformPushRegistrationLifecycle } from '#features/push/data/platform-push-registration-lifecycle.ts';
import { notificationTargetsProvider } from '#features/push/domain/notification-target.ts';
import {
  type PushNotificationOpen,
  pushNotificationEventsProvider,
  pushRegistrationLifecycleProvider,
} from '#features/push/providers.ts';
import { host } from '#platform/host/index.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { type Binding, fillWith, override, overrideWith } from '#runtime/providers/index.ts';
import { showPermissionExplanation } from '#shared/ui/permissions/show-permission-explanation.tsx';
import { withPermissionPurposeNotice } from '#shared/ui/permissions/with-permission-purpose-notice.tsx';
import type { Network } from './network-bindings.ts';
import { notificationTargets } from './notification-targets.ts';

/** Pushes, and the permissions that they and others ask for. */
export function pushBindings(
  { accessTokens, deviceIds }: Network,
  environment: AppEnvironment,
): readonly Binding[] {
  const received = new Broadcast<PushNotificationOpen>();
  return [
    overrideWith(
      pushRegistrationLifecycleProvider,
      (ref) =>
        new PlatformPushRegistrationLifecycle({
          api: ref.read(pushDevicesApiProvider),
          accessTokens,
          deviceIds,
          environment,
          readHardware: readDeviceHardwareInfo,
          host,
          askForNotifications: () => ref.read(appPermissionsProvider).notifications(),
          onReceived: (notification) => received.emit(notification),
        }),
    ),
    fillWith(signOutStepsProvider, (ref) => {
      const push = ref.read(pushRegistrationLifecycleProvider);
      return {
        suspend: () => push.suspend(),
        beforeLogout: (accessToken) => push.deactivateBeforeLogout(accessToken),
        // Nobody waits for the phone to sign out.
        closeAccount: () => void push.resetBadge(),
      };
    }),
    override(notificationTargetsProvider, notificationTargets),
    override(pushNotificationEventsProvider, (listener) => received.listen(listener)),
    overrideWith(permissionDialogsProvider, (ref) => {
      const navigator = ref.notifier(routeStackProvider).byItself;
      return {
        explain: ({ displayName, purpose }) => showPermissionExplanation(navigator, displayName, purpose),
        showPurposeDuring: ({ displayName, purpose }, request) =>
          withPermissionPurposeNotice(navigator, displayName, purpose, request),
      };
    }),
  ];
}
