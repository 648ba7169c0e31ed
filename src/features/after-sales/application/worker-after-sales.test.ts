/*
 * Checks with fake timers how often after-sales are asked for while the backend fails: the 30 s
 * refresh and the detail's own second try add up to the counted calls.
 */
import { expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import { workerAfterSalesRepositoryProvider } from '#api/endpoints.ts';
import { workerOrderRealtimeProvider } from '#features/orders/providers.ts';
import { Container, override, provider } from '#runtime/providers/index.ts';
import {
  keepWorkerAfterSalesFresh,
  workerAfterSaleDetailProvider,
  workerAfterSalesProvider,
} from './worker-after-sales.ts';

test('a backend that can’t be reached is asked for after-sales every 30 s, and again at once after one lost request', async () => {
  vi.useFakeTimers();
  const [list, get] = [vi.fn(), vi.fn()];
  for (const request of [list, get]) request.mockRejectedValue(new ApiConnectionException());
  const container = new Container([
    override(workerAfterSalesRepositoryProvider, { list, get } as never),
    override(workerOrderRealtimeProvider, { reconnected: false, sequence: 0 }),
  ]);
  try {
    container.listen(provider('shell', keepWorkerAfterSalesFresh), () => {});
    container.listen(workerAfterSalesProvider, () => {});
    const detail = workerAfterSaleDetailProvider('sale-1');
    container.listen(detail, () => {});
    await vi.advanceTimersByTimeAsync(61_000);
    // By 61 s the list was asked for at 0, 30 and 60 s. The detail was asked for twice at 0 s,
    // since its first failure is tried again at once, then once each at 30 and 60 s because it
    // already had an error.
    expect([list.mock.calls.length, get.mock.calls.length]).toEqual([3, 4]);

    get.mockResolvedValue({ id: 'sale-1' });
    await vi.advanceTimersByTimeAsync(30_000);
    get.mockRejectedValueOnce(new ApiConnectionException());
    await vi.advanceTimersByTimeAsync(30_000);
    // One call at 90 s succeeds, and at 120 s a lost one is followed by its repeat: 4 + 1 + 2.
    expect(get).toHaveBeenCalledTimes(7);
    expect(container.read(detail).hasError).toBe(false);
  } finally {
    container.dispose();
    vi.useRealTimers();
  }
});
