import { Broadcast } from '../broadcast.ts';

/** Whether a part of the screen can be seen: a covered page and a hidden tab can't, nor can anything in them. */
export class Activity {
  readonly #parent?: Activity;
  readonly #changes = new Broadcast<boolean>();
  readonly listen = this.#changes.listen;
  #visible: boolean;

  constructor(visible: boolean, parent?: Activity) {
    this.#visible = visible;
    this.#parent = parent;
  }

  get active(): boolean {
    return this.#visible && (this.#parent?.active ?? true);
  }

  show(visible: boolean) {
    if (visible === this.#visible) return;
    this.#visible = visible;
    if (this.#parent?.active ?? true) this.#changes.emit(visible);
  }

  /** Hears of what surrounds it from now on. */
  follow(): () => void {
    return this.#parent?.listen((active) => this.#visible && this.#changes.emit(active)) ?? (() => {});
  }
}
