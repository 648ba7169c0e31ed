import { everyFrame } from '../frames.ts';
import { wantsLessMotion } from './less-motion.ts';

export interface Moment {
  position: number;
  /** In units of the position per second. */
  velocity: number;
  /** Nothing moves visibly from here on. */
  done: boolean;
}

/** How something moves by itself once it is let go: a spring, a fling. */
export interface Motion {
  /** Where it comes to rest. */
  readonly end: number;
  at(seconds: number): Moment;
}

/**
 * Draws a motion frame by frame, `end` last. Returns the function that stops it where it is and returns that moment,
 * so that a finger can catch what moves. Who asked for less motion sees the end at once.
 */
export function runMotion(
  motion: Motion,
  draw: (position: number) => void,
  ended?: () => void,
): () => Moment {
  let moment = motion.at(0);
  const finish = () => {
    moment = { position: motion.end, velocity: 0, done: true };
    draw(motion.end);
    ended?.();
  };
  if (wantsLessMotion()) {
    finish();
    return () => moment;
  }
  const stop = everyFrame((elapsed) => {
    moment = motion.at(elapsed / 1000);
    if (moment.done) finish();
    else draw(moment.position);
    return !moment.done;
  });
  return () => {
    stop();
    return moment;
  };
}
