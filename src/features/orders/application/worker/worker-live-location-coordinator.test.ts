import { beforeEach, expect, test, vi } from 'vitest';
import { sampleOrder } from '#api/testing/sample-order.ts';
import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import type { WorkerOrderRepository } from '../../domain/worker-order-repository.ts';
import { WorkerLiveLocationCoordinator } from './worker-live-location-coordinator.ts';

const updateLiveLocation = vi.fn<WorkerOrderRepository['updateLiveLocation']>();
let locations: Broadcast<DeviceLocationObservation>;
const device = {
  startLiveTracking: vi.fn(async () => {
    locations = new Broadcast();
    return { listen: locations.listen, ended: new Promise<undefined>(() => {}) };
  }),
  stopLiveTracking: vi.fn(async () => {}),
};
let coordinator: WorkerLiveLocationCoordinator;

beforeEach(() => {
  vi.clearAllMocks();
  updateLiveLocation.mockResolvedValue(undefined);
  coordinator = new WorkerLiveLocationCoordinator({ updateLiveLocation }, device);
});

const order = (id: string, status: string, changes = {}) => sampleOrder({ id, status, ...changes });

/** The device is found so many seconds and metres later. */
async function move(seconds: number, meters: number) {
  locations.emit({
    location: { latitude: 30 + meters / 111_195, longitude: 120 },
    accuracyMeters: 10,
    locationAcquiredAt: new Date(seconds * 1000),
  });
  await Promise.resolve();
  await Promise.resolve();
}
const sentSeconds = () =>
  updateLiveLocation.mock.calls.map(([, { locationAcquiredAt }]) => locationAcquiredAt.getTime() / 1000);

test('the customer hears of the way when there is something new to see', async () => {
  await coordinator.sync([order('a', 'EN_ROUTE')]);
  for (const [seconds, meters] of [
    [0, 0],
    [9, 900],
    [30, 20],
    [31, 30],
    [90, 30],
    [91, 31],
  ] as const) {
    await move(seconds, meters);
  }
  expect(sentSeconds()).toEqual([0, 31, 91]);
});

test('a slow connection gets the newest position only', async () => {
  await coordinator.sync([order('a', 'EN_ROUTE')]);
  const answer = pendingAnswer<undefined>();
  updateLiveLocation.mockReturnValueOnce(answer.promise);
  for (const seconds of [0, 60, 120, 180]) await move(seconds, seconds);
  answer.resolve(undefined);
  await expect.poll(sentSeconds).toEqual([0, 180]);
});

test('one order after the other is followed, until none is on its way', async () => {
  const next = order('b', 'ARRIVED');
  await coordinator.sync([
    order('a', 'ACCEPTED'),
    order('c', 'EN_ROUTE', { fulfillmentEndedAt: '2027-01-01T00:00:00Z' }),
    next,
  ]);
  await move(0, 0);
  expect(updateLiveLocation.mock.calls.map(([id]) => id)).toEqual(['b']);

  await coordinator.sync([order('a', 'EN_ROUTE'), next]);
  await move(1, 0);
  expect(updateLiveLocation.mock.calls.map(([id]) => id)).toEqual(['b', 'a']);

  await coordinator.sync([order('a', 'IN_SERVICE')]);
  expect(device.startLiveTracking).toHaveBeenCalledTimes(2);
  expect(device.stopLiveTracking).toHaveBeenCalledTimes(2);
});

test('a shell that goes while the phone still starts leaves nothing running', async () => {
  const start = pendingAnswer<Awaited<ReturnType<typeof device.startLiveTracking>>>();
  device.startLiveTracking.mockReturnValueOnce(start.promise);
  const sharing = coordinator.sync([order('a', 'EN_ROUTE')]);
  await expect.poll(() => device.startLiveTracking.mock.calls).toHaveLength(1);
  const end = coordinator.dispose();
  start.resolve({ listen: new Broadcast<DeviceLocationObservation>().listen, ended: new Promise(() => {}) });
  await Promise.all([sharing, end]);
  expect(device.stopLiveTracking).toHaveBeenCalledTimes(1);
  await coordinator.sync([order('a', 'EN_ROUTE')]);
  expect(device.startLiveTracking).toHaveBeenCalledTimes(1);
});
