import { type RefObject, useLayoutEffect } from 'react';
import { useProviders } from '#runtime/providers/index.ts';
import { type Layers, topRoute } from './layers.ts';
import type { Route } from './route.ts';
import { routeStackProvider } from './route-stack.ts';

/**
 * Keeps a route out of reach of taps, keys and screen readers while it isn't the top one. It is out of reach from the very
 * moment another one is pushed: a second tap may arrive before React has drawn anything.
 */
export function useReachOnlyOnTop(route: Route, frame: RefObject<HTMLElement | null>): void {
  const providers = useProviders();
  useLayoutEffect(() => {
    const update = (layers: Layers) => {
      if (frame.current) frame.current.inert = topRoute(layers) !== route;
    };
    return providers.listen(routeStackProvider, update, true);
  }, [providers, route, frame]);
}

/** Marks a button that leads back: `<button {...leadsBack}>`. */
export const leadsBack = { 'data-leads-back': '' } as const;

const doubleTapMs = 500;
/** Whoever goes back page by page taps on the same place again, after this long at the earliest. */
const backAgainMs = 300;
const doubleTapPixels = 40;
/** Buttons that lie side by side may be pressed as quickly. */
const samePlacePixels = 20;

interface Tap {
  readonly x: number;
  readonly y: number;
  readonly at: number;
  /** A mouse's clicks are counted, but not every phone counts the taps of a finger. */
  readonly isSecond: boolean | undefined;
  readonly goesBack: boolean;
  readonly button: Element | null;
}

let lastTap: Tap = {
  x: 0,
  y: 0,
  at: Number.NEGATIVE_INFINITY,
  isSecond: false,
  goesBack: false,
  button: null,
};

/**
 * Ignores the second tap of a double tap that opened this route, closed the one above it or put another button in the place
 * of the first, and the finger that lay there before, such as that of a long press: it was meant for a button that is gone,
 * and would press whatever has just appeared under the finger, such as a dialog's confirmation or a chat's 发送.
 */
export function useIgnoreDoubleTap(route: Route, frame: RefObject<HTMLElement | null>): void {
  const providers = useProviders();
  useLayoutEffect(() => {
    const element = frame.current;
    if (!element) return;
    let appearedAt = performance.now();
    let isTouched = false;
    let wasTop = true;
    // At once: on a slow phone the second tap may come before React has drawn anything.
    const stopFollowing = providers.listen(routeStackProvider, (layers) => {
      const isTop = topRoute(layers) === route;
      if (isTop && !wasTop) appearedAt = performance.now();
      isTouched &&= isTop;
      wasTop = isTop;
    });
    const isIgnored = (tap: Tap) => {
      if (tap.isSecond === undefined && !isTouched) return true;
      const ignoredMs = tap.goesBack && lastTap.goesBack ? backAgainMs : doubleTapMs;
      return repeatsLastTap(tap) && (tap.at - appearedAt <= ignoredMs || hasReplacedLast(tap));
    };
    const keepFocus = (event: PointerEvent) => {
      isTouched = true;
      // The click that follows is ignored, and without this the press would still move the focus.
      if (event.pointerType === 'touch' && isIgnored(tapOf(event))) event.preventDefault();
    };
    const ignoreRepeated = (event: PointerEvent) => {
      const tap = tapOf(event);
      if (!isIgnored(tap)) {
        lastTap = tap;
        return;
      }
      event.preventDefault();
      event.stopPropagation();
    };
    element.addEventListener('pointerdown', keepFocus, true);
    element.addEventListener('click', ignoreRepeated, true);
    return () => {
      stopFollowing();
      element.removeEventListener('pointerdown', keepFocus, true);
      element.removeEventListener('click', ignoreRepeated, true);
    };
  }, [providers, route, frame]);
}

const tapOf = ({
  clientX: x,
  clientY: y,
  timeStamp: at,
  detail,
  pointerType,
  target,
}: PointerEvent): Tap => ({
  x,
  y,
  at,
  isSecond: pointerType === 'touch' ? undefined : detail > 1,
  goesBack: (target as Element).closest('[data-leads-back]') !== null,
  button: (target as Element).closest('button, a'),
});

/** A label passes its click on to its tick, at the same moment: that is no second tap. */
const repeatsLastTap = ({ x, y, at, isSecond }: Tap) =>
  isSecond ??
  (at > lastTap.at &&
    at - lastTap.at <= doubleTapMs &&
    Math.hypot(x - lastTap.x, y - lastTap.y) <= doubleTapPixels);

const hasReplacedLast = ({ x, y, button, goesBack }: Tap) =>
  !goesBack &&
  button !== null &&
  lastTap.button !== null &&
  button !== lastTap.button &&
  Math.hypot(x - lastTap.x, y - lastTap.y) <= samePlacePixels;
