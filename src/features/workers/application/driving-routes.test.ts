/*
 * Tests how the route loader gathers questions into requests and how long it remembers the
 * answers. The clock is faked for the age of answers, while the wait for further technicians is
 * replaced by one that ends at once, so calls made in the same turn still share a request.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CustomerDrivingRouteModel } from '#api/customer-workers-models.ts';
import { CustomerWorkerRouteLoader } from './driving-routes.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const home = { latitude: 30.25, longitude: 120.17 };
const office = { latitude: 30.3, longitude: 120.2 };
const route = { distanceMeters: 1200, durationSeconds: 300 };

function open() {
  const ask = vi.fn(
    async (workerNos: readonly string[], _place: typeof home) =>
      new Map<string, CustomerDrivingRouteModel | undefined>(
        workerNos.map((workerNo) => [workerNo, workerNo === 'ISLAND' ? undefined : route]),
      ),
  );
  return { ask, loader: new CustomerWorkerRouteLoader({ estimateDrivingRoutes: ask }, async () => {}) };
}

test('one picture asks once for every twenty technicians of a place, and for nobody twice', async () => {
  const { ask, loader } = open();
  const numbers = Array.from({ length: 25 }, (_, index) => `W${index}`);
  await Promise.all([
    ...numbers.map((workerNo) => loader.estimate({ workerNo, ...home })),
    loader.estimate({ workerNo: 'W0', ...home }),
    loader.estimate({ workerNo: 'W0', ...office }),
  ]);
  // 25 technicians fill one request of 20 and one of 5. The second W0 at home shares the first
  // one's promise, whereas the office is another place and so another request.
  expect(ask.mock.calls).toEqual([
    [numbers.slice(0, 20), home],
    [numbers.slice(20), home],
    [['W0'], office],
  ]);
});

test('an answer holds for five minutes, and a failure not at all', async () => {
  const { ask, loader } = open();
  const near = { workerNo: 'W1', ...home };
  await loader.estimate(near);
  vi.advanceTimersByTime(299_999);
  await loader.estimate(near);
  expect(ask).toHaveBeenCalledTimes(1);
  // The age is now exactly 300,000 ms, which no longer counts as fresh.
  vi.advanceTimersByTime(1);
  await loader.estimate(near);
  expect(ask).toHaveBeenCalledTimes(2);

  const both = [near.workerNo, 'ISLAND'].map((workerNo) => loader.estimate({ workerNo, ...office }));
  await expect(both[0]).resolves.toBe(route);
  await expect(both[1]).rejects.toThrow('驾车路线暂时无法查询');
  await expect(loader.estimate({ workerNo: 'ISLAND', ...office })).rejects.toThrow();
  // Two requests from before, one for both technicians at the office, and one more for `ISLAND`,
  // whose failure wasn't kept.
  expect(ask).toHaveBeenCalledTimes(4);
});

test('of many routes those that nobody asked for lately are forgotten', async () => {
  const { ask, loader } = open();
  const estimate = (index: number) => loader.estimate({ workerNo: `W${index}`, ...home });
  await Promise.all(Array.from({ length: 256 }, (_, index) => estimate(index)));
  // Using W0 again makes W1 the oldest of the 256, so W256 pushes out W1 and not W0.
  await estimate(0);
  await estimate(256);
  ask.mockClear();
  await estimate(0);
  expect(ask).not.toHaveBeenCalled();
  await estimate(1);
  expect(ask).toHaveBeenCalledTimes(1);
});
