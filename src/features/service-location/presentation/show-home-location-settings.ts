import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import type { DeviceLocationService } from '#core/location/device-location-service.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';

const permissionMessage = (permission: string) =>
  `请在系统设置中允许澜栖汇使用${permission}，用于定位服务地址、查找附近技师和计算距离。也可手动选择服务地址。`;

/** What only the system's settings can change. */
const prompts = lookupTable<{ readonly title: string; readonly message: string }>({
  LOCATION_SERVICE_DISABLED: {
    title: '请开启定位服务',
    message: '手机定位服务未开启，请在系统设置中开启定位，以查找附近技师。也可手动选择服务地址。',
  },
  LOCATION_PRECISE_PERMISSION_REQUIRED: {
    title: '请开启精确位置',
    message: permissionMessage('精确位置'),
  },
  LOCATION_PERMISSION_DENIED_FOREVER: { title: '请开启位置权限', message: permissionMessage('位置') },
});

/** Offers the settings if they can help where locating failed. Answers whether they have opened, if the person wants that. */
export async function showHomeLocationSettings(
  navigator: Navigator,
  device: DeviceLocationService,
  error: unknown,
): Promise<boolean | undefined> {
  const code = error instanceof DeviceLocationException ? error.code : '';
  const prompt = prompts[code];
  if (!prompt) return undefined;
  const options = { message: prompt.message, cancelLabel: '暂不开启' };
  if (!(await showCorvaneConfirmDialog(navigator, '去设置', prompt.title, options))) return undefined;
  const opening =
    code === 'LOCATION_SERVICE_DISABLED' ? device.openLocationSettings() : device.openAppSettings();
  return opening.catch(() => false);
}
