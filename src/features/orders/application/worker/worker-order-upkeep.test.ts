import { setTimeout } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { AsyncValue, Container, override, provider } from '#runtime/providers/index.ts';
import { workerOrderRepositoryProvider } from '../../domain/worker-order-repository.ts';
import { workerOrdersProvider } from '../order-list-controller.ts';
import { workerOrderRealtimeProvider } from '../order-realtime-controller.ts';
import { ownVisitStepsProvider } from './own-visit-steps.ts';
import { keepWorkerOrdersFresh } from './worker-order-upkeep.ts';

const app = vi.hoisted(() => ({ state: 'resumed' }));
vi.mock('#runtime/lifecycle.ts', () => ({
  lifecycle: {
    listen: () => () => {},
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
  const tracking = { listen: () => () => {}, ended: Promise.resolve() };
  const startLiveTracking = vi.fn(async () => tracking);
  const container = new Container([
    override(workerOrderRepositoryProvider, {
      list,
      reconcileCache,
      getWorkbenchSummary: async () => ({}),
    } as never),
    override(workerOrderRealtimeProvider, { reconnected: false, sequence: 0 }),
    override(ownVisitStepsProvider, AsyncValue.of(['a EN_ROUTE'])),
    override(deviceLocationServiceProvider, { startLiveTracking, stopLiveTracking: async () => {} } as never),
  ]);
  try {
    container.listen(workerOrdersProvider, () => {});
    container.listen(provider('upkeep', keepWorkerOrdersFresh), () => {});
    const calls = () => [list, reconcileCache, startLiveTracking].map(({ mock }) => mock.calls.length);
    await vi.advanceTimersByTimeAsync(61_000);
    const [lists = 0, orders = 0, ways = 0] = calls();
    expect(Math.min(lists, orders, ways)).toBeGreaterThan(1);
    app.state = 'paused';
    await vi.advanceTimersByTimeAsync(60_000);
    expect(calls()).toEqual([lists, orders, ways + 2]);
  } finally {
    container.dispose();
    vi.useRealTimers();
  }
});

test.each([
  ['a EN_ROUTE', 1],
  // It may lie at home.
  ['since 2027-01-02T10:00:00Z', 0],
])('a phone with the step "%s" shows where it is, before it has moved: %d', async (step, positions) => {
  const updateLiveLocation = vi.fn(async () => {});
  const locations = new Broadcast<DeviceLocationObservation>();
  const tracking = { listen: locations.listen, ended: new Promise(() => {}) };
  const startLiveTracking = vi.fn(async () => tracking);
  const order = { id: 'a', status: 'EN_ROUTE', departedAt: new Date('2027-01-02T09:00:00Z') };
  const container = new Container([
    override(workerOrderRepositoryProvider, { updateLiveLocation } as never),
    override(workerOrderRealtimeProvider, { reconnected: false, sequence: 0 }),
    override(workerOrdersProvider, AsyncValue.of({ items: [order], page: 1, total: 1 }) as never),
    override(ownVisitStepsProvider, AsyncValue.of([step])),
    override(deviceLocationServiceProvider, { startLiveTracking, stopLiveTracking: async () => {} } as never),
  ]);
  container.listen(provider('upkeep', keepWorkerOrdersFresh), () => {});
  await setTimeout(10);
  locations.emit({
    location: { latitude: 30, longitude: 120 },
    accuracyMeters: 10,
    locationAcquiredAt: new Date(),
  });
  expect(updateLiveLocation).toHaveBeenCalledTimes(positions);
  container.dispose();
});
