import { expect, test, vi } from 'vitest';
import { withTimeLimit } from './time-limit.ts';

test('a phone that sleeps for an hour takes a tenth of the time from what goes on', async () => {
  vi.useFakeTimers();
  const failing = withTimeLimit(60_000, new Promise(() => {})).catch((error) => error.name);
  const hasEnded = vi.fn();
  void failing.then(hasEnded);
  // It wakes up, and whatever was due meanwhile is called once.
  vi.runOnlyPendingTimers();
  await vi.advanceTimersByTimeAsync(53_000);
  expect(hasEnded).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1_000);
  expect(await failing).toBe('OperationTimeoutException');
  vi.useRealTimers();
});
