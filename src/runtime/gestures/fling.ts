import type { Motion } from './motion.ts';

interface FlingOptions {
  from: number;
  /** In units of the position per second. */
  velocity: number;
  /** The share of its velocity that is left after a second. */
  remaining?: number;
  /** The velocity that nobody sees any more. */
  precision?: number;
}

/** The way of something thrown that slows down by itself. `end` says beforehand where it will stop. */
export function fling({ from, velocity, remaining = 0.135, precision = 10 }: FlingOptions): Motion {
  const decay = -Math.log(remaining);
  return {
    end: from + velocity / decay,
    at(seconds) {
      const left = velocity * Math.exp(-decay * seconds);
      return { position: from + (velocity - left) / decay, velocity: left, done: Math.abs(left) < precision };
    },
  };
}
