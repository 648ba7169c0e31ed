import { type MapRequest, mapLink } from '#core/location/map-links.ts';
import { host, type MapApp } from '#platform/host/index.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

const titles = { marker: '选择地图查看位置', directions: '选择导航地图' };

/** In the order in which they are offered. */
const mapLabels: readonly (readonly [MapApp, string])[] = [
  ['amap', '高德地图'],
  ['baidu', '百度地图'],
  ['tencent', '腾讯地图'],
];

/**
 * Shows a place, or the way there, in one of the phone's map applications. Never fails: a failure shows as a toast.
 *
 * ```ts
 * void showCorvaneMapAppPicker(navigator, { kind: 'directions', point, name: '滨江公寓 2幢' });
 * ```
 */
export async function showCorvaneMapAppPicker(navigator: Navigator, request: MapRequest): Promise<void> {
  const screen = navigator.top;
  const showFailure = (message: string) => {
    if (screen.isOpen()) CorvaneToast.show(message);
  };

  const installed = await host
    .invoke('cn.kestrafe.customer/platform', 'getInstalledMaps')
    .catch(() => undefined);
  if (!installed) return showFailure('读取已安装地图失败，请稍后重试');
  const maps = mapLabels.filter(([app]) => installed.includes(app));
  if (maps.length === 0) return showFailure('未检测到可用的地图 App');
  if (!screen.isOpen()) return;

  const chosen = await showCorvaneCupertinoActionSheet(
    navigator,
    maps.map(([value, label]) => ({ value, label })),
    { title: titles[request.kind] },
  );
  if (!chosen || !screen.isOpen()) return;
  if (!(await openLink(mapLink(chosen, request)))) showFailure('地图打开失败，请稍后重试');
}

/** Opens the dialler with this number. Never fails: a failure shows as a toast. */
export async function callPhone(navigator: Navigator, phone: string): Promise<void> {
  const screen = navigator.top;
  const hasOpened = await openLink(`tel:${phone.trim()}`);
  if (!hasOpened && screen.isOpen()) CorvaneToast.show('暂时无法打开拨号功能');
}

/** Hands a link to the system. Returns whether anybody took it. */
export const openLink = (url: string) =>
  host.invoke('cn.kestrafe.customer/platform', 'openLink', { url }).catch(() => false);
