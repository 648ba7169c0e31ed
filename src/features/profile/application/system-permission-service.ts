import { StateError } from '#core/errors/state-error.ts';
import {
  type DeviceLocationService,
  deviceLocationServiceProvider,
} from '#core/location/device-location-service.ts';
import {
  type AppPermissions,
  appPermissionsProvider,
  type PermissionStatus,
} from '#core/permissions/app-permissions.ts';
import { type Host, host } from '#platform/host/index.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { asyncProvider, provider } from '#runtime/providers/index.ts';

/** What the system may be asked for, in the order in which it is shown. */
export type SystemPermission = 'location' | 'notifications' | 'camera' | 'photos';

/** `serviceDisabled`: the phone finds its place for no app at all. */
export type SystemPermissionStatus = PermissionStatus | 'serviceDisabled';

/** What the system lets the app do, and the way to change that. */
export class SystemPermissionService {
  readonly #host: Host;
  readonly #permissions: AppPermissions;
  readonly #location: DeviceLocationService;

  constructor(host: Host, permissions: AppPermissions, location: DeviceLocationService) {
    this.#host = host;
    this.#permissions = permissions;
    this.#location = location;
  }

  async getStatuses(): Promise<Readonly<Record<SystemPermission, SystemPermissionStatus>>> {
    const platform = 'cn.kestrafe.customer/platform';
    const [camera, notifications, location, findsItsPlace] = await Promise.all([
      this.#permissions.status('camera'),
      this.#permissions.status('notifications'),
      this.#permissions.status('location'),
      this.#host.invoke(platform, 'isLocationServiceEnabled'),
    ]);
    return {
      location: findsItsPlace ? location : 'serviceDisabled',
      notifications,
      camera,
      // Picking from the album needs none.
      photos: 'granted',
    };
  }

  /** Asks the person, or takes them to where the system lets them decide. */
  async change(permission: SystemPermission, status: SystemPermissionStatus): Promise<void> {
    if (status === 'serviceDisabled') {
      await expectOpened(this.#location.openLocationSettings(), '无法打开定位设置');
    } else if (status === 'askable') {
      await this.#request(permission);
    } else {
      await expectOpened(this.#location.openAppSettings(), '无法打开系统设置');
    }
  }

  async #request(permission: SystemPermission) {
    switch (permission) {
      case 'location':
        return this.#permissions.request(
          'location',
          '位置',
          '用于定位当前服务地址、查找附近技师和计算服务距离。也可手动选择服务地址。',
        );
      case 'camera':
        return this.#permissions.camera(
          '用于拍摄头像、照片、视频、认证材料及服务凭证。仅在你主动拍摄时采集，确认后上传。拒绝后无法拍摄。',
        );
      case 'notifications':
        return this.#permissions.notifications();
      case 'photos':
        return undefined;
    }
  }
}

async function expectOpened(opening: Promise<boolean>, failureText: string) {
  if (!(await opening)) throw new StateError(failureText);
}

export const systemPermissionServiceProvider = provider(
  'systemPermissionService',
  (ref) =>
    new SystemPermissionService(
      host,
      ref.read(appPermissionsProvider),
      ref.read(deviceLocationServiceProvider),
    ),
  { keep: true },
);

/** Read again whenever the person comes back to the app: they may have been to the system's settings. */
export const systemPermissionStatusesProvider = asyncProvider(
  'systemPermissionStatuses',
  (ref) => {
    ref.onDispose(lifecycle.listen((state) => state === 'resumed' && ref.invalidateSelf()));
    return ref.read(systemPermissionServiceProvider).getStatuses();
  },
  { retry: false },
);
