import { type RefObject, useEffect, useEffectEvent } from 'react';
import { trackDrag } from '#runtime/gestures/drag.ts';
import { runMotion } from '#runtime/gestures/motion.ts';
import { spring } from '#runtime/gestures/spring.ts';
import { useRoute } from '#runtime/navigation/index.ts';

/** As shares of the screen's height. */
export interface SheetHeights {
  readonly min: number;
  readonly max: number;
}

/** In pixels per second: whoever is this quick wants it away. */
const flingVelocity = 700;

/**
 * Lets people drag a sheet down to close it, by whatever on it doesn't scroll that way itself. One with `heights` changes
 * its height first, between these two. A list of its own only does that, and is pulled down to load again beyond.
 */
export function useSheetDrag(sheet: RefObject<HTMLElement | null>, heights?: SheetHeights) {
  const route = useRoute();
  const limits = useEffectEvent((height: number) => {
    if (!heights) return { min: height, max: height };
    const safeTop = Number.parseFloat(
      getComputedStyle(document.documentElement).getPropertyValue('--safe-top'),
    );
    const highest = Math.min(heights.max * window.innerHeight, window.innerHeight - (safeTop || 0));
    // Whole pixels, as the height is measured.
    return { min: Math.round(heights.min * window.innerHeight), max: Math.round(highest) };
  });
  useEffect(() => {
    const element = sheet.current;
    if (!element) return;
    let list: Element | undefined;
    let scrolledBefore = 0;
    let bounds = { min: 0, max: 0 };
    /** How much of the sheet is in sight. */
    let shownBefore = 0;
    let offset = 0;
    let stop = () => {};
    const draw = (next: number) => {
      // It may be thrown up, but never off the screen's edge.
      offset = Math.max(0, next);
      element.style.transform = offset === 0 ? '' : `translateY(${offset}px)`;
    };
    const comeBack = (velocity = 0) => {
      if (offset > 0) stop = runMotion(spring({ from: offset, to: 0, velocity }), draw);
    };
    const stopTracking = trackDrag(
      element,
      {
        claims({ x, y }, event) {
          if (Math.abs(x) > Math.abs(y) || isTaken(event.target as Element, element, y)) return false;
          const shown = element.clientHeight - offset;
          bounds = limits(element.clientHeight);
          if (y < 0 && shown >= bounds.max) return false;
          list = listAround(event.target as Element, element);
          if (list && (offset > 0 || (y > 0 && shown <= bounds.min))) return false;
          stop();
          scrolledBefore = list?.scrollTop ?? 0;
          shownBefore = shown;
          return true;
        },
        move({ y }) {
          const { min, max } = bounds;
          const shown = shownBefore - y;
          const height = Math.min(Math.max(shown, min), max);
          if (min < max) element.style.height = `${height}px`;
          const beyond = height - shown;
          if (list) list.scrollTop = scrolledBefore - beyond;
          else draw(beyond);
        },
        async end({ y: velocity }) {
          const isMeant = offset > 0 && (velocity > flingVelocity || offset > element.clientHeight / 2);
          if (!isMeant || !(await route.back())) comeBack(velocity);
        },
        cancel: comeBack,
      },
      { isFirst: true },
    );
    return () => {
      stopTracking();
      stop();
    };
  }, [sheet, route]);
}

/** What scrolls on the sheet, and not with all of it. */
function listAround(touched: Element, sheet: Element) {
  for (let element: Element | null = touched; element && element !== sheet; element = element.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(element).overflowY)) return element;
  }
  return undefined;
}

/** Whether something between what is touched and the sheet scrolls by this movement, or takes it for a selection. */
function isTaken(touched: Element, sheet: Element, y: number) {
  if (touched.closest('input, textarea')) return true;
  for (let element: Element | null = touched; element; element = element.parentElement) {
    if (element.scrollTop > 0 && y > 0) return true;
    if (element === sheet) break;
  }
  return false;
}
