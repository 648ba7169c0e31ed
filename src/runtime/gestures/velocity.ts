export interface Point {
  x: number;
  y: number;
}

interface Sample extends Point {
  time: number;
}

const horizon = 100;
const restingAfter = 40;

/** Measures how fast a finger moved when it let go, from its movements in the last tenth of a second. */
export class VelocityTracker {
  #samples: Sample[] = [];

  /** `time` in milliseconds, as events carry it. */
  add(time: number, { x, y }: Point): void {
    this.#samples = [...this.#samples.filter((sample) => time - sample.time <= horizon), { time, x, y }];
  }

  /** In pixels per second. A finger that rested before it was lifted has none. */
  at(time: number): Point {
    const last = this.#samples.at(-1);
    if (!last || time - last.time > restingAfter) return { x: 0, y: 0 };
    return { x: this.#slope((sample) => sample.x), y: this.#slope((sample) => sample.y) };
  }

  /** The straight line that lies closest to all samples: a single shaky one hardly turns it. */
  #slope(place: (sample: Sample) => number): number {
    const samples = this.#samples;
    const mean = (value: (sample: Sample) => number) =>
      samples.reduce((sum, sample) => sum + value(sample), 0) / samples.length;
    const meanTime = mean((sample) => sample.time);
    const meanPlace = mean(place);
    const spread = mean((sample) => (sample.time - meanTime) ** 2);
    if (spread === 0) return 0;
    return (mean((sample) => (sample.time - meanTime) * (place(sample) - meanPlace)) / spread) * 1000;
  }
}
