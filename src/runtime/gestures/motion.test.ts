import { expect, test } from 'vitest';
import { fling } from './fling.ts';
import type { Motion } from './motion.ts';
import { spring } from './spring.ts';
import { tween } from './tween.ts';
import { VelocityTracker } from './velocity.ts';

const seconds = Array.from({ length: 300 }, (_, frame) => frame / 100);

test.each<[string, Motion, number, number]>([
  ['a spring without swing', spring({ from: 100, to: 0, velocity: 900 }), 100, 900],
  ['a swinging spring', spring({ from: 0, to: 200, velocity: -300, stiffness: 300, damping: 26 }), 0, -300],
  ['a tween', tween({ from: 60, to: 0, seconds: 0.2 }), 60, -900],
  ['a fling', fling({ from: 40, velocity: 1500 }), 40, 1500],
])(
  '%s starts as the finger left it, moves at the velocity that it tells, and comes to rest',
  (_, motion, from, velocity) => {
    expect(motion.at(0).position).toBeCloseTo(from);
    expect(motion.at(0).velocity).toBeCloseTo(velocity);
    for (const time of seconds) {
      const slope = (motion.at(time + 1e-5).position - motion.at(time - 1e-5).position) / 2e-5;
      expect(motion.at(time).velocity).toBeCloseTo(slope, 2);
    }
    const rest = seconds.find((time) => motion.at(time).done);
    expect(motion.at(rest ?? Number.NaN).position).toBeCloseTo(motion.end, -1);
  },
);

test('only a spring that may swing passes its end', () => {
  const overshoot = (damping?: number) =>
    Math.min(
      ...seconds.map((time) => spring({ from: 100, to: 0, stiffness: 300, damping }).at(time).position),
    );
  expect(overshoot()).toBeGreaterThanOrEqual(0);
  expect(overshoot(26)).toBeLessThan(-1);
});

test('the velocity is that of the last movements, and none after a rest', () => {
  const tracker = new VelocityTracker();
  for (let time = 0; time <= 200; time += 10) {
    const shake = time % 20 === 0 ? 1 : -1;
    tracker.add(time, { x: time < 100 ? 0 : (time - 100) * 0.8 + shake, y: 7 });
  }
  expect(tracker.at(205).x).toBeGreaterThan(760);
  expect(tracker.at(205).x).toBeLessThan(840);
  expect(tracker.at(205).y).toBe(0);
  expect(tracker.at(260)).toEqual({ x: 0, y: 0 });
});
