import { nextFrame } from '#runtime/frames.ts';
import { scrollToEnd } from './glide.ts';

/** Keeps somebody at the end of a view who is near it, whatever is added or grows there. */
export class EndKeeper {
  readonly #view: HTMLElement;
  #isNear = true;
  /** To the end, in pixels, where the view was scrolled to last. */
  #way = 0;
  /** Where the view was put last, until somebody scrolls it. */
  #placed: number | undefined;
  #isGliding = false;
  #rowsChange: symbol | undefined;

  constructor(view: HTMLElement) {
    this.#view = view;
  }

  /** In pixels. */
  get distance(): number {
    const { scrollHeight, clientHeight, scrollTop } = this.#view;
    return scrollHeight - clientHeight - scrollTop;
  }

  /** Before the last change, if something has changed since the view was scrolled. */
  get isNear(): boolean {
    return this.#isNear;
  }

  /** The view was scrolled. */
  scrolled() {
    // Told of its own step, it may have another size by now: while a panel slides in, that is no way that somebody went.
    if (this.#isGliding || this.#rowsChange || this.#view.scrollTop === this.#placed) return;
    this.#placed = undefined;
    this.#way = Math.max(0, this.distance);
    this.#isNear = this.#way <= 120;
  }

  /** Others come or go. Until they have their places, the view moves by itself, and that is no way that somebody went. */
  async rowsChanged() {
    const change = Symbol();
    this.#rowsChange = change;
    await nextFrame();
    await nextFrame();
    if (this.#rowsChange === change) this.#rowsChange = undefined;
  }

  /** Something has another size. Whoever is on their way up isn't pulled back, only kept where they are. */
  stay() {
    if (!this.#isNear || this.#isGliding) return;
    this.#view.scrollTop += this.distance - this.#way;
    this.#placed = this.#view.scrollTop;
  }

  async go({ animate = false } = {}) {
    this.#isNear = true;
    this.#way = 0;
    if (!animate) return this.stay();
    if (this.#isGliding) return;
    this.#isGliding = true;
    const hasArrived = await scrollToEnd(this.#view);
    this.#isGliding = false;
    // A row that has just come in may grow only now.
    if (hasArrived) this.stay();
    else this.scrolled();
  }
}
