import { trackDrag } from '#runtime/gestures/drag.ts';
import { type Moment, runMotion } from '#runtime/gestures/motion.ts';
import { spring } from '#runtime/gestures/spring.ts';

interface HeroStretchParts {
  /** The page, which scrolls. */
  readonly scroller: HTMLElement;
  /** The photograph at its top. */
  readonly hero: HTMLElement;
  /** How far it is open, in pixels and as a share of all that it can. */
  draw(stretch: number, share: number): void;
}

/**
 * Opens the photograph to its whole height when a finger pulls the page down at its top, and closes it when one
 * pushes up. The first movement decides whether a finger does that or scrolls, so the two never fight.
 */
export function trackHeroStretch({ scroller, hero, draw }: HeroStretchParts) {
  let isOpen = false;
  let stretch = 0;
  let stopMoving: () => Moment | undefined = () => undefined;

  const mostStretch = () =>
    Math.min(hero.offsetWidth, Math.max(0, 0.76 * scroller.clientHeight - hero.offsetHeight));
  const moveTo = (next: number) => {
    stretch = next;
    draw(stretch, stretch / (mostStretch() || 1));
  };
  const open = (opens: boolean) => {
    isOpen = opens;
    stopMoving();
    const way = { from: stretch, to: opens ? mostStretch() : 0, stiffness: 300, damping: 26 };
    stopMoving = runMotion(spring(way), moveTo);
  };
  const close = () => {
    isOpen = false;
    stopMoving();
    if (stretch > 0) moveTo(0);
  };

  const stopDragging = trackDrag(scroller, {
    claims({ x, y }) {
      const opens = y > 0;
      if (scroller.scrollTop > 0 || Math.abs(x) > Math.abs(y) || opens === isOpen || !mostStretch())
        return false;
      open(opens);
      return true;
    },
    // One drag opens or closes once.
    move() {},
    end() {},
    cancel() {},
  });
  // A wheel or a key scrolls without a finger.
  const closeBelow = () => scroller.scrollTop > 0 && isOpen && open(false);
  scroller.addEventListener('scroll', closeBelow, { passive: true });

  return {
    /** At once, for whoever leaves for another part of the page. */
    close,
    dispose() {
      stopDragging();
      stopMoving();
      scroller.removeEventListener('scroll', closeBelow);
    },
  };
}
