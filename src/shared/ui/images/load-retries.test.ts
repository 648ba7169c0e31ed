import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LifecycleState } from '#runtime/lifecycle.ts';
import { LoadRetries } from './load-retries.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function start() {
  const listeners = new Set<(state: LifecycleState) => void>();
  const app = {
    state: 'resumed' as LifecycleState,
    listen(listener: (state: LifecycleState) => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  const tries = vi.fn();
  const become = (state: LifecycleState) => {
    app.state = state;
    for (const listener of listeners) listener(state);
  };
  return { retries: new LoadRetries(app, tries), tries, become };
}

test('a picture is tried again after 2, 5 and 10 seconds, then not until the person comes back', () => {
  const { retries, tries, become } = start();
  for (const [round, seconds] of [2, 5, 10].entries()) {
    retries.fail();
    vi.advanceTimersByTime(seconds * 1000 - 1);
    expect(tries).toHaveBeenCalledTimes(round);
    vi.advanceTimersByTime(1);
    expect(tries).toHaveBeenCalledTimes(round + 1);
  }
  retries.fail();
  expect(vi.getTimerCount()).toBe(0);

  become('inactive');
  become('resumed');
  expect(tries).toHaveBeenCalledTimes(4);
  retries.fail();
  vi.advanceTimersByTime(2000);
  expect(tries).toHaveBeenCalledTimes(5);
});

test('nothing loads out of sight, and what waited loads once on the way back', () => {
  const { retries, tries, become } = start();
  retries.fail();
  become('paused');
  vi.advanceTimersByTime(60_000);
  expect(tries).not.toHaveBeenCalled();
  become('resumed');
  vi.advanceTimersByTime(60_000);
  expect(tries).toHaveBeenCalledTimes(1);

  retries.fail();
  retries.close();
  vi.advanceTimersByTime(60_000);
  expect(tries).toHaveBeenCalledTimes(1);
});
