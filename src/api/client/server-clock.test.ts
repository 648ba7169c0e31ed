import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerClock } from './server-clock.ts';

beforeEach(() => void vi.useFakeTimers({ now: new Date('2020-01-01T00:00:00Z') }));
afterEach(() => vi.useRealTimers());

test('the clock follows the latest usable answer, and the device before it', () => {
  const clock = new ServerClock();
  const listener = vi.fn();
  const stop = clock.subscribe(listener);
  expect(clock.now()).toEqual(new Date('2020-01-01T00:00:00Z'));

  clock.synchronize(new Date('2027-01-01T12:00:00Z'), 400);
  vi.advanceTimersByTime(1000);
  expect(clock.now()).toEqual(new Date('2027-01-01T12:00:01.200Z'));

  clock.synchronize(new Date('2030-01-01T00:00:00Z'), 10_000.001);
  clock.synchronize(new Date('2030-01-01T00:00:00Z'), -1);
  expect(listener).toHaveBeenCalledTimes(1);

  clock.synchronize(new Date('2027-01-01T11:59:54Z'), 10_000);
  expect(clock.now()).toEqual(new Date('2027-01-01T11:59:59Z'));
  stop();
  clock.synchronize(new Date('2027-01-01T12:00:00Z'), 0);
  expect(listener).toHaveBeenCalledTimes(2);
});
