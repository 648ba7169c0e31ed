import { scrollToEnd } from './glide.ts';

/** Keeps somebody at the end of a view who is near it, whatever is added or grows there. */
export class EndKeeper {
  readonly #view: HTMLElement;
  #isNear = true;
  /** To the end, in pixels, where the view was scrolled to last. */
  #way = 0;
  #isGliding = false;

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
    if (this.#isGliding) return;
    this.#way = Math.max(0, this.distance);
    this.#isNear = this.#way <= 120;
  }

  /** Something has another size. Whoever is on their way up isn't pulled back, only kept where they are. */
  stay() {
    if (this.#isNear && !this.#isGliding) this.#view.scrollTop += this.distance - this.#way;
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
