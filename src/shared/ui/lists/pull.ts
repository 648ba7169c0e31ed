import { trackDrag } from '#runtime/gestures/drag.ts';
import { type Moment, runMotion } from '#runtime/gestures/motion.ts';
import { spring } from '#runtime/gestures/spring.ts';

/** How far the content has to come down to be loaded again, and where it waits meanwhile. */
export const pullTrigger = 80;

interface PullHandlers {
  /** Draws the content moved down by this many pixels. */
  draw(offset: number): void;
  refresh(): Promise<void>;
}

/** The content follows a little more than half as fast as the finger, and slower the further it is down. */
const following = 0.52;

/** Lets a finger pull down what `scroller` shows once it is at its top. Returns the function that ends it. */
export function trackPull(scroller: HTMLElement, { draw, refresh }: PullHandlers): () => void {
  let offset = 0;
  let isRefreshing = false;
  let start = 0;
  let stop: () => Moment = () => ({ position: offset, velocity: 0, done: true });

  const moveTo = (next: number) => {
    offset = Math.max(0, next);
    draw(offset);
  };
  const springTo = (to: number, velocity = 0) => {
    stop();
    stop = runMotion(spring({ from: offset, to, velocity }), moveTo);
  };
  const release = async (velocity: number) => {
    if (offset < pullTrigger) return springTo(0, velocity);
    springTo(pullTrigger, velocity);
    isRefreshing = true;
    await refresh();
    isRefreshing = false;
    springTo(0);
  };

  const stopDragging = trackDrag(scroller, {
    claims({ x, y }, { target }) {
      if (isRefreshing || y < Math.abs(x) || isScrolled(target as Element, scroller)) return false;
      stop();
      start = y - fingerWay(offset);
      return true;
    },
    move({ y }) {
      const way = y - start;
      moveTo(contentWay(Math.max(0, way)));
      // Who changes their mind scrolls on with the same finger.
      scroller.scrollTop = Math.max(0, -way);
    },
    end: ({ y }) => void release(y * following),
    cancel: () => springTo(0),
  });
  return () => {
    stopDragging();
    stop();
  };
}

function isScrolled(target: Element, scroller: HTMLElement): boolean {
  for (let element: Element | null = target; element; element = element.parentElement) {
    if (element.scrollTop > 0) return true;
    if (element === scroller) return false;
  }
  return false;
}

const contentWay = (way: number) => innerHeight * (1 - 1 / (1 + (following * way) / innerHeight));

/** The way of the finger that leads there. */
const fingerWay = (offset: number) => (innerHeight * (1 / (1 - offset / innerHeight) - 1)) / following;
