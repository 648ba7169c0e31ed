import { createContext, type RefObject, useContext, useEffect, useState } from 'react';
import { onceReadable } from '#runtime/flight.ts';

const arrivals = new WeakMap<Element, () => void>();
let observer: IntersectionObserver | undefined;

/** One observer for all: a list makes hundreds of these questions. */
function observe(element: Element, arrived: () => void): () => void {
  observer ??= new IntersectionObserver(
    (entries, self) => {
      for (const { target, isIntersecting } of entries) {
        if (!isIntersecting) continue;
        self.unobserve(target);
        // It may have gone by then.
        onceReadable(() => arrivals.get(target)?.());
      }
    },
    // The second margin counts inside of lists; browsers that don't know it load what comes into view there.
    { rootMargin: '100%', scrollMargin: '100%' },
  );
  arrivals.set(element, arrived);
  observer.observe(element);
  return () => {
    observer?.unobserve(element);
    arrivals.delete(element);
  };
}

/** True inside of what only exists near the view, such as the rows of a list: nobody needs to look there. */
export const NearViewport = createContext(false);

/** Whether the element has come within a screen of what the person sees. What loads media waits for it. */
export function useNearViewport(element: RefObject<Element | null>): boolean {
  const [isNear, setNear] = useState(useContext(NearViewport));
  useEffect(() => {
    if (element.current && !isNear) return observe(element.current, () => setNear(true));
  }, [element, isNear]);
  return isNear;
}
