import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PhoneFact } from './phone-fact.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('an answer that comes too late for the first request is there for the next', async () => {
  const ask = vi.fn(() => new Promise((resolve) => setTimeout(resolve, 2_600, 'OPPO')));
  const fact = new PhoneFact(ask);
  const first = Promise.all([fact.read(), fact.read()]);
  await vi.advanceTimersByTimeAsync(2_000);
  expect(await first).toEqual([undefined, undefined]);
  expect(await fact.read()).toBeUndefined();
  await vi.advanceTimersByTimeAsync(600);
  expect(await fact.read()).toBe('OPPO');
  expect(ask).toHaveBeenCalledOnce();
});

test('a phone that failed to answer is asked again', async () => {
  const fact = new PhoneFact(vi.fn(async () => 'OPPO').mockRejectedValueOnce(new Error('no host')));
  expect(await fact.read()).toBeUndefined();
  expect(await fact.read()).toBe('OPPO');
});

test('nobody waits again for a phone that doesn’t answer, and what it says after all counts', async () => {
  const ask = vi.fn(() => new Promise<string>((_, fail) => setTimeout(fail, 8_000, new Error('no answer'))));
  const fact = new PhoneFact(ask);
  const first = fact.read();
  await vi.advanceTimersByTimeAsync(8_000);
  expect(await first).toBeUndefined();
  expect(await fact.read()).toBeUndefined();
  await vi.advanceTimersByTimeAsync(8_000);
  ask.mockResolvedValue('OPPO');
  expect(await fact.read()).toBeUndefined();
  expect(await fact.read()).toBe('OPPO');
});
