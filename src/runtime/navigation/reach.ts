import { type RefObject, useLayoutEffect, useRef } from 'react';
import { useProviders } from '#runtime/providers/index.ts';
import { navigatorProvider } from './navigator.ts';
import type { Route } from './route.ts';

/**
 * Keeps a route out of reach of taps, keys and screen readers while it isn't the top one, and gives it the focus
 * back afterwards. It is out of reach from the very moment another one is pushed: a second tap may arrive before
 * React has drawn anything.
 */
export function useReachOnlyOnTop(
  route: Route,
  isTop: boolean,
  frame: RefObject<HTMLElement | null>,
  surface: RefObject<HTMLElement | null>,
): void {
  const providers = useProviders();
  const lastFocused = useRef<Element>(null);

  useLayoutEffect(() => {
    const update = () => {
      const element = frame.current;
      if (!element || element.inert === !route.isTop()) return;
      // Being inert takes the focus away.
      if (!element.inert) lastFocused.current = focusWithin(element);
      element.inert = !element.inert;
    };
    return providers.listen(navigatorProvider, update, true);
  }, [providers, route, frame]);

  useLayoutEffect(() => {
    const element = surface.current;
    if (!isTop || !element || focusWithin(element)) return;
    if (lastFocused.current instanceof HTMLElement) lastFocused.current.focus({ preventScroll: true });
    if (focusWithin(element)) return;
    element.focus({ preventScroll: true });
    if (route.kind === 'page') return nameByTitle(element, route.titleId);
  }, [isTop, route, surface]);
}

/**
 * Names a page that has the focus after its title, so that people who don't see it hear where they are. A page that is
 * still loading has its title later. Returns the function that waits for it no longer.
 */
function nameByTitle(page: HTMLElement, titleId: string): () => void {
  const name = () => {
    const title = [...page.querySelectorAll('h1')].find((heading) => heading.checkVisibility());
    if (!title) return;
    changes.disconnect();
    title.id = titleId;
    if (document.activeElement !== page) return;
    // A name is read aloud only when the focus comes.
    page.blur();
    page.focus({ preventScroll: true });
  };
  const changes = new MutationObserver(name);
  changes.observe(page, { childList: true, subtree: true });
  name();
  return () => changes.disconnect();
}

const doubleTapMs = 500;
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
    let wasTop = true;
    // At once: on a slow phone the second tap may come before React has drawn anything.
    const stopFollowing = providers.listen(navigatorProvider, () => {
      const isTop = route.isTop();
      if (isTop && !wasTop) appearedAt = performance.now();
      wasTop = isTop;
    });
    const ignoreRepeated = (event: PointerEvent) => {
      const isRepeated = repeatsLastTap(event);
      if (!isRepeated || event.timeStamp - appearedAt > doubleTapMs) return;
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

function focusWithin(element: HTMLElement): Element | null {
  return element.contains(document.activeElement) ? document.activeElement : null;
}
