import { afterEach, expect, test, vi } from 'vitest';
import { DroppedRun } from '../providers/index.ts';
import { CoalescedRuns } from './coalesced-runs.ts';
import { LatestOnly } from './latest-only.ts';
import { startLongTimer } from './long-timer.ts';
import { SerialQueue } from './serial-queue.ts';
import { SingleFlight } from './single-flight.ts';

afterEach(() => vi.useRealTimers());

test('a single flight is shared while it lasts and starts anew afterwards, also after a failure', async () => {
  const flight = new SingleFlight<number>();
  const load = vi.fn(async () => load.mock.calls.length);
  expect(await Promise.all([flight.run(load), flight.run(load)])).toEqual([1, 1]);
  const throwAtOnce = () => {
    throw new Error('lost');
  };
  await expect(flight.run(throwAtOnce)).rejects.toThrow('lost');
  expect(flight.running).toBe(false);
  expect(await flight.run(load)).toBe(2);
});

test('what is asked for during a run follows it, once', async () => {
  const runs = new CoalescedRuns();
  const log: string[] = [];
  const ask = (name: string) => runs.run(async () => void log.push(name));
  await Promise.all(['first', 'second', 'third'].map(ask));
  await ask('fourth');
  expect(log).toEqual(['first', 'third', 'fourth']);
});

test('only the latest operation counts', () => {
  const searches = new LatestOnly();
  const first = searches.begin();
  const second = searches.begin();
  expect([first(), second()]).toEqual([false, true]);
  searches.cancel();
  expect(second()).toBe(false);
});

test('a serial queue keeps the order and goes on after a failure, until it is closed', async () => {
  const queue = new SerialQueue();
  const log: string[] = [];
  const step = (name: string, waitMs: number) =>
    queue.run(async () => {
      log.push(`${name} starts`);
      await new Promise((resolve) => setTimeout(resolve, waitMs));
      log.push(`${name} ends`);
      if (name === 'slow') throw new Error(name);
    });
  const slow = step('slow', 5);
  const quick = step('quick', 0);
  await expect(slow).rejects.toThrow('slow');
  await quick;
  expect(log).toEqual(['slow starts', 'slow ends', 'quick starts', 'quick ends']);

  void step('last', 5);
  const closed = queue.close();
  await expect(step('late', 0)).rejects.toThrow(DroppedRun);
  await closed;
  expect(log.slice(4)).toEqual(['last starts', 'last ends']);
});

test('a long timer waits for more than 24.8 days', () => {
  vi.useFakeTimers();
  const action = vi.fn();
  const day = 86_400_000;
  startLongTimer(60 * day, action);
  vi.advanceTimersByTime(60 * day - 1);
  expect(action).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(action).toHaveBeenCalledOnce();
  startLongTimer(60 * day, action)();
  vi.advanceTimersByTime(61 * day);
  expect(action).toHaveBeenCalledOnce();
});
