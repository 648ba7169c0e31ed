import type { Touch } from '#runtime/gestures/fingers.ts';
import { fling } from '#runtime/gestures/fling.ts';
import { type Moment, runMotion } from '#runtime/gestures/motion.ts';
import { tween } from '#runtime/gestures/tween.ts';
import type { Point } from '#runtime/gestures/velocity.ts';
import {
  boundedZoom,
  largestScale,
  type PhotoRoom,
  scaledAround,
  unzoomed,
  type Zoom,
} from './photo-zoom.ts';

const doubleTapScale = 2.5;

/** A photo that fingers pinch and push about, and that never leaves its room. */
export class ZoomedPhoto {
  readonly #measure: () => PhotoRoom;
  readonly #draw: (zoom: Zoom) => void;
  #zoom = unzoomed;
  #stops: (() => Moment)[] = [];
  /** The zoom of a double tap plays to its end: a tap that stopped it would leave the photo half-way. */
  #isToggling = false;

  constructor(measure: () => PhotoRoom, draw: (zoom: Zoom) => void) {
    this.#measure = measure;
    this.#draw = draw;
  }

  get isZoomed(): boolean {
    return this.#zoom.scale > 1.01;
  }

  /** Stops on the spot, under the finger. */
  catch(): void {
    if (!this.#isToggling) this.#stop();
  }

  /** Follows the fingers from one place to the next, and returns how much of the sideways movement had no room. */
  follow(from: Touch, to: Touch): number {
    if (this.#isToggling) return 0;
    const growth = from.spread > 0 && to.spread > 0 ? to.spread / from.spread : 1;
    const scale = Math.min(largestScale, Math.max(1, this.#zoom.scale * growth));
    const scaled = scaledAround(from.focal, this.#zoom, scale);
    return this.#show({
      scale,
      x: scaled.x + to.focal.x - from.focal.x,
      y: scaled.y + to.focal.y - from.focal.y,
    });
  }

  push(x: number): void {
    this.#show({ ...this.#zoom, x: this.#zoom.x + x });
  }

  /** Glides on after the finger let go at this velocity. */
  fling(velocity: Point): void {
    if (this.#isToggling) return;
    const { x, y } = this.#zoom;
    this.#stops = [
      runMotion(fling({ from: x, velocity: velocity.x }), (position) =>
        this.#show({ ...this.#zoom, x: position }),
      ),
      runMotion(fling({ from: y, velocity: velocity.y }), (position) =>
        this.#show({ ...this.#zoom, y: position }),
      ),
    ];
  }

  /** What a double tap does: zooms in on the finger, or back out. */
  toggle(focal: Point): void {
    this.#stop();
    this.#isToggling = true;
    const start = this.#zoom;
    const way = { from: start.scale, to: this.isZoomed ? 1 : doubleTapScale, seconds: 0.25 };
    const draw = (scale: number) => this.#show(scaledAround(focal, start, scale));
    this.#stops = [
      runMotion(tween(way), draw, () => {
        this.#isToggling = false;
      }),
    ];
  }

  reset(): void {
    this.#stop();
    if (this.#zoom !== unzoomed) this.#show(unzoomed);
  }

  /** The room has changed. */
  keepWithin(): void {
    if (this.#zoom !== unzoomed) this.#show(this.#zoom);
  }

  #stop() {
    for (const stop of this.#stops) stop();
    this.#stops = [];
    this.#isToggling = false;
  }

  #show(wanted: Zoom): number {
    this.#zoom = boundedZoom(wanted, this.#measure());
    this.#draw(this.#zoom);
    return this.#zoom === unzoomed ? 0 : wanted.x - this.#zoom.x;
  }
}
