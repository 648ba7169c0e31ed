import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import {
  type DeviceLocationService,
  deviceLocationServiceProvider,
} from '#core/location/device-location-service.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import type { Route } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';

interface SettingsQuestion {
  readonly title: string;
  readonly message: string;
  readonly open: (device: DeviceLocationService) => Promise<boolean>;
}

const openAppSettings = (device: DeviceLocationService) => device.openAppSettings();

const missingPermission: SettingsQuestion = {
  title: '需要定位权限',
  message: '请允许澜栖汇使用定位，以更新与客户的距离；开始服务或订单结束后自动停止。',
  open: openAppSettings,
};

/** What only the system's settings can mend. */
const settingsQuestions = lookupTable<SettingsQuestion>({
  LOCATION_SERVICE_DISABLED: {
    title: '请开启定位服务',
    message: '请开启系统定位，用于出发后更新与客户的距离。',
    open: (device) => device.openLocationSettings(),
  },
  LOCATION_PERMISSION_DENIED: missingPermission,
  LOCATION_PERMISSION_DENIED_FOREVER: missingPermission,
  LOCATION_NOTIFICATION_PERMISSION_DENIED: {
    title: '需要通知权限',
    message: '请开启通知权限，以保持后台定位并更新与客户的距离。',
    open: openAppSettings,
  },
});

/**
 * Answers whether the technician can set off. Leads them to the settings where that lets the customer be shown the way, and
 * fails with what else keeps it; also with that, if they have gone on to another page and can't be led.
 */
export async function ensureWorkerDeparturePermission(route: Route, providers: Providers): Promise<boolean> {
  const device = providers.read(deviceLocationServiceProvider);
  // A notification for the other role may have replaced the order's tab before they said yes.
  const wasOpen = route.isOpen();
  let obstacle = await obstacleFor(device);
  const question = obstacle && settingsQuestions[obstacle.code];
  if (question && route.isCurrent()) {
    const { title, message, open } = question;
    const wantsTo = await showCorvaneConfirmDialog(route, '去设置', title, {
      message,
      cancelLabel: '暂不开启',
    });
    if (!wantsTo) return false;
    if (!(await visitSettings(() => open(device)))) {
      throw new DeviceLocationException('SETTINGS_UNVISITED', '无法打开系统设置，请手动开启相关权限后重试');
    }
    obstacle = await obstacleFor(device);
  }
  if (obstacle) throw obstacle;
  // The phone may have asked for a while, and who has left the order since doesn't set off.
  return route.isOpen() === wasOpen;
}

const obstacleFor = (device: DeviceLocationService): Promise<DeviceLocationException | undefined> =>
  device.prepareLiveTracking().then(
    () => undefined,
    (error: unknown) =>
      error instanceof DeviceLocationException
        ? error
        : new DeviceLocationException('PERMISSIONS_UNKNOWN', '权限状态读取失败，请稍后重试', {
            cause: error,
          }),
  );

/** Whether the person went to the settings and came back within five minutes. */
async function visitSettings(open: () => Promise<boolean>): Promise<boolean> {
  const limit = new AbortController();
  const isBack = new Promise<boolean>((resolve) => {
    let hasLeft = false;
    const stopListening = lifecycle.listen((state) => {
      if (state !== 'resumed') hasLeft = true;
      else if (hasLeft) resolve(true);
    });
    const timer = setTimeout(() => resolve(false), 300_000);
    limit.signal.addEventListener('abort', () => {
      stopListening();
      clearTimeout(timer);
    });
  });
  try {
    return (await open().catch(() => false)) && (await isBack);
  } finally {
    limit.abort();
  }
}
