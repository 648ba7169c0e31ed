import { type Point, VelocityTracker } from './velocity.ts';

export interface DragHandlers {
  /**
   * Says whose movement this is, as soon as it can tell: `true` takes the drag, `false` leaves it to others,
   * `undefined` waits for more. Unless `touch-action` forbids it, the browser scrolls with a finger that nobody has
   * claimed within some 15 pixels.
   */
  claims(movement: Point, event: PointerEvent): boolean | undefined;
  /** `movement` counts from where the finger went down. */
  move(movement: Point, event: PointerEvent): void;
  /** The finger let go, at this velocity in pixels per second. */
  end(velocity: Point): void;
  /** The drag came to nothing: the system took the finger, or a second one went down. */
  cancel(): void;
}

/** Follows one finger, or the mouse, over `element`. Returns the function that stops following. */
export function trackDrag(element: HTMLElement, handlers: DragHandlers): () => void {
  let drag: { pointer: number; from: Point; velocity: VelocityTracker; claimed: boolean } | undefined;
  const listening = new AbortController();
  const on = <K extends keyof HTMLElementEventMap>(
    type: K,
    listener: (event: HTMLElementEventMap[K]) => void,
    options?: AddEventListenerOptions,
  ) => element.addEventListener(type, listener, { signal: listening.signal, ...options });

  const giveUp = () => {
    const wasClaimed = drag?.claimed;
    drag = undefined;
    if (wasClaimed) handlers.cancel();
  };

  on('pointerdown', (event) => {
    if (drag) return giveUp();
    if (!event.isPrimary || event.button !== 0) return;
    drag = {
      pointer: event.pointerId,
      from: { x: event.clientX, y: event.clientY },
      velocity: new VelocityTracker(),
      claimed: false,
    };
    drag.velocity.add(event.timeStamp, drag.from);
  });

  on('pointermove', (event) => {
    if (event.pointerId !== drag?.pointer) return;
    const movement = { x: event.clientX - drag.from.x, y: event.clientY - drag.from.y };
    drag.velocity.add(event.timeStamp, { x: event.clientX, y: event.clientY });
    if (!drag.claimed) {
      const claimed = handlers.claims(movement, event);
      if (claimed === false) drag = undefined;
      if (!claimed || !drag) return;
      drag.claimed = true;
      element.setPointerCapture(event.pointerId);
    }
    handlers.move(movement, event);
  });

  on('pointerup', (event) => {
    if (event.pointerId !== drag?.pointer) return;
    const { claimed, velocity } = drag;
    drag = undefined;
    if (!claimed) return;
    swallowClick(element);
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

/** Letting go of what was dragged is no click on it. The click, if there is one, follows at once. */
function swallowClick(element: HTMLElement): void {
  const swallow = (event: Event) => {
    event.stopPropagation();
    event.preventDefault();
  };
  element.addEventListener('click', swallow, { capture: true, once: true });
  setTimeout(() => element.removeEventListener('click', swallow, { capture: true }));
}
