import type { Motion } from './motion.ts';

/** Fast at first, then ever slower; from 0 to 1. */
export function easeOutCubic(share: number): number {
  return 1 - (1 - share) ** 3;
}

/** The way from one place to another in a fixed time, fast at first, whatever the finger did. */
export function tween({ from, to, seconds }: { from: number; to: number; seconds: number }): Motion {
  return {
    end: to,
    at(time) {
      const share = Math.min(1, time / seconds);
      return {
        position: from + (to - from) * easeOutCubic(share),
        velocity: ((to - from) * 3 * (1 - share) ** 2) / seconds,
        done: share === 1,
      };
    },
  };
}
