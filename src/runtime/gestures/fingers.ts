import { type Point, VelocityTracker } from './velocity.ts';

/** The fingers that lie on an element, as one. */
export interface Touch {
  /** The middle of all fingers, in the coordinates of events. */
  focal: Point;
  /** How far the fingers lie from the middle; 0 for a single one. */
  spread: number;
  count: number;
  /** In milliseconds, as events carry it. */
  time: number;
}

export interface FingerHandlers {
  /** The first finger went down. */
  start(touch: Touch): void;
  /** Another finger came or went, so that the middle has jumped. */
  regroup(touch: Touch): void;
  /** `before` is where the same fingers were at the last call. */
  move(touch: Touch, before: Touch): void;
  /** The last finger let go, at this velocity in pixels per second. */
  end(velocity: Point, time: number): void;
  /** The system took the fingers. */
  cancel(): void;
}

/**
 * Follows all fingers, or the mouse, on an element whose `touch-action` is `none`. Returns the function that stops
 * following.
 */
export function trackFingers(element: HTMLElement, handlers: FingerHandlers): () => void {
  const fingers = new Map<number, Point>();
  const listening = new AbortController();
  let velocity = new VelocityTracker();
  let last: Touch;

  const touchAt = (time: number): Touch => {
    const points = [...fingers.values()];
    const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;
    const focal = { x: mean(points.map(({ x }) => x)), y: mean(points.map(({ y }) => y)) };
    const spread = mean(points.map(({ x, y }) => Math.hypot(x - focal.x, y - focal.y)));
    return { focal, spread, count: points.length, time };
  };

  const regroup = (time: number) => {
    last = touchAt(time);
    velocity = new VelocityTracker();
    velocity.add(time, last.focal);
    return last;
  };

  const onDown = (event: PointerEvent) => {
    if (event.button !== 0) return;
    fingers.set(event.pointerId, { x: event.clientX, y: event.clientY });
    const touch = regroup(event.timeStamp);
    if (touch.count === 1) handlers.start(touch);
    else handlers.regroup(touch);
  };

  const onMove = (event: PointerEvent) => {
    if (!fingers.has(event.pointerId)) return;
    fingers.set(event.pointerId, { x: event.clientX, y: event.clientY });
    const before = last;
    last = touchAt(event.timeStamp);
    velocity.add(event.timeStamp, last.focal);
    handlers.move(last, before);
  };

  const onUp = (event: PointerEvent) => {
    if (!fingers.delete(event.pointerId)) return;
    if (fingers.size > 0) handlers.regroup(regroup(event.timeStamp));
    else handlers.end(velocity.at(event.timeStamp), event.timeStamp);
  };

  const onCancel = () => {
    if (fingers.size === 0) return;
    fingers.clear();
    handlers.cancel();
  };

  /** The browser's own menu for a finger that stays would take it away. */
  const onMenu = (event: PointerEvent) => event.pointerType === 'touch' && event.preventDefault();

  const { signal } = listening;
  element.addEventListener('pointerdown', onDown, { signal });
  element.addEventListener('contextmenu', onMenu, { signal });
  // A finger may leave the element, and what it touched may go. Capturing it would take clicks from buttons inside.
  window.addEventListener('pointermove', onMove, { signal });
  window.addEventListener('pointerup', onUp, { signal });
  window.addEventListener('pointercancel', onCancel, { signal });

  return () => listening.abort();
}
