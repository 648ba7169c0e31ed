import type { Motion } from './motion.ts';

interface SpringOptions {
  from: number;
  to: number;
  /** In units of the position per second. */
  velocity?: number;
  stiffness?: number;
  /** For a mass of 1. Left out, the spring comes to rest as fast as it can without swinging over. */
  damping?: number;
  /** The distance that nobody sees any more: half a pixel unless the position is counted in something else. */
  precision?: number;
}

/** The way of a spring from one place to another, taking over the velocity of the finger that let go. */
export function spring(options: SpringOptions): Motion {
  const { from, to, velocity = 0, stiffness = 300, precision = 0.5 } = options;
  const frequency = Math.sqrt(stiffness);
  const decay = Math.min((options.damping ?? Infinity) / 2, frequency);
  const swing = Math.sqrt(Math.max(0, stiffness - decay ** 2));
  const distance = from - to;
  const push = velocity + decay * distance;

  return {
    end: to,
    at(seconds) {
      const fading = Math.exp(-decay * seconds);
      const wave = Math.cos(swing * seconds);
      // Without a swing the sine's share turns into the straight line that it starts as.
      const rise = swing > 0 ? Math.sin(swing * seconds) / swing : seconds;
      const offset = fading * (distance * wave + push * rise);
      const speed = fading * (push * wave - distance * swing ** 2 * rise) - decay * offset;
      return {
        position: to + offset,
        velocity: speed,
        done: Math.abs(offset) < precision && Math.abs(speed) < precision * frequency,
      };
    },
  };
}
