import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import {
  type DeviceLocationService,
  deviceLocationServiceProvider,
} from '#core/location/device-location-service.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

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

/** Whether the customer can be shown the way. Leads the technician to the settings where that takes them. */
export async function ensureWorkerDeparturePermission(
  navigator: Navigator,
  providers: Providers,
): Promise<boolean> {
  const screen = navigator.top;
  const device = providers.read(deviceLocationServiceProvider);
  const refuse = (message: string) => {
    if (screen.isOpen()) CorvaneToast.show(message);
    return false;
  };

  const obstacle = await obstacleFor(device);
  if (obstacle === undefined) return true;
  const question = obstacle instanceof DeviceLocationException && settingsQuestions[obstacle.code];
  if (!question) return refuse(textOf(obstacle));
  if (!screen.isOpen()) return false;
  const { title, message, open } = question;
  const wantsTo = await showCorvaneConfirmDialog(navigator, '去设置', title, {
    message,
    cancelLabel: '暂不开启',
  });
  if (!wantsTo || !screen.isOpen()) return false;

  if (!(await visitSettings(() => open(device)))) {
    return refuse('无法打开系统设置，请手动开启相关权限后重试');
  }
  const remaining = await obstacleFor(device);
  return remaining === undefined || refuse(textOf(remaining));
}

/** Why the way can't be shown, if anything keeps it. */
const obstacleFor = (device: DeviceLocationService): Promise<unknown> =>
  device.prepareLiveTracking().then(
    () => undefined,
    (error: unknown) => error,
  );

const textOf = (obstacle: unknown) =>
  obstacle instanceof DeviceLocationException ? obstacle.message : '权限状态读取失败，请稍后重试';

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
