import { type ReactNode, startTransition, useEffect, useRef, useState } from 'react';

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
 * A part of a row that comes one frame after the rest. A slow phone draws either in time while a list is scrolled, but
 * not both at once.
 */
export function LaterPart({ item, estimatedHeight, children }: LaterPartProps) {
  const box = useRef<HTMLDivElement>(null);
  const [isHere, setHere] = useState(false);
  useEffect(() => {
    const request = requestAnimationFrame(() => startTransition(() => setHere(true)));
    return () => cancelAnimationFrame(request);
  }, []);
  useEffect(() => {
    if (isHere && box.current) return rememberHeight(box.current, item);
  }, [isHere, item]);
  return (
    <div ref={box} style={{ minHeight: isHere ? undefined : (heights.get(item) ?? estimatedHeight) }}>
      {isHere && children}
    </div>
  );
}
