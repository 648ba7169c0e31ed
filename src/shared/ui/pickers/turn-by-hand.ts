import { trackDrag } from '#runtime/gestures/drag.ts';
import type { WheelMotion } from './wheel-motion.ts';

const keySteps: Record<string, number> = { ArrowUp: -1, ArrowDown: 1, PageUp: -5, PageDown: 5 };

/**
 * Lets a finger, a mouse and the arrow keys turn the wheel that `element` shows; rows with `data-row` can be tapped.
 * Returns the function that ends it.
 */
export function turnByHand(element: HTMLElement, wheel: WheelMotion, itemExtent: number): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let start = 0;
  let scrollEnd: ReturnType<typeof setTimeout> | undefined;

  const stopDragging = trackDrag(element, {
    catches() {
      const wasTurning = wheel.hold();
      start = wheel.position;
      return wasTurning;
    },
    claims({ y }) {
      start += y / itemExtent;
      return true;
    },
    move: ({ y }) => wheel.place(start - y / itemExtent),
    end: ({ y }) => wheel.release(-y / itemExtent),
    cancel: () => wheel.release(0),
  });

  element.addEventListener(
    'click',
    ({ target }) => {
      const row = (target as Element).closest<HTMLElement>('[data-row]')?.dataset.row;
      if (row) wheel.turnTo(Number(row));
    },
    { signal },
  );
  element.addEventListener(
    'keydown',
    (event) => {
      const step = keySteps[event.key];
      if (!step) return;
      event.preventDefault();
      wheel.turnOn(step);
    },
    { signal },
  );
  element.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      wheel.place(wheel.position + event.deltaY / (2 * itemExtent));
      clearTimeout(scrollEnd);
      scrollEnd = setTimeout(() => wheel.turnTo(wheel.row), 120);
    },
    { signal, passive: false },
  );

  return () => {
    listening.abort();
    stopDragging();
    clearTimeout(scrollEnd);
    wheel.hold();
  };
}
