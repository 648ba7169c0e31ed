import { type Moment, runMotion } from '#runtime/gestures/motion.ts';
import { tween } from '#runtime/gestures/tween.ts';
import type { Point } from '#runtime/gestures/velocity.ts';

/** Media that fills the screen is dragged once the finger has gone this far. */
export const decidingDistance = 18;

/** Whether media dragged down this far closes when the finger lets go at this speed. */
export function closesAt(distance: number, speed: number, screenHeight: number): boolean {
  const isFar = distance >= Math.min(140, screenHeight * 0.22);
  const isThrown = distance > 36 && speed > 900;
  return (isFar || isThrown) && speed > -300;
}

interface DragToCloseOptions {
  media: HTMLElement;
  backdrop: HTMLElement;
  /** Goes at the first movement: what lies above the media. */
  overlay?: HTMLElement | undefined;
  /** Closes the page if it may be closed, and answers whether it was. */
  leave: () => Promise<boolean>;
}

/** Media that follows a finger downwards, shrinks, lets the screen beneath shine through, and is thrown away. */
export class DragToClose {
  readonly #options: DragToCloseOptions;
  #base: Point = { x: 0, y: 0 };
  #offset: Point = { x: 0, y: 0 };
  #isLeaving = false;
  #stopReturn: (() => Moment) | undefined;

  constructor(options: DragToCloseOptions) {
    this.#options = options;
  }

  /** The page is about to close: nothing follows the finger any more. */
  get isLeaving(): boolean {
    return this.#isLeaving;
  }

  /** A new finger takes the media where it is. */
  catch(): void {
    this.#stopReturn?.();
    this.#base = this.#offset;
  }

  /** `movement` counts from where the finger went down. */
  follow(movement: Point): void {
    if (this.#isLeaving) return;
    this.#show({ x: this.#base.x + movement.x, y: Math.max(0, this.#base.y + movement.y) });
  }

  /** Throws the media away if it is far or fast enough; `speed` is downwards, in pixels per second. */
  async release(speed: number): Promise<void> {
    if (this.#isLeaving) return;
    if (closesAt(this.#offset.y, speed, innerHeight)) {
      this.#isLeaving = true;
      if (await this.#options.leave()) return;
      this.#isLeaving = false;
    }
    this.putBack();
  }

  putBack(): void {
    const { x, y } = this.#offset;
    if (this.#isLeaving || (x === 0 && y === 0)) return;
    this.#stopReturn?.();
    this.#stopReturn = runMotion(tween({ from: 1, to: 0, seconds: 0.2 }), (share) =>
      this.#show({ x: x * share, y: y * share }),
    );
  }

  #show(offset: Point) {
    this.#offset = offset;
    const { media, backdrop, overlay } = this.#options;
    const progress = Math.min(1, offset.y / (innerHeight / 2));
    media.style.transform = `translate(${offset.x}px, ${offset.y}px) scale(${1 - progress / 4})`;
    backdrop.style.opacity = `${1 - progress}`;
    if (!overlay) return;
    overlay.style.opacity = `${Math.max(0, 1 - progress * 3)}`;
    overlay.inert = offset.y > 0;
  }
}
