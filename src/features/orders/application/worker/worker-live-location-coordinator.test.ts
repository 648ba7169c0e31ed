/*
 * Feeds orders and positions to the coordinator and checks what reaches the repository. `sync`
 * picks an order and starts tracking on the fake device, which opens a new `locations` broadcast;
 * `move` emits into it, and the calls of `updateLiveLocation` show what was sent. So a test has to
 * sync before it moves.
 */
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
    // A new broadcast for each start: `move` reaches the latest tracking only.
    locations = new Broadcast();
    return { listen: locations.listen, ended: new Promise<undefined>(() => {}) };
  }),
  stopLiveTracking: vi.fn(async () => {}),
};
const order = (id: string, status = 'EN_ROUTE') => sampleOrder({ id, status });
let coordinator: WorkerLiveLocationCoordinator;

beforeEach(() => {
  vi.clearAllMocks();
  updateLiveLocation.mockResolvedValue(undefined);
  coordinator = new WorkerLiveLocationCoordinator({ updateLiveLocation }, device);
});

/** The device is found so many seconds and metres later. */
async function move(seconds: number, meters: number) {
  locations.emit({
    location: { latitude: 30 + meters / 111_195, longitude: 120 },
    accuracyMeters: 10,
    locationAcquiredAt: new Date(seconds * 1000),
  });
  // A position counts as last sent only after its update has settled. Without these turns the next
  // one would be compared with an older position, or with none.
  await Promise.resolve();
  await Promise.resolve();
}
const sentSeconds = () =>
  updateLiveLocation.mock.calls.map(([, { locationAcquiredAt }]) => locationAcquiredAt.getTime() / 1000);

test('the customer hears of the way when there is something new to see', async () => {
  await coordinator.sync([order('a')]);
  // 900 m don't help at 9 s, as 10 s must pass. At 30 s the 20 m fall short of 25, at 31 s the 30
  // m suffice. Then 90 is 59 s later without a move, and 91 completes the minute.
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
  await coordinator.sync([order('a')]);
  const answer = pendingAnswer<undefined>();
  updateLiveLocation.mockReturnValueOnce(answer.promise);
  // While 0 is unanswered, 60, 120 and 180 replace each other as the next position.
  for (const seconds of [0, 60, 120, 180]) await move(seconds, seconds);
  answer.resolve(undefined);
  await expect.poll(sentSeconds).toEqual([0, 180]);
});

test('of several orders the first one is followed, until none is on its way', async () => {
  for (const orders of [
    [order('a', 'ACCEPTED'), order('b'), order('c')],
    [order('a', 'ACCEPTED'), order('b', 'IN_SERVICE'), order('c', 'ARRIVED')],
  ]) {
    await coordinator.sync(orders);
    await move(0, 0);
  }
  expect(updateLiveLocation.mock.calls.map(([id]) => id)).toEqual(['b', 'c']);

  // The end of the fulfillment outweighs `ARRIVED`. This is the second stop; the first came with
  // the change from b to c.
  await coordinator.sync([{ ...order('c', 'ARRIVED'), fulfillmentEndedAt: new Date() }]);
  expect(device.startLiveTracking).toHaveBeenCalledTimes(2);
  expect(device.stopLiveTracking).toHaveBeenCalledTimes(2);
});

test('a shell that goes while the phone still starts leaves nothing running', async () => {
  const start = pendingAnswer<Awaited<ReturnType<typeof device.startLiveTracking>>>();
  device.startLiveTracking.mockReturnValueOnce(start.promise);
  const sharing = coordinator.sync([order('a')]);
  // The order must be chosen and the start under way before `dispose` clears the target.
  await expect.poll(() => device.startLiveTracking.mock.calls).toHaveLength(1);
  const end = coordinator.dispose();
  start.resolve({ listen: new Broadcast<DeviceLocationObservation>().listen, ended: new Promise(() => {}) });
  await Promise.all([sharing, end]);
  expect(device.stopLiveTracking).toHaveBeenCalledTimes(1);
  await coordinator.sync([order('a')]);
  expect(device.startLiveTracking).toHaveBeenCalledTimes(1);
});
