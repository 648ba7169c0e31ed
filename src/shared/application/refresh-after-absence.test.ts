import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LifecycleState } from '#runtime/lifecycle.ts';
import { asyncProvider, Container } from '#runtime/providers/index.ts';
import { refreshAfterAbsence } from './refresh-after-absence.ts';

const app = vi.hoisted(() => ({ become: (_: LifecycleState) => {} }));
vi.mock('#runtime/lifecycle.ts', () => ({
  lifecycle: {
    listen: (listener: typeof app.become) => {
      app.become = listener;
      return () => {};
    },
  },
}));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('only a long absence makes it load again, however many states lead out of the app', async () => {
  const load = vi.fn(async () => 'free at 18:00');
  const freeTime = asyncProvider('freeTime', (ref) => {
    refreshAfterAbsence(ref);
    return load();
  });
  new Container().listen(freeTime, () => {});
  const leaveFor = async (minutes: number) => {
    app.become('inactive');
    await vi.advanceTimersByTimeAsync((minutes * 60_000) / 2);
    app.become('paused');
    await vi.advanceTimersByTimeAsync((minutes * 60_000) / 2);
    app.become('resumed');
    await vi.advanceTimersByTimeAsync(0);
  };
  await leaveFor(4);
  await leaveFor(4);
  expect(load).toHaveBeenCalledTimes(1);
  await leaveFor(6);
  expect(load).toHaveBeenCalledTimes(2);
});
