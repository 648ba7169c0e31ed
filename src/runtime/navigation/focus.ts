import { type RefObject, useLayoutEffect, useRef } from 'react';
import type { Route } from './route.ts';

/**
 * Gives the focus to a route that comes to the top, and keeps it there: whoever doesn't see the screen hears what has the
 * focus, and nothing if nothing has it.
 *
 * What is pressed is often disabled until its work is done, and then has the focus again. If it vanishes, the page has it
 * and is read aloud by its title.
 */
export function useFocusOnTop(route: Route, isTop: boolean, surface: RefObject<HTMLElement | null>): void {
  const lastFocused = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    if (isTop && surface.current) return keepFocus(surface.current, route, lastFocused);
  }, [isTop, route, surface]);
}

function keepFocus(surface: HTMLElement, route: Route, last: RefObject<HTMLElement | null>): () => void {
  const take = () => {
    last.current?.focus({ preventScroll: true });
    if (!surface.contains(document.activeElement)) surface.focus({ preventScroll: true });
  };

  /** The title that was read last. */
  let title: HTMLElement | null = null;
  /** A page that is still loading has its title later, and one whose content changes has another. */
  const readTitle = () => {
    const shown = document.getElementById(route.titleId) ?? visibleTitle(surface);
    if (!shown || shown === title) return;
    const isRead = shown.textContent === title?.textContent;
    title = shown;
    title.id = route.titleId;
    if (isRead) return;
    // A name is read aloud only when the focus comes.
    surface.blur();
    surface.focus({ preventScroll: true });
  };

  /** What had the focus when it was last lost. */
  let left: HTMLElement | undefined;
  const settle = () => {
    // When it lost the focus, it was still there.
    if (left && !(left.isConnected && left.checkVisibility())) last.current ??= surface;
    left = undefined;
    const isLost = last.current && document.activeElement === document.body;
    const isWaiting =
      last.current?.isConnected && last.current.closest(':disabled, [inert][aria-busy="true"]');
    if (isLost && !isWaiting) take();
    if (route.kind === 'page' && document.activeElement === surface) readTitle();
  };
  /** While the focus moves from one field to the next, nothing has it, and the first one may draw what is wrong with it. */
  let frame: number | undefined;
  const settleSoon = () => {
    frame ??= requestAnimationFrame(() => {
      frame = undefined;
      settle();
    });
  };

  const noteFocus = ({ target }: FocusEvent) => {
    last.current = target as HTMLElement;
    if (target === surface) title = document.getElementById(route.titleId);
  };
  const noteLoss = ({ target, relatedTarget }: FocusEvent) => {
    // It goes elsewhere, or comes back with the whole app.
    if (relatedTarget || document.activeElement === target) return;
    left = target as HTMLElement;
    // A text field gives it away itself, for the keyboard to go.
    if (!left.closest(':disabled, [inert]')) last.current = null;
    settleSoon();
  };
  surface.addEventListener('focusin', noteFocus);
  surface.addEventListener('focusout', noteLoss);

  last.current ??= surface;
  if (!surface.contains(document.activeElement)) take();
  settle();
  const changes = new MutationObserver(settleSoon);
  // While the app starts, all pages together are out of reach.
  changes.observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled', 'inert'] });
  return () => {
    surface.removeEventListener('focusin', noteFocus);
    surface.removeEventListener('focusout', noteLoss);
    changes.disconnect();
    if (frame !== undefined) cancelAnimationFrame(frame);
  };
}

const visibleTitle = (page: HTMLElement) =>
  [...page.querySelectorAll('h1')].find((heading) => heading.checkVisibility());
