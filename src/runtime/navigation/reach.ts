import { type RefObject, useLayoutEffect } from 'react';
import { useProviders } from '#runtime/providers/index.ts';
import { navigatorProvider } from './navigator.ts';
import type { Route } from './route.ts';

/**
 * Keeps a route out of reach of taps, keys and screen readers while it isn't the top one. It is out of reach from the very
 * moment another one is pushed: a second tap may arrive before React has drawn anything.
 */
export function useReachOnlyOnTop(route: Route, frame: RefObject<HTMLElement | null>): void {
  const providers = useProviders();
  useLayoutEffect(() => {
    const update = () => {
      if (frame.current) frame.current.inert = !route.isTop();
    };
    return providers.listen(navigatorProvider, update, true);
  }, [providers, route, frame]);
}

const doubleTapMs = 500;
/** Whoever goes back page by page taps on the same place again, after this long at the earliest. */
const backAgainMs = 300;
const doubleTapPixels = 40;

let lastTap = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY };

/**
 * Ignores the second tap of a double tap that opened this route, or closed the one above it: it was meant for a button
 * that is gone, and would press whatever has just appeared under the finger, such as a dialog's confirmation.
 */
export function useIgnoreDoubleTap(route: Route, frame: RefObject<HTMLElement | null>): void {
  const providers = useProviders();
  useLayoutEffect(() => {
    const element = frame.current;
    if (!element) return;
    let appearedAt = performance.now();
    let ignoredMs = doubleTapMs;
    let wasTop = true;
    // At once: on a slow phone the second tap may come before React has drawn anything.
    const stopFollowing = providers.listen(navigatorProvider, (layers) => {
      const isTop = route.isTop();
      if (isTop && !wasTop) {
        appearedAt = performance.now();
        ignoredMs = layers.at(-1)?.route.kind === 'page' ? backAgainMs : doubleTapMs;
      }
      wasTop = isTop;
    });
    const ignoreRepeated = (event: PointerEvent) => {
      const isRepeated = repeatsLastTap(event);
      if (!isRepeated || event.timeStamp - appearedAt > ignoredMs) return;
      event.preventDefault();
      event.stopPropagation();
    };
    element.addEventListener('click', ignoreRepeated, true);
    return () => {
      stopFollowing();
      element.removeEventListener('click', ignoreRepeated, true);
    };
  }, [providers, route, frame]);
}

/** A mouse's clicks are counted in `detail`, but not every phone counts the taps of a finger. */
function repeatsLastTap({ detail, pointerType, clientX: x, clientY: y, timeStamp: at }: PointerEvent) {
  if (pointerType !== 'touch') return detail > 1;
  const before = lastTap;
  lastTap = { x, y, at };
  return at - before.at <= doubleTapMs && Math.hypot(x - before.x, y - before.y) <= doubleTapPixels;
}
