/*
 * Checks with fake timers that polling an unfinished order's list doesn't restart the summary's
 * own retries, and does have the summary loaded anew once they are used up.
 */
import { expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import { AsyncValue, Container, override } from '#runtime/providers/index.ts';
import { customerOrderRepositoryProvider } from '../../domain/customer-order-repository.ts';
import { customerOrderListProvider } from '../order-list-controller.ts';
import { customerOrderRealtimeProvider } from '../order-realtime-controller.ts';
import { customerOrderPollingProvider, customerOrderSummaryProvider } from './customer-order-tabs.ts';

test('numbers that can’t be loaded are tried ten times more before the next look after the list begins anew', async () => {
  vi.useFakeTimers();
  const summary = vi.fn().mockRejectedValue(new ApiConnectionException());
  const orders = { items: [{ id: 'a', status: 'EN_ROUTE' }], page: 1, total: 1 };
  const container = new Container([
    override(customerOrderRepositoryProvider, { summary } as never),
    override(customerOrderRealtimeProvider, { reconnected: false, sequence: 0 }),
    override(customerOrderListProvider, AsyncValue.of(orders) as never),
  ]);
  try {
    container.listen(customerOrderSummaryProvider, () => {});
    container.listen(customerOrderPollingProvider('all'), () => {});
    // The poll ticks at 15 and 30 s, while the summary is still retrying, and so leaves it alone.
    // The eleven calls are the first and its ten retries.
    await vi.advanceTimersByTimeAsync(44_000);
    expect(summary).toHaveBeenCalledTimes(11);
    summary.mockResolvedValue({ active: 1 });
    // Reaches 59 s, which takes in the tick at 45 s: by then the retries are over, so the poll
    // invalidates the summary.
    await vi.advanceTimersByTimeAsync(15_000);
    expect(container.read(customerOrderSummaryProvider).value).toEqual({ active: 1 });
  } finally {
    container.dispose();
    vi.useRealTimers();
  }
});
