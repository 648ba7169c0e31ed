/*
 * Runs the upkeep on a fake clock with a fake repository and device, first in the foreground and
 * then paused. It compares how often lists, cached orders and tracking were asked for in each
 * phase.
 */
import { expect, test, vi } from 'vitest';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { Container, override, provider } from '#runtime/providers/index.ts';
import { workerOrderRepositoryProvider } from '../../domain/worker-order-repository.ts';
import { workerOrdersProvider } from '../order-list-controller.ts';
import { workerOrderRealtimeProvider } from '../order-realtime-controller.ts';
import { keepWorkerOrdersFresh } from './worker-order-upkeep.ts';

/**
 * `vi.mock` is moved above the imports, so the state that its factory uses has to be hoisted as
 * well.
 */
const app = vi.hoisted(() => ({ state: 'resumed' }));
vi.mock('#runtime/lifecycle.ts', () => ({
  lifecycle: {
    listen: () => () => {},
    // A getter, so that a later change of `app.state` is seen.
    get state() {
      return app.state;
    },
  },
}));

test('a phone in the pocket loads no orders, but goes on showing the way after it had lost its position', async () => {
  vi.useFakeTimers();
  const order = { id: 'a', status: 'EN_ROUTE' };
  const reconcileCache = vi.fn(async () => {});
  const list = vi.fn(async () => ({ items: [order], page: 1, total: 1, hasMore: false }));
  // Tracking that has ended as soon as it starts: the coordinator drops the way, and each new
  // `share` has to start the phone again.
  const tracking = { listen: () => () => {}, ended: Promise.resolve() };
  const startLiveTracking = vi.fn(async () => tracking);
  const container = new Container([
    override(workerOrderRepositoryProvider, {
      list,
      reconcileCache,
      getWorkbenchSummary: async () => ({}),
    } as never),
    override(workerOrderRealtimeProvider, { reconnected: false, sequence: 0 }),
    override(deviceLocationServiceProvider, { startLiveTracking, stopLiveTracking: async () => {} } as never),
  ]);
  try {
    container.listen(workerOrdersProvider, () => {});
    container.listen(provider('upkeep', keepWorkerOrdersFresh), () => {});
    const calls = () => [list, reconcileCache, startLiveTracking].map(({ mock }) => mock.calls.length);
    await vi.advanceTimersByTimeAsync(61_000);
    const [lists = 0, orders = 0, ways = 0] = calls();
    // Each of the three must have repeated by now, or standing still later would prove nothing.
    expect(Math.min(lists, orders, ways)).toBeGreaterThan(1);
    app.state = 'paused';
    await vi.advanceTimersByTimeAsync(60_000);
    // The 30 s timer fires at 90 s and 120 s: two more starts, but no loading.
    expect(calls()).toEqual([lists, orders, ways + 2]);
  } finally {
    container.dispose();
    vi.useRealTimers();
  }
});
