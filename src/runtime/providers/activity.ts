/** Whether a part of the screen can be seen: a covered page and a hidden tab can't, nor can anything in them. */
export class Activity {
  readonly #parent?: Activity;
  readonly #listeners = new Set<(active: boolean) => void>();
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
    if (this.#parent?.active ?? true) this.#tell(visible);
  }

  listen(listener: (active: boolean) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** Hears of what surrounds it from now on. */
  follow(): () => void {
    return this.#parent?.listen((active) => this.#visible && this.#tell(active)) ?? (() => {});
  }

  #tell(active: boolean) {
    for (const listener of [...this.#listeners]) listener(active);
  }
}
