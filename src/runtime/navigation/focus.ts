import { type RefObject, useLayoutEffect, useRef } from 'react';
import type { Route } from './route.ts';

/**
 * Gives the focus to a route that comes to the top, and back to what was pressed there once its work is done: whoever
 * doesn't see the screen hears what has the focus, and nothing if nothing has it. If what was pressed has gone, the page has
 * it and is read aloud by its title.
 *
 * A text field never gets it: the phone's keyboard would open by itself.
 */
export function useFocusOnTop(route: Route, isTop: boolean, surface: RefObject<HTMLElement | null>): void {
  const lastFocused = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    if (isTop && surface.current) return keepFocus(surface.current, route, lastFocused);
  }, [isTop, route, surface]);
}

function keepFocus(surface: HTMLElement, route: Route, last: RefObject<HTMLElement | null>): () => void {
  /** A page that is still loading has its title later, and one whose content changes has another. */
  const readName = () => {
    if (route.kind !== 'page') return;
    const title = document.getElementById(route.titleId) ?? visibleTitle(surface);
    // Once, and not for each picture of a list that scrolls.
    if (title && title.id !== route.titleId) title.id = route.titleId;
    return title?.textContent;
  };

  /** The page's name when something got the focus. */
  let name = readName();
  const noteFocus = ({ target }: FocusEvent) => {
    last.current = target as HTMLElement;
    name = readName();
  };

  /** A panel that closes with it takes it along. A banner that turns by itself leaves whoever listens where they are. */
  let pressed: HTMLElement | null = null;
  const notePress = () => {
    pressed = last.current;
    // What goes later doesn't go with the press.
    requestAnimationFrame(() => {
      if (!pressed?.closest('[inert]')) pressed = null;
    });
  };

  const settle = () => {
    const focused = document.activeElement;
    const isLost = focused === document.body || focused?.closest('[inert]');
    const left = last.current;
    if (!left || !(isLost || focused === surface)) return;
    // The splash lies above, or another route that is about to be drawn.
    if (surface.closest('[inert]')) return;
    if (left.isConnected && left.closest(':disabled, :read-write, [aria-busy="true"]')) return;
    const isRenamed = readName() !== name;
    if (!isLost && !isRenamed) return;
    // A name is read aloud only when the focus comes.
    surface.blur();
    // What is out of sight now doesn't get it later either: whoever listens is elsewhere then.
    last.current = null;
    const hasGone = !left.isConnected || (left === pressed && left.closest('[inert]'));
    focus(hasGone || isRenamed ? surface : left);
  };

  surface.addEventListener('focusin', noteFocus);
  surface.addEventListener('click', notePress);
  if (!surface.contains(document.activeElement)) {
    if (last.current) focus(last.current);
    if (!surface.contains(document.activeElement)) {
      last.current = surface;
      focus(surface);
    }
  }

  let frame = 0;
  const changes = new MutationObserver(() => {
    // While the focus moves from one field to the next, nothing has it.
    frame ||= requestAnimationFrame(() => {
      frame = 0;
      settle();
    });
  });
  // While the app starts, all pages together are out of reach.
  changes.observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled', 'inert'] });
  return () => {
    surface.removeEventListener('focusin', noteFocus);
    surface.removeEventListener('click', notePress);
    changes.disconnect();
    cancelAnimationFrame(frame);
  };
}

const focus = (element: HTMLElement) => {
  if (!element.matches(':read-write')) element.focus({ preventScroll: true });
};

const visibleTitle = (page: HTMLElement) =>
  [...page.querySelectorAll('h1')].find((heading) => heading.checkVisibility());
