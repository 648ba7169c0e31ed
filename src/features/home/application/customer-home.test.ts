/*
 * Tests how the home page decides where to look for technicians and when to ask about a remembered
 * place. The tests run the real providers in a container and replace only the device's location,
 * the caches and the repositories. They start from a place chosen in an earlier run, then move the
 * device or change the choice, and check the requests and the derived state. The two mocks are
 * shared between tests and set up anew before each.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { customerAddressRepositoryProvider, customerWorkerRepositoryProvider } from '#api/endpoints.ts';
import {
  type DeviceLocationService,
  deviceLocationServiceProvider,
} from '#core/location/device-location-service.ts';
import {
  deviceSelection,
  type HomeQueryLocationSelection,
} from '#features/service-location/domain/home-query-location.ts';
import {
  homeCurrentLocationProvider,
  homeLocationCacheProvider,
  homeQueryLocationCacheProvider,
  homeQueryLocationProvider,
} from '#features/service-location/providers.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { customerHomeActionsProvider } from './customer-home-actions.ts';
import { customerHomeQueryProvider, homeNearbyWorkersProvider } from './customer-home-query.ts';

const locate = vi.fn<DeviceLocationService['getCurrentObservationGcj02']>();
const listNearby = vi.fn();
/**
 * Remembers nothing: reading finds no entry and writing is dropped. The start below replaces the
 * reading for the chosen place only.
 */
const cache = { read: async () => undefined, write: async () => {} };

/**
 * Only the latitude differs between fixes; the city is the same for all of them, so moving the
 * device never causes a mismatch by itself.
 */
const fixAt = (latitude: number) => ({
  location: { latitude, longitude: 120.15 },
  accuracyMeters: 20,
  locationAcquiredAt: new Date(),
  place: { city: '杭州市', cityCode: '330100' },
});
/**
 * Lies in another city than the device's fixes, which the mismatch test depends on. It has no
 * coordinates; the test that needs them adds its own.
 */
const address = {
  id: 'home',
  cityCode: '310100',
  cityName: '上海市',
  locationReady: true,
} as CustomerAddressModel;

/** The app starts, and this place was chosen in an earlier run. */
async function start(remembered: HomeQueryLocationSelection) {
  const container = new Container([
    override(deviceLocationServiceProvider, {
      getCurrentObservationGcj02: locate,
    } as unknown as DeviceLocationService),
    override(homeLocationCacheProvider, cache),
    override(homeQueryLocationCacheProvider, { ...cache, read: async () => remembered }),
    override(customerAddressRepositoryProvider, { list: async () => [address] } as never),
    override(customerWorkerRepositoryProvider, { listNearby } as never),
  ]);
  // The listeners keep both providers alive and up to date during the test. Nothing listens to the
  // technicians yet, so starting alone sends no request for them.
  container.listen(customerHomeQueryProvider, () => {});
  container.listen(customerHomeActionsProvider, () => {});
  // Both places must have settled, because the query and the mismatch are read synchronously right
  // after the start.
  await Promise.all([
    container.outcome(homeQueryLocationProvider),
    container.outcome(homeCurrentLocationProvider),
  ]);
  return container;
}

// Resetting also clears the counted calls and the answers that an earlier test has set, which the
// exact call counts below rely on.
beforeEach(() => {
  locate.mockReset().mockResolvedValue(fixAt(30.27));
  listNearby.mockReset().mockResolvedValue({ items: [{ workerNo: 'W1' }] });
});

test('the technicians stay while the device finds itself a few steps away', async () => {
  const container = await start(deviceSelection);
  // The selection is the key of the family, so it has to be the one that the app was started with.
  const workers = homeNearbyWorkersProvider(deviceSelection);
  container.listen(workers, () => {});
  await container.outcome(workers);

  // The second answer is held back to make the time in between visible.
  const answer = pendingAnswer<unknown>();
  listNearby.mockReturnValue(answer.promise);
  // A move of 0.0001 degrees of latitude, which is about 11 metres: a new place for the query,
  // though hardly one for the technician's customer.
  locate.mockResolvedValue(fixAt(30.2701));
  await container.notifier(homeCurrentLocationProvider).reload();
  await vi.waitFor(() => expect(listNearby).toHaveBeenCalledTimes(2));
  // Loading and the old value at the same time is the point of the test: the list doesn't empty
  // while W2 is on its way.
  expect(container.read(workers)).toMatchObject({ loading: true, value: [{ workerNo: 'W1' }] });
  answer.resolve({ items: [{ workerNo: 'W2' }] });
  await vi.waitFor(() => expect(container.read(workers).value).toEqual([{ workerNo: 'W2' }]));
});

test('a saved address is named by its id alone, and asked about again once it lies elsewhere', async () => {
  const container = await start(deviceSelection);
  // Selects the address with the given latitude and waits for its technicians. The id stays the
  // same, so only the coordinates tell one call from the next.
  const look = async (latitude: number) => {
    const there = { ...address, latitude, longitude: 121.47 };
    await container.notifier(homeQueryLocationProvider).selectAddress(there);
    await container.outcome(homeNearbyWorkersProvider({ kind: 'address', address: there }));
  };
  await look(31.23);
  await look(31.23);
  // Two looks at 31.23 make one request, and that names the address without its coordinates.
  expect(listNearby.mock.calls).toEqual([[{ addressId: 'home', page: 1, sort: 'RECOMMENDED' }]]);
  // The request would read the same as before, yet the changed latitude must cause a second one.
  await look(31.24);
  expect(listNearby).toHaveBeenCalledTimes(2);
});

// Both runs remember the same address and differ only in locationReady, so that flag alone decides
// whether there is a place to look at.
test('nobody is looked for at an address that the map doesn’t know', async () => {
  const located = await start({ kind: 'address', address });
  expect(located.read(customerHomeQueryProvider).nearby).toMatchObject({ addressId: 'home' });
  const unlocated = await start({ kind: 'address', address: { ...address, locationReady: false } });
  expect(unlocated.read(customerHomeQueryProvider).nearby).toBeUndefined();
});

test('a remembered place in another city is asked about once, a new choice never', async () => {
  const container = await start({ kind: 'address', address });
  const actions = container.read(customerHomeActionsProvider);
  expect(actions.cityMismatch).toEqual({ current: '杭州市', selected: '上海市' });
  // Declining keeps the remembered address and only marks the question as answered.
  await actions.resolveCityMismatch(false);
  expect(actions.cityMismatch).toBeUndefined();
  expect(container.read(homeQueryLocationProvider).value?.kind).toBe('address');

  // A fresh start is needed, as the question has already been answered in the first container.
  const next = await start({ kind: 'address', address });
  await next.read(customerHomeActionsProvider).resolveCityMismatch(true);
  expect(next.read(homeQueryLocationProvider).value?.kind).toBe('device');
  // The chosen address again lies in another city than the device, but this time it was picked in
  // this run rather than restored, so there is nothing to ask.
  await next.notifier(homeQueryLocationProvider).selectAddress(address);
  expect(next.read(customerHomeActionsProvider).cityMismatch).toBeUndefined();
});
