/*
 * Checks with a fake clock that the workbench summary is fetched again once the date changes,
 * though no realtime news arrives and nobody invalidates it.
 */
import { expect, test, vi } from 'vitest';
import { Container, override } from '#runtime/providers/index.ts';
import { workerOrderRepositoryProvider } from '../../domain/worker-order-repository.ts';
import { workerOrderRealtimeProvider } from '../order-realtime-controller.ts';
import { workerWorkbenchSummaryProvider } from './worker-order-lists.ts';

test('the numbers of a day that is over make room for the new day’s', async () => {
  // Month 11 is December, so this is three seconds before the new year, in local time.
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 23, 59, 57) });
  const getWorkbenchSummary = vi.fn(async () => ({}));
  const container = new Container([
    override(workerOrderRepositoryProvider, { getWorkbenchSummary } as never),
    override(workerOrderRealtimeProvider, { reconnected: false, sequence: 0 }),
  ]);
  try {
    container.listen(workerWorkbenchSummaryProvider, () => {});
    // It is now 23:59:59.5, still the old day; the next second leads half a second past midnight.
    await vi.advanceTimersByTimeAsync(2_500);
    expect(getWorkbenchSummary).toHaveBeenCalledOnce();
    await vi.advanceTimersByTimeAsync(1_000);
    expect(getWorkbenchSummary).toHaveBeenCalledTimes(2);
  } finally {
    container.dispose();
    vi.useRealTimers();
  }
});
