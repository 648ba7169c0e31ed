import { fling } from '#runtime/gestures/fling.ts';
import { type Moment, type Motion, runMotion } from '#runtime/gestures/motion.ts';
import { spring } from '#runtime/gestures/spring.ts';

interface WheelView {
  draw: (position: number) => void;
  /** The row that the wheel will stay on has come to the middle. */
  arrived: (row: number) => void;
}

/**
 * How a wheel turns: it follows the finger, spins on when it is thrown, and always comes to rest on a row. Positions
 * count in rows, velocities in rows per second.
 */
export class WheelMotion {
  #view: WheelView | undefined;
  #lastRow: number;
  #position: number;
  #isTurning = false;
  /** The row that it turns to, while that is known. */
  #target: number | undefined;
  #stop: () => Moment = () => ({ position: this.#position, velocity: 0, done: true });

  constructor(row: number, lastRow: number) {
    this.#position = row;
    this.#lastRow = lastRow;
  }

  /** Shows the wheel from now on. */
  connect(view: WheelView): void {
    this.#view = view;
    view.draw(this.#position);
  }

  get position(): number {
    return this.#position;
  }

  /** The row in the middle. */
  get row(): number {
    return this.#within(Math.round(this.#position));
  }

  /** Stops it where it is, as a finger does. Answers whether it was turning. */
  hold(): boolean {
    const wasTurning = this.#isTurning;
    this.#stop();
    this.#isTurning = false;
    this.#target = undefined;
    return wasTurning;
  }

  /** Sets how many rows there are now. */
  setLastRow(lastRow: number): void {
    if (lastRow === this.#lastRow) return;
    this.#lastRow = lastRow;
    // It may be on its way to a row that is gone.
    if (this.#isTurning) this.turnTo(this.row);
  }

  /** Places it there at once. Beyond the ends it gives way less and less. */
  place(position: number): void {
    this.hold();
    const end = this.#within(position);
    this.#draw(end + Math.atan((position - end) / 2));
  }

  /** Turns to a row, taking over a velocity. */
  turnTo(row: number, velocity = 0): void {
    const to = this.#within(row);
    let hasArrived = false;
    const draw = (position: number) => {
      this.#draw(position);
      if (hasArrived || this.row !== to) return;
      hasArrived = true;
      this.#view?.arrived(to);
    };
    this.#run(spring({ from: this.#position, to, velocity, precision }), draw, () => {
      this.#isTurning = false;
    });
    this.#target = to;
  }

  /** Turns on by so many rows, from the one that it is on its way to: no quick press of a key gets lost. */
  turnOn(rows: number): void {
    this.turnTo((this.#target ?? this.row) + rows);
  }

  /** Lets it go at a velocity. */
  release(velocity: number) {
    const from = this.#position;
    const free = fling({ from, velocity, remaining });
    const natural = Math.round(free.end);
    const target = this.#within(natural);
    const direction = Math.sign(velocity);
    const way = (target - from) * direction;
    // Thrown from beyond the last row, it would go on into the void.
    if (way <= 0) return this.turnTo(target);
    if (way < 0.5) return this.turnTo(target, velocity);

    // Thrown a little harder or softer it ends on a row by itself; beyond the last row it shall bounce.
    const fitted = target === natural ? (velocity * (target - from)) / (free.end - from) : velocity;
    this.#run(fling({ from, velocity: fitted, remaining, precision }), (position) => {
      this.#draw(position);
      // The last step is up to a spring, or the wheel would creep into its row.
      if ((target - position) * direction < 0.5) this.turnTo(target, this.#stop().velocity);
    });
  }

  #run(motion: Motion, draw: (position: number) => void, ended?: () => void): void {
    this.hold();
    this.#isTurning = true;
    this.#stop = runMotion(motion, draw, ended);
  }

  #draw = (position: number): void => {
    this.#position = position;
    this.#view?.draw(position);
  };

  #within(row: number): number {
    // A wheel without rows rests where its first one would be.
    return Math.max(Math.min(row, this.#lastRow), 0);
  }
}

/** In rows: nobody sees half a pixel. */
const precision = 0.01;

/** It slows down sooner than a page that is thrown: nobody waits for the last rows to creep by. */
const remaining = 0.05;
