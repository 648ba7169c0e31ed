import { useEffect, useEffectEvent, useRef } from 'react';
import {
  homeCurrentLocationProvider,
  homeInitialLocationPermissionProvider,
  homeQueryLocationProvider,
} from '#features/service-location/providers.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useIsTop, useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { useAppStartupVisibility } from '#shared/application/app-startup-visibility.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import type { CityMismatch, CustomerHomeActions } from '../application/customer-home-actions.ts';

/**
 * What the home asks by itself, once the person sees it: whether it may know where the device is, and whether a place
 * in another city, remembered from an earlier start, still holds.
 */
export function useHomeQuestions(actions: CustomerHomeActions) {
  const providers = useProviders();
  const route = useRoute();
  const isSplashGone = useAppStartupVisibility();
  const isInView = useIsTop() && isSplashGone;
  /** Asked again after each wait: a page may have come above, or the offer of a new version, which `isCurrent()` doesn't count. */
  const canAsk = useEffectEvent(() => isInView && route.isCurrent() && lifecycle.state === 'resumed');

  const askForLocation = useEffectEvent(async () => {
    const permission = providers.read(homeInitialLocationPermissionProvider);
    if (permission.handled || !canAsk()) return;
    try {
      if (await permission.requestOnce(() => canAsk()))
        await providers.notifier(homeCurrentLocationProvider).reload();
    } catch (error) {
      console.info('Initial location permission unavailable:', error instanceof Error ? error.name : error);
    }
  });

  const isAskingForCity = useRef(false);
  const askForCity = useEffectEvent(async () => {
    const { cityMismatch } = actions;
    if (!cityMismatch || isAskingForCity.current || !canAsk()) return;
    isAskingForCity.current = true;
    const confirmed = await showCorvaneConfirmDialog(route, '切换', ...question(cityMismatch));
    await actions.resolveCityMismatch(confirmed);
    isAskingForCity.current = false;
  });

  const selection = useValue(homeQueryLocationProvider);
  const device = useValue(homeCurrentLocationProvider);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the home came into view, so it may ask now
  useEffect(() => {
    void askForLocation();
    return lifecycle.listen(() => void askForLocation());
  }, [isInView]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them can be what was missing
  useEffect(() => {
    void askForCity();
  }, [isInView, selection, device]);
}

function question({ current, selected }: CityMismatch) {
  const here = cityLabel(current) ?? '当前城市';
  const there = cityLabel(selected) ?? '已选城市';
  return [
    `切换到${here}？`,
    {
      message: `当前定位在${here}，与已选择的${there}不一致。你可以切换到当前位置，也可以继续查看${there}的技师。`,
    },
  ] as const;
}

/** 杭州市 is 杭州 to its people. */
const cityLabel = (name: string | undefined) => name?.trim().replace(/市$/, '') || undefined;
