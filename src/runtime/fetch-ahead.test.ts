// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { fetchAhead, fetchedAhead } from './fetch-ahead.ts';

test('what the network has lost or wasn’t there for is fetched later, and everything once', async () => {
  vi.useFakeTimers();
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const lost = fetchedAhead(vi.fn(async () => {}).mockRejectedValueOnce(new Error('lost')));
  const fetched = fetchedAhead(vi.fn(async () => {}));
  const done = fetchAhead();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(lost).not.toHaveBeenCalled();
  online.mockReturnValue(true);
  await vi.advanceTimersByTimeAsync(120_000);
  await done;
  expect([lost, fetched].map(({ mock }) => mock.calls.length)).toEqual([2, 1]);
});

test('what the server has no more is asked for less and less often', async () => {
  vi.useFakeTimers();
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(true);
  const gone = fetchedAhead(vi.fn(() => Promise.reject(new Error('gone'))));
  void fetchAhead();
  await vi.advanceTimersByTimeAsync(86_400_000);
  expect(gone.mock.calls.length).toBeLessThan(32);
});

test('a network that is out of reach for hours, though the phone has one, holds nothing up when it is back', async () => {
  vi.useFakeTimers();
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(true);
  const outOfReach = Object.assign(new Error('out of reach'), { effect: 'none' });
  const pieces = [1, 2, 3].map(() => fetchedAhead(vi.fn(async () => {}).mockRejectedValue(outOfReach)));
  void fetchAhead();
  await vi.advanceTimersByTimeAsync(92_000);
  // One each time, and each time another.
  expect(pieces.map(({ mock }) => mock.calls.length)).toEqual([1, 1, 1]);
  await vi.advanceTimersByTimeAsync(7_200_000);
  for (const piece of pieces) piece.mockResolvedValue();
  await vi.advanceTimersByTimeAsync(60_000);
  for (const piece of pieces) expect(piece.mock.settledResults.at(-1)?.type).toBe('fulfilled');
});
