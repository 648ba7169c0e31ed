import type { FingerHandlers, Touch } from '#runtime/gestures/fingers.ts';
import type { Point } from '#runtime/gestures/velocity.ts';
import { type DragToClose, decidingDistance } from './drag-to-close.ts';
import type { Pager } from './pager.ts';
import type { ZoomedPhoto } from './zoomed-photo.ts';

/** What the fingers mean, from the first one down to the last one up. */
type Meaning = 'undecided' | 'paging' | 'zooming' | 'dismissing' | 'ignored';

/** What a movement means on a photo that isn't zoomed. Sideways shows sooner than downwards. */
export function meaningOf({ x, y }: Point): Meaning {
  const isFar = Math.hypot(x, y) > decidingDistance;
  const isClearlySideways = Math.abs(x) >= 8 && Math.abs(x) > 2 * Math.abs(y);
  if (Math.abs(x) > Math.abs(y) && (isClearlySideways || isFar)) return 'paging';
  if (!isFar) return 'undecided';
  return y > 0 ? 'dismissing' : 'ignored';
}

const longPressTime = 500;
const doubleTapTime = 300;
const doubleTapDistance = 100;

interface GalleryGestureParts {
  pager: Pager;
  photo: Pick<ZoomedPhoto, 'isZoomed' | 'catch' | 'follow' | 'push' | 'fling' | 'toggle'>;
  closing: Pick<DragToClose, 'isLeaving' | 'catch' | 'follow' | 'release' | 'putBack'>;
  onLongPress?: (() => void) | undefined;
}

/**
 * Decides for every touch on a photo whose it is: the pager's, which turns to the next photo, the photo's own, which
 * is pinched and pushed about, or the way out, since a photo that is thrown down closes the viewer. A zoomed photo
 * that has no room left on the side hands the rest of the movement to the pager, and takes it back when the finger
 * returns.
 */
export class GalleryGesture implements FingerHandlers {
  readonly #parts: GalleryGestureParts;
  #meaning: Meaning = 'ignored';
  #start: Touch = nowhere;
  #last: Touch = nowhere;
  /** Where the pager stood when the zoomed photo handed the movement over to it. */
  #handedOverAt: number | undefined;
  #isPinched = false;
  #lastTap: Touch | undefined;
  #longPress: ReturnType<typeof setTimeout> | undefined;

  constructor(parts: GalleryGestureParts) {
    this.#parts = parts;
  }

  start(touch: Touch): void {
    const { pager, photo, closing, onLongPress } = this.#parts;
    photo.catch();
    closing.catch();
    this.#start = touch;
    this.#last = touch;
    this.#handedOverAt = undefined;
    this.#isPinched = false;
    this.#meaning = photo.isZoomed ? 'zooming' : 'undecided';
    if (pager.isTurning) {
      // Whatever lies beneath the finger: it caught the pages on their way.
      pager.catch();
      this.#meaning = 'paging';
      return;
    }
    if (!onLongPress) return;
    this.#longPress = setTimeout(() => {
      this.#giveUp('ignored');
      onLongPress();
    }, longPressTime);
  }

  regroup(): void {
    if (this.#isPinched) return;
    this.#isPinched = true;
    this.#giveUp('zooming');
  }

  move(touch: Touch, before: Touch): void {
    this.#last = touch;
    const movement = wayBetween(this.#start, touch);
    if (Math.hypot(movement.x, movement.y) > decidingDistance) clearTimeout(this.#longPress);
    if (this.#parts.closing.isLeaving) return;

    if (this.#meaning === 'zooming') this.#moveZoomed(before, touch);
    else if (this.#meaning === 'paging') this.#turnPage(wayBetween(before, touch).x);
    else if (this.#meaning === 'undecided') this.#decide(movement);
    if (this.#meaning === 'dismissing') this.#parts.closing.follow(movement);
  }

  end(velocity: Point, time: number): void {
    const { pager, photo, closing } = this.#parts;
    clearTimeout(this.#longPress);
    if (this.#meaning === 'paging') pager.release(velocity.x);
    if (this.#meaning === 'dismissing') void closing.release(velocity.y);
    else closing.putBack();
    if (this.#isTap(time)) this.#tap({ ...this.#last, time });
    else if (this.#meaning === 'zooming' && !this.#isPinched) photo.fling(velocity);
    // The next finger may be another photo's.
    this.#meaning = 'ignored';
  }

  cancel(): void {
    this.#giveUp('ignored');
  }

  /** Nobody's movement from here on but that of `meaning`: what was under way goes back to its place. */
  #giveUp(meaning: Meaning) {
    const { pager, closing } = this.#parts;
    clearTimeout(this.#longPress);
    if (this.#meaning === 'paging') pager.release();
    closing.putBack();
    this.#handedOverAt = undefined;
    this.#meaning = meaning;
  }

  #decide(movement: Point) {
    this.#meaning = meaningOf(movement);
    // The page catches up with the finger at once.
    if (this.#meaning === 'paging') this.#startPaging(movement.x);
  }

  #startPaging(step: number) {
    const { pager, closing } = this.#parts;
    closing.putBack();
    this.#meaning = 'paging';
    pager.drag(step);
  }

  #moveZoomed(before: Touch, touch: Touch) {
    const { pager, photo } = this.#parts;
    const step = wayBetween(before, touch);
    const leftOver = photo.follow(before, touch);
    if (this.#isPinched || Math.abs(leftOver) < 0.01 || Math.abs(step.x) <= Math.abs(step.y)) return;
    if (!pager.hasPageFor(leftOver)) return;
    this.#handedOverAt = pager.position;
    this.#startPaging(leftOver);
  }

  #turnPage(step: number) {
    const { pager, photo } = this.#parts;
    if (this.#handedOverAt !== undefined) {
      const moved = pager.movedSince(this.#handedOverAt);
      if (moved * step < 0 && Math.abs(moved) <= Math.abs(step)) {
        pager.drag(-moved);
        this.#giveUp('zooming');
        photo.push(step + moved);
        return;
      }
    }
    pager.drag(step);
  }

  #isTap(time: number) {
    const { x, y } = wayBetween(this.#start, this.#last);
    const isShort = time - this.#start.time < doubleTapTime && Math.hypot(x, y) < decidingDistance;
    return isShort && !this.#isPinched && (this.#meaning === 'undecided' || this.#meaning === 'zooming');
  }

  #tap(tap: Touch) {
    const first = this.#lastTap;
    this.#lastTap = tap;
    if (!first || this.#start.time - first.time > doubleTapTime) return;
    const { x, y } = wayBetween(first, tap);
    if (Math.hypot(x, y) > doubleTapDistance) return;
    this.#lastTap = undefined;
    this.#parts.photo.toggle(tap.focal);
  }
}

const nowhere: Touch = { focal: { x: 0, y: 0 }, spread: 0, count: 0, time: 0 };

function wayBetween(from: Touch, to: Touch): Point {
  return { x: to.focal.x - from.focal.x, y: to.focal.y - from.focal.y };
}
