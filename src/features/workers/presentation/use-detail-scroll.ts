/*
 * Tells a page which state its bar, tabs and sections are in while it scrolls, and scrolls to a
 * section on demand. Scroll events run `follow`, which measures the elements and sets the state;
 * `openSection` sets the section at once and leaves a destination, so that `follow` doesn't select
 * the sections passed on the way. The hero's stretch is tracked separately and reaches the styles
 * as custom properties on the scroller.
 */
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { smoothly } from '#runtime/gestures/less-motion.ts';
import { trackHeroStretch } from './hero-stretch.ts';

export type DetailSection = 'services' | 'reviews' | 'works';

interface DetailParts {
  readonly scroller: RefObject<HTMLDivElement | null>;
  readonly hero: RefObject<HTMLDivElement | null>;
  /** Its lower edge is where the page begins once the hero has gone. */
  readonly bar: RefObject<HTMLElement | null>;
  readonly tabs: RefObject<HTMLElement | null>;
  readonly sections: readonly DetailSection[];
}

/**
 * Follows a technician's page as it scrolls: whether the bar has closed over the hero, whether the tabs
 * are pinned, and which section shows.
 */
export function useDetailScroll({ scroller, hero, bar, tabs, sections }: DetailParts) {
  const [isCollapsed, setCollapsed] = useState(false);
  const [arePinned, setPinned] = useState(false);
  const [section, setSection] = useState<DetailSection>('services');
  /** Where a tapped tab leads: the tabs wait for the page to get there. */
  const destination = useRef<{ section: DetailSection; offset: number }>(undefined);
  const stretch = useRef<ReturnType<typeof trackHeroStretch>>(undefined);

  // In the window's coordinates. A section that isn't on the page is at Infinity, so it never
  // reaches the tabs.
  const topOf = (name: DetailSection) =>
    scroller.current?.querySelector(`[data-section=${name}]`)?.getBoundingClientRect().top ?? Infinity;
  const pinnedHeight = () =>
    (bar.current?.getBoundingClientRect().bottom ?? 0) + (tabs.current?.offsetHeight ?? 0);

  // An effect event sees the current `sections` without the listeners being set up again.
  const follow = useEffectEvent(() => {
    if (!scroller.current || !hero.current || !bar.current) return;
    const { scrollTop, scrollHeight, clientHeight } = scroller.current;
    setCollapsed(hero.current.getBoundingClientRect().bottom <= bar.current.offsetHeight + 24);
    setPinned(topOf('services') < pinnedHeight() - 1);
    // Bar and tabs are already up to date here; only the section waits until the page is within a
    // pixel of its destination.
    if (destination.current && Math.abs(scrollTop - destination.current.offset) > 1) return;
    const tapped = destination.current?.section;
    destination.current = undefined;
    const isAtEnd = scrollTop >= scrollHeight - clientHeight - 1;
    const line = pinnedHeight() + 1;
    // At the end everything counts as passed, since a short last section may never reach the line.
    // The last one passed wins, so `sections` must be in page order.
    const passed = sections.filter((name) => name === 'services' || isAtEnd || topOf(name) <= line);
    setSection(tapped ?? passed.at(-1) ?? 'services');
  });

  useEffect(() => {
    const view = scroller.current;
    if (!view || !hero.current) return;
    const photo = hero.current;
    const draw = (pixels: number, share: number) => {
      view.style.setProperty('--stretch', `${pixels}px`);
      view.style.setProperty('--share', `${share}`);
      // Height per width, without a unit: 300 by 375 opened by 75 gives 1.
      view.style.setProperty('--open-height', `${(photo.offsetHeight + pixels) / photo.offsetWidth}`);
    };
    draw(0, 0);
    const tracking = trackHeroStretch({ scroller: view, hero: photo, draw });
    stretch.current = tracking;
    const listening = new AbortController();
    const options = { signal: listening.signal, passive: true };
    const forgetDestination = () => {
      destination.current = undefined;
    };
    view.addEventListener('scroll', follow, options);
    // Whoever scrolls meanwhile has changed their mind.
    view.addEventListener('touchmove', forgetDestination, options);
    view.addEventListener('wheel', forgetDestination, options);
    return () => {
      tracking.dispose();
      listening.abort();
    };
  }, [scroller, hero]);

  const openSection = (name: DetailSection) => {
    const view = scroller.current;
    if (!view) return;
    // Closed before measuring, because an open photo would shift the section's place.
    stretch.current?.close();
    const end = view.scrollHeight - view.clientHeight;
    // Cut to the end of the page, or `follow` would wait for a place it can't reach: 200 + 900 -
    // 132 is 968, but 800 if the page ends there.
    const offset = Math.min(end, Math.round(view.scrollTop + topOf(name) - pinnedHeight()));
    destination.current = { section: name, offset };
    setSection(name);
    view.scrollTo({ top: offset, behavior: smoothly() });
  };
  return { isCollapsed, arePinned, section, openSection };
}
