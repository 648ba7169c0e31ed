import { Broadcast } from '#runtime/broadcast.ts';
import { type Moment, runMotion } from '#runtime/gestures/motion.ts';
import { spring } from '#runtime/gestures/spring.ts';

/** The finger is faster than this, in pixels per second, when it means to turn the page and not to stay. */
const turningSpeed = 80;

/** In pixels: what is nearer to its place has arrived. */
const visibleWay = 8;

/**
 * Pages side by side, each as wide as the screen. The pager takes no touches itself: what lies on the pages decides
 * whether a movement turns them, and passes it on.
 */
export class Pager {
  readonly pageCount: number;
  #position: number;
  #width = 1;
  #stopSpring: (() => Moment) | undefined;
  readonly #movements = new Broadcast();
  /** Hears every movement until the returned function is called. */
  readonly listen = this.#movements.listen;

  constructor(pageCount: number, firstPage: number) {
    this.pageCount = pageCount;
    this.#position = Math.min(this.#lastPage, Math.max(0, firstPage));
  }

  /** In pages: 1.5 shows half of the second page and half of the third. */
  get position(): number {
    return this.#position;
  }

  /** The page that most of the screen shows. */
  get page(): number {
    return Math.min(this.#lastPage, Math.max(0, Math.round(this.#position)));
  }

  /** The screen's width in pixels, which fingers are measured by. */
  set width(pixels: number) {
    this.#width = pixels;
  }

  /** Whether a page is left on the side that appears when the finger moves by `step`. */
  hasPageFor(step: number): boolean {
    return step < 0 ? this.#position < this.#lastPage : this.#position > 0;
  }

  /** Whether no page has arrived yet, as far as one can see. */
  get isTurning(): boolean {
    return Math.abs(this.#position - this.page) * this.#width > visibleWay;
  }

  /** Stops on the spot, under the finger. */
  catch(): void {
    this.#stopSpring?.();
  }

  /** How far the pages have moved since they stood at `position`, in pixels as the finger counts them. */
  movedSince(position: number): number {
    return (position - this.#position) * this.#width;
  }

  /** Moves the pages with the finger; beyond the first and the last one they follow ever less. */
  drag(step: number): void {
    this.catch();
    const way = -step / this.#width;
    const beyond = this.#position - Math.min(this.#lastPage, Math.max(0, this.#position));
    const pullsAway = beyond * way > 0 || (beyond === 0 && !this.hasPageFor(step));
    this.#show(this.#position + (pullsAway ? way * 0.52 * (1 - Math.abs(beyond)) ** 2 : way));
  }

  /** Comes to rest on a page; `velocity` is that of the finger, in pixels per second. */
  release(velocity = 0): void {
    this.catch();
    const lean = Math.abs(velocity) > turningSpeed ? -Math.sign(velocity) / 2 : 0;
    this.#moveTo(Math.round(this.#position + lean), velocity);
  }

  /** Shows the next page, or with -1 the one before. */
  turn(step: 1 | -1): void {
    this.catch();
    this.#moveTo(this.page + step);
  }

  #moveTo(page: number, velocity = 0) {
    const to = Math.min(this.#lastPage, Math.max(0, page));
    if (to === this.#position) return;
    const way = { from: this.#position, to, velocity: -velocity / this.#width };
    this.#stopSpring = runMotion(spring({ ...way, stiffness: 200, precision: 0.001 }), (position) =>
      this.#show(position),
    );
  }

  get #lastPage() {
    return this.pageCount - 1;
  }

  #show(position: number) {
    this.#position = position;
    this.#movements.emit();
  }
}
