import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WheelMotion } from './wheel-motion.ts';

const frameMs = 16;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  vi.stubGlobal('requestAnimationFrame', (draw: (now: number) => void) =>
    setTimeout(() => draw(Date.now()), frameMs),
  );
  vi.stubGlobal('cancelAnimationFrame', clearTimeout);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A wheel of 21 rows that stands on row 10, and the way it takes. */
function wheel() {
  const motion = new WheelMotion(10, 20);
  const way: number[] = [];
  const arrived = vi.fn();
  motion.connect({ draw: (position) => way.push(position), arrived });
  return { motion, way, arrived };
}

test.each([
  ['a slow finger leaves it on the nearest row', 10.4, 0, 10],
  ['a small push turns it on by one', 10.4, 1.5, 11],
  ['a throw carries it on', 10.2, 9, 13],
  ['a strong throw ends at the last row', 10.2, 60, 20],
  ['and the other way at the first', 10, -60, 0],
  ['thrown on from beyond the last row it comes back', 22, 60, 20],
])('%s', (_, from, velocity, end) => {
  const { motion, way, arrived } = wheel();
  motion.place(from);
  motion.release(velocity);
  vi.advanceTimersByTime(4000);
  expect(way.at(-1)).toBe(end);
  expect(arrived.mock.calls).toEqual([[end]]);
  const steps = way.slice(2).map((position, index) => Math.abs(position - (way[index + 1] ?? position)));
  expect(Math.max(...steps)).toBeLessThanOrEqual((Math.abs(velocity) + 3) * (frameMs / 1000));
});

test('a finger stops it, and rows that are gone are left', () => {
  const { motion, way, arrived } = wheel();
  motion.release(12);
  vi.advanceTimersByTime(100);
  expect(motion.hold()).toBe(true);
  const caught = way.at(-1);
  vi.advanceTimersByTime(1000);
  expect(way.at(-1)).toBe(caught);

  motion.release(12);
  vi.advanceTimersByTime(100);
  motion.setLastRow(8);
  vi.advanceTimersByTime(1000);
  expect(way.at(-1)).toBe(8);
  expect(arrived.mock.calls).toEqual([[8]]);
});

test('each press of a key counts, however quickly they come', () => {
  const { motion, way } = wheel();
  for (const rows of [-1, -1, -1, 5]) {
    motion.turnOn(rows);
    vi.advanceTimersByTime(30);
  }
  vi.advanceTimersByTime(1000);
  expect(way.at(-1)).toBe(12);
});
