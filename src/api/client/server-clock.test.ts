import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isSince, ServerClock } from './server-clock.ts';

beforeEach(() => void vi.useFakeTimers({ now: new Date('2020-01-01T00:00:00Z') }));
afterEach(() => vi.useRealTimers());

test('the clock follows the latest usable answer, and the device before it', () => {
  const clock = new ServerClock();
  const listener = vi.fn();
  const stop = clock.subscribe(listener);
  expect(clock.now()).toEqual(new Date('2020-01-01T00:00:00Z'));
  // That may be ahead of the backend, which dates by its own clock what is sent first.
  expect(isSince(clock.earliest(), new Date('2019-12-31T23:55:00Z'))).toBe(true);
  // A refund of half an hour ago is another one.
  expect(isSince(clock.earliest(), new Date('2019-12-31T23:30:00Z'))).toBe(false);

  clock.synchronize(new Date('2027-01-01T12:00:00Z'), 400);
  vi.advanceTimersByTime(1000);
  expect(clock.now()).toEqual(new Date('2027-01-01T12:00:01.200Z'));

  clock.synchronize(new Date('2030-01-01T00:00:00Z'), 10_000.001);
  clock.synchronize(new Date('2030-01-01T00:00:00Z'), -1);
  expect(listener).toHaveBeenCalledTimes(1);

  clock.synchronize(new Date('2027-01-01T11:59:54Z'), 10_000);
  expect(clock.now()).toEqual(new Date('2027-01-01T11:59:59Z'));
  // Perhaps only the request took long.
  expect(clock.earliest()).toEqual(new Date('2027-01-01T11:59:54Z'));
  stop();
  clock.synchronize(new Date('2027-01-01T12:00:00Z'), 0);
  expect(listener).toHaveBeenCalledTimes(2);
});

test('what the backend did just now is no older, though it leaves out the fractions of a second', () => {
  const start = new Date('2027-01-01T12:00:05.900Z');
  expect(isSince(start, new Date('2027-01-01T12:00:05Z'))).toBe(true);
  expect(isSince(start, new Date('2027-01-01T12:00:03Z'))).toBe(false);
});
