import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

/** What the rows in `box` lie in and scroll with, and how far below its top they begin: beneath a header, for example. */
export function useRowsStart(box: RefObject<HTMLElement | null>) {
  const scroller = useRef<HTMLElement>(null);
  const [start, setStart] = useState(0);
  useLayoutEffect(() => {
    const rows = box.current as HTMLElement;
    const view = scrollerOf(rows);
    scroller.current = view;
    const content = [...view.children].find((part) => part.contains(rows)) as HTMLElement;
    let last = 0;
    const hasMoved = () => {
      // Within the content, which may be on its way to its place as a whole.
      const contentStart = content.offsetTop - (content.offsetParent === view ? 0 : view.offsetTop);
      const way = rows.getBoundingClientRect().top - content.getBoundingClientRect().top + contentStart;
      if (Math.abs(way - last) < 1) return false;
      last = way;
      return true;
    };
    // At once, or the wrong rows would be drawn first.
    const follow = () => hasMoved() && flushSync(() => setStart(last));
    if (hasMoved()) setStart(last);
    let lookedAt = 0;
    let placed = 0;
    let rest: ReturnType<typeof setTimeout> | undefined;
    const scrolled = ({ target, timeStamp }: Event) => {
      if (target !== view) {
        // Pages move beside each other, and the rows with them. They are put into their places by this very event.
        cancelAnimationFrame(placed);
        placed = requestAnimationFrame(follow);
        return;
      }
      // Rows hardly ever begin elsewhere while the view itself is scrolled, unless their page has taken its turn.
      clearTimeout(rest);
      if (timeStamp - lookedAt > 200) {
        lookedAt = timeStamp;
        follow();
      } else rest = setTimeout(follow, 100);
    };

    const sizes = new ResizeObserver(follow);
    for (const element of elementsAbove(rows, view)) sizes.observe(element);
    view.addEventListener('scroll', scrolled, { capture: true, passive: true });
    return () => {
      sizes.disconnect();
      cancelAnimationFrame(placed);
      clearTimeout(rest);
      view.removeEventListener('scroll', scrolled, { capture: true });
    };
  }, [box]);
  return { scroller, start };
}

function scrollerOf(element: HTMLElement): HTMLElement {
  const parent = element.parentElement;
  if (!parent) return element;
  return /auto|scroll/.test(getComputedStyle(parent).overflowY) ? parent : scrollerOf(parent);
}

function elementsAbove(element: HTMLElement, scroller: HTMLElement): Element[] {
  const above: Element[] = [];
  for (let each: Element = element; each !== scroller; each = each.parentElement as Element) {
    for (let other = each.previousElementSibling; other; other = other.previousElementSibling)
      above.push(other);
  }
  return above;
}
