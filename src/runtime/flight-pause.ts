import { isFlying, onceLanded } from './flight.ts';

/** Those of the phone while lists fly, beyond one in twenty. */
let lateFrames = 0;
let slowUntil = 0;

function noteFrame(ms: number) {
  lateFrames = Math.max(0, lateFrames + (ms > 25 ? 1 : -0.05));
  if (lateFrames < 4) return;
  lateFrames = 0;
  // What else it did may be over by then.
  slowUntil = performance.now() + 60_000;
}

/**
 * Keeps a view's movements from whoever begins to listen after this call while it flies, if the phone is too slow for
 * rows that come and go at that speed. Meanwhile the view has `data-flying`.
 */
export class FlightPause {
  readonly #view: HTMLElement;
  #callOff: (() => void) | undefined;
  #lastAt = 0;

  constructor(view: HTMLElement) {
    this.#view = view;
    view.addEventListener('scroll', this.#follow, { passive: true });
  }

  /** Tells the listeners where the view is now: it has landed, or somebody needs to know. */
  readonly end = () => {
    if (this.#forget()) this.#view.dispatchEvent(new Event('scroll'));
  };

  dispose() {
    this.#forget();
    this.#view.removeEventListener('scroll', this.#follow);
  }

  /** Returns whether there was a pause. */
  #forget(): boolean {
    if (!this.#callOff) return false;
    this.#callOff();
    this.#callOff = undefined;
    delete this.#view.dataset.flying;
    return true;
  }

  readonly #follow = (event: Event) => {
    // The event of `end` is for the others.
    if (!event.isTrusted) return;
    const ms = event.timeStamp - this.#lastAt;
    this.#lastAt = event.timeStamp;
    if (event.target !== this.#view || !isFlying()) return;
    if (!this.#callOff) noteFrame(ms);
    if (performance.now() > slowUntil) return;
    event.stopImmediatePropagation();
    if (this.#callOff) return;
    this.#view.dataset.flying = '';
    this.#callOff = onceLanded(this.end);
  };
}
