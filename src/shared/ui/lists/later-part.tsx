import { type ReactNode, startTransition, useEffect, useRef, useState } from 'react';
import { isScrolling } from '#runtime/flight.ts';

const heights = new WeakMap<object, number>();
const itemsOf = new WeakMap<Element, object>();
let sizes: ResizeObserver | undefined;

function rememberHeight(element: Element, item: object) {
  sizes ??= new ResizeObserver((changes) => {
    for (const { target, contentRect } of changes) {
      const item = itemsOf.get(target);
      if (item && contentRect.height > 0) heights.set(item, contentRect.height);
    }
  });
  itemsOf.set(element, item);
  sizes.observe(element);
  return () => sizes?.unobserve(element);
}

interface LaterPartProps {
  /** What the row is about: its part is as high as it was the last time. */
  item: object;
  /** In pixels, for the first time. */
  estimatedHeight: number;
  children: ReactNode;
}

/**
 * A part of a row that comes one frame after the rest while a list is scrolled. A slow phone draws either in time, but
 * not both at once.
 */
export function LaterPart({ item, estimatedHeight, children }: LaterPartProps) {
  const box = useRef<HTMLDivElement>(null);
  const [isHere, setHere] = useState(!isScrolling());
  useEffect(() => {
    if (isHere) return;
    const request = requestAnimationFrame(() => startTransition(() => setHere(true)));
    return () => cancelAnimationFrame(request);
  }, [isHere]);
  useEffect(() => {
    if (isHere && box.current) return rememberHeight(box.current, item);
  }, [isHere, item]);
  return (
    <div ref={box} style={{ minHeight: isHere ? undefined : (heights.get(item) ?? estimatedHeight) }}>
      {isHere && children}
    </div>
  );
}
