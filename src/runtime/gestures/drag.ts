import { type Point, VelocityTracker } from './velocity.ts';

/**
 * A tap may tremble by this many pixels. Phones scroll with a finger that nobody has claimed from 8 pixels on, unless
 * `touch-action` forbids it.
 */
const tapReach = 7;

interface DragHandlers {
  /** A finger went down. Answers whether it caught something that was moving, and so takes the drag at once. */
  catches?(): boolean;
  /**
   * Says whose movement this is, as soon as it can tell: `true` takes the drag, `false` leaves it to others,
   * `undefined` waits for more. It isn't asked about taps.
   */
  claims(movement: Point, event: PointerEvent): boolean | undefined;
  /** `movement` counts from where the finger went down. */
  move(movement: Point, event: PointerEvent): void;
  /** The finger let go, at this velocity in pixels per second. */
  end(velocity: Point): void;
  /** The drag came to nothing: the system took the finger, or a second one went down. */
  cancel(): void;
}

interface DragOptions {
  /** Comes before whatever inside `element` follows the finger as well, and takes what it claims away from that. */
  readonly isFirst?: boolean;
}

/** Follows one finger, or the mouse, over `element`. Returns the function that stops following. */
export function trackDrag(
  element: HTMLElement,
  handlers: DragHandlers,
  { isFirst = false }: DragOptions = {},
): () => void {
  let drag: { pointer: number; from: Point; velocity: VelocityTracker; claimed: boolean } | undefined;
  const listening = new AbortController();
  const on = <K extends keyof HTMLElementEventMap>(
    type: K,
    listener: (event: HTMLElementEventMap[K]) => void,
    options?: AddEventListenerOptions,
  ) => element.addEventListener(type, listener, { signal: listening.signal, capture: isFirst, ...options });

  const giveUp = () => {
    const wasClaimed = drag?.claimed;
    drag = undefined;
    if (wasClaimed) handlers.cancel();
  };

  on('pointerdown', (event) => {
    // Only the first finger on a screen is a primary one: with it, whatever was before is over.
    const isSecond = drag !== undefined && !event.isPrimary;
    giveUp();
    if (isSecond || event.button !== 0) return;
    const claimed = handlers.catches?.() ?? false;
    drag = {
      pointer: event.pointerId,
      from: { x: event.clientX, y: event.clientY },
      velocity: new VelocityTracker(),
      claimed,
    };
    drag.velocity.add(event.timeStamp, drag.from);
    if (claimed) element.setPointerCapture(event.pointerId);
  });

  on('pointermove', (event) => {
    if (event.pointerId !== drag?.pointer) return;
    // A mouse that was let go elsewhere comes back without its button.
    if (event.buttons === 0) return giveUp();
    const movement = { x: event.clientX - drag.from.x, y: event.clientY - drag.from.y };
    drag.velocity.add(event.timeStamp, { x: event.clientX, y: event.clientY });
    if (!drag.claimed) {
      if (Math.hypot(movement.x, movement.y) < tapReach) return;
      const claimed = handlers.claims(movement, event);
      if (claimed === false) drag = undefined;
      if (!claimed || !drag) return;
      drag.claimed = true;
      element.setPointerCapture(event.pointerId);
    }
    if (isFirst) event.stopPropagation();
    handlers.move(movement, event);
  });

  on('pointerup', (event) => {
    if (event.pointerId !== drag?.pointer) return;
    const { claimed, velocity } = drag;
    drag = undefined;
    if (!claimed) return;
    swallowClick(event.pointerId);
    handlers.end(velocity.at(event.timeStamp));
  });

  on('pointercancel', (event) => {
    if (event.pointerId === drag?.pointer) giveUp();
  });

  // A claimed finger must not scroll the page as well; it arrives here after its `pointermove`.
  on('touchmove', (event) => drag?.claimed && event.cancelable && event.preventDefault(), { passive: false });

  return () => {
    listening.abort();
    giveUp();
  };
}

/**
 * Letting go of what was dragged is no click on it. The click may come late, or never. It is caught at the window:
 * React handles it before the element does.
 */
function swallowClick(pointer: number): void {
  const waiting = new AbortController();
  const options = { capture: true, signal: waiting.signal };
  const swallow = (event: PointerEvent) => {
    if (event.pointerId !== pointer) return;
    event.stopPropagation();
    event.preventDefault();
  };
  window.addEventListener('click', swallow, options);
  window.addEventListener('pointerdown', () => waiting.abort(), options);
}
