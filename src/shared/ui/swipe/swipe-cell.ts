import { trackDrag } from '#runtime/gestures/drag.ts';
import { type Moment, runMotion } from '#runtime/gestures/motion.ts';
import { spring } from '#runtime/gestures/spring.ts';
import type { SwipeActionGroup } from './corvane-swipe-action-group.tsx';

const flingSpeed = 420;
const opensFrom = 0.45;
const fastestStart = 8;
const unseen = 0.001;

interface SwipeCellOptions {
  /** The way in pixels from closed to open. */
  width: number;
  group?: SwipeActionGroup | undefined;
  /** A cell without one neither closes the others of its group nor is known to them. */
  id?: unknown;
}

/** How far a cell is open, from 0 to 1: under the finger, springing by itself, and among the others of its group. */
export class SwipeCell {
  readonly #options: SwipeCellOptions;
  #draw: (value: number) => void = () => {};
  #value = 0;
  #stopSpring: (() => Moment) | undefined;

  constructor(options: SwipeCellOptions) {
    this.#options = options;
  }

  get isOpen(): boolean {
    return this.#value > unseen;
  }

  /** Draws the cell, and closes it when another one opens, until the returned function is called. */
  connect(draw: (value: number) => void): () => void {
    const { group, id } = this.#options;
    this.#draw = draw;
    draw(this.#value);
    const stopListening = group?.listen(() => {
      if (group.openCell !== id && this.isOpen) this.#springTo(0);
    });
    return () => {
      stopListening?.();
      this.#stopSpring?.();
      this.#leaveGroup();
    };
  }

  /** Lets a finger on `row` move the cell, until the returned function is called. */
  follow(row: HTMLElement): () => void {
    const { width } = this.#options;
    let start = 0;
    return trackDrag(row, {
      claims: ({ x, y }) => {
        if (Math.abs(x) <= Math.abs(y)) return false;
        this.#claimGroup();
        start = this.#value + x / width;
        return true;
      },
      move: ({ x }) => {
        this.#stopSpring?.();
        this.#show(start - x / width);
      },
      end: ({ x }) => this.#release(x),
      cancel: () => this.close(),
    });
  }

  open(velocity = 0): void {
    this.#claimGroup();
    this.#springTo(1, velocity);
  }

  close(velocity = 0): void {
    this.#springTo(0, velocity);
    this.#leaveGroup();
  }

  #release(velocity: number) {
    const opens = Math.abs(velocity) >= flingSpeed ? velocity < 0 : this.#value >= opensFrom;
    if (opens) this.open(velocity);
    else this.close(velocity);
  }

  #claimGroup() {
    const { group, id } = this.#options;
    if (group && id !== undefined) group.openCell = id;
  }

  #leaveGroup() {
    const { group, id } = this.#options;
    if (group && group.openCell === id) group.openCell = undefined;
  }

  /** `velocity` is that of the finger, in pixels per second. */
  #springTo(end: 0 | 1, velocity = 0) {
    this.#stopSpring?.();
    if (Math.abs(end - this.#value) < unseen) return;
    const start = Math.min(fastestStart, Math.max(-fastestStart, -velocity / this.#options.width));
    const way = { from: this.#value, to: end, velocity: start, precision: unseen };
    this.#stopSpring = runMotion(spring({ ...way, stiffness: 500, damping: 42 }), (value) =>
      this.#show(value),
    );
  }

  #show(value: number) {
    this.#value = Math.min(1, Math.max(0, value));
    this.#draw(this.#value);
  }
}
