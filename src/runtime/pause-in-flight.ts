import { isFlying, onceLanded } from './flight.ts';

/** Of the phone, in flights. One in twenty is none too many. */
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

  /** Tells the listeners where the view is now: somebody needs to know. */
  end = () => {
    if (!this.#callOff) return;
    this.#callOff();
    this.#callOff = undefined;
    delete this.#view.dataset.flying;
    this.#view.dispatchEvent(new Event('scroll'));
  };

  dispose() {
    this.#callOff?.();
    this.#view.removeEventListener('scroll', this.#follow);
  }

  readonly #follow = (event: Event) => {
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
