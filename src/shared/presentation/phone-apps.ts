import { StateError } from '#core/errors/state-error.ts';
import { type MapRequest, mapLink } from '#core/location/map-links.ts';
import { host, type MapApp } from '#platform/host/index.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';

const titles = { marker: '选择地图查看位置', directions: '选择导航地图' };

/** In the order in which they are offered. */
const mapLabels: readonly (readonly [MapApp, string])[] = [
  ['amap', '高德地图'],
  ['baidu', '百度地图'],
  ['tencent', '腾讯地图'],
];

const showFailure = failureToast();

/**
 * Returns what shows a place, or the way there, in one of the phone's map applications.
 *
 * ```ts
 * const showOnMap = useMapAppPicker();
 * void showOnMap({ kind: 'directions', point, name: '滨江公寓 2幢' });
 * ```
 */
export function useMapAppPicker() {
  const route = useRoute();
  const showOnMap = async (request: MapRequest) => {
    const installed = await host
      .invoke('cn.kestrafe.customer/platform', 'getInstalledMaps')
      .catch(() => undefined);
    if (!installed) throw new StateError('读取已安装地图失败，请稍后重试');
    const maps = mapLabels.filter(([app]) => installed.includes(app));
    if (maps.length === 0) throw new StateError('未检测到可用的地图 App');
    const chosen = await showCorvaneCupertinoActionSheet(
      route,
      maps.map(([value, label]) => ({ value, label })),
      { title: titles[request.kind] },
    );
    if (chosen && !(await openLink(mapLink(chosen, request))))
      throw new StateError('地图打开失败，请稍后重试');
  };
  return useAction(showOnMap, showFailure).run;
}

/** Returns what opens the dialler with a number. */
export function useDialler() {
  const call = async (phone: string) => {
    if (!(await openLink(`tel:${phone.trim()}`))) throw new StateError('暂时无法打开拨号功能');
  };
  return useAction(call, showFailure).run;
}

/** Hands a link to the system. Returns whether anybody took it. */
export const openLink = (url: string) =>
  host.invoke('cn.kestrafe.customer/platform', 'openLink', { url }).catch(() => false);
