/*
 * Runs the location providers in a real `Container`, with mocks for the device's answers and
 * memory for the storage. `start()` builds a new container over the same `storage`, so a second
 * call within a test acts as a restart: what the caches wrote is still there, while the providers
 * begin anew. `account` takes the place of the signed-in person, and the address cache watches it.
 * The tests steer timing with pending promises, then read the state through `current()` and
 * `selection()`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import {
  type DeviceLocationService,
  deviceLocationServiceProvider,
} from '#core/location/device-location-service.ts';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, Notifier, notifier, override, overrideWith } from '#runtime/providers/index.ts';
import { homeLocationCache, homeLocationCacheProvider } from '../data/home-location-cache.ts';
import { homeQueryLocationCache, homeQueryLocationCacheProvider } from '../data/home-query-location-cache.ts';
import { homeCurrentLocationProvider } from './home-current-location-controller.ts';
import { homeLocationActionsProvider } from './home-location-choice.ts';
import { homeQueryLocationProvider } from './home-query-location-controller.ts';
import { homeServiceLocationProvider } from './home-service-location.ts';

/**
 * The time is now, so a cached fix is well within the week for which the location cache keeps it.
 * Without a name the key `place` is left out altogether.
 */
const fix = (latitude: number, place?: DeviceLocationObservation['place']): DeviceLocationObservation => ({
  location: { latitude, longitude: 121.5 },
  accuracyMeters: 30,
  locationAcquiredAt: new Date(),
  ...(place && { place }),
});
/**
 * Has no coordinates and no label, which the cache writes as `null`. The restart test compares
 * with this same object, so it also checks that those values come back as missing.
 */
const addressOf = (id: string, more: Partial<CustomerAddressModel> = {}): CustomerAddressModel => ({
  id,
  contactName: '林知夏',
  contactGender: 'FEMALE',
  contactPhone: '13800000000',
  contactPhoneMasked: '138****0000',
  provinceCode: '310000',
  provinceName: '上海市',
  cityCode: '310100',
  cityName: '上海市',
  districtCode: '310106',
  districtName: '静安区',
  mapAddress: '静安小区',
  formattedAddress: '上海市静安区静安小区',
  doorplate: '3号楼',
  locationReady: true,
  isDefault: false,
  ...more,
});

/**
 * Begins as 'a' in every new container. A test signs in somebody else by setting the state to 'b'.
 */
class Account extends Notifier<string | undefined> {
  override build(): string | undefined {
    return 'a';
  }
}
/**
 * Kept, so that resetting the unkept providers in the last test doesn't bring back 'a'.
 */
const account = notifier('account', () => new Account(), { keep: true });

const locate = vi.fn<DeviceLocationService['getCurrentObservationGcj02']>();
const nameLocation = vi.fn<DeviceLocationService['resolveObservationAddress']>();
const denied = new DeviceLocationException('LOCATION_PERMISSION_DENIED', '未获得定位权限');
let storage = memorySecureStorage();
let container: Container;

/** A new run of the app on the same device. */
function start() {
  // Watching `account` gives another cache object when the account changes, and the choice, which
  // watches that cache, is then built again from the new account's key.
  container = new Container([
    override(deviceLocationServiceProvider, {
      getCurrentObservationGcj02: locate,
      resolveObservationAddress: nameLocation,
    } as unknown as DeviceLocationService),
    override(homeLocationCacheProvider, homeLocationCache(storage)),
    overrideWith(homeQueryLocationCacheProvider, (ref) =>
      homeQueryLocationCache(storage, ref.watch(account)),
    ),
  ]);
}

beforeEach(() => {
  // This also drops the answers that mocks were given, so the default for `nameLocation` has to
  // come after it.
  vi.resetAllMocks();
  // Must come before `start()`, which hands the current `storage` to the caches. Otherwise a test
  // would find what the one before it stored.
  storage = memorySecureStorage();
  nameLocation.mockImplementation(async (location) => location);
  start();
});

const current = () => container.read(homeCurrentLocationProvider);
const selection = () => container.read(homeQueryLocationProvider).value;

test('the last known place shows at once; then the new one, and then its name', async () => {
  // The first run is there to fill the cache with 31.1, which the second run then shows before it
  // has located anything.
  locate.mockResolvedValue(fix(31.1));
  await container.outcome(homeCurrentLocationProvider);
  start();
  locate.mockResolvedValue(fix(31.2));
  nameLocation.mockImplementation(async (location) => ({ ...location, place: { aoiName: '静安小区' } }));
  expect(await container.outcome(homeCurrentLocationProvider)).toMatchObject({
    location: { latitude: 31.1 },
  });
  // The service location stays undefined until a choice is known. Nothing is stored here, so the
  // choice is the device.
  await container.outcome(homeQueryLocationProvider);
  await vi.waitFor(() => expect(container.read(homeServiceLocationProvider)?.label).toBe('静安小区'));
  // The part before the first colon is the address id, empty for the device. The degrees follow
  // with seven decimals, so 31.2 becomes 31.2000000.
  expect(container.read(homeServiceLocationProvider)?.queryKey).toBe(':31.2000000:121.5000000');
});

test('a place keeps its name until the next one is known, unless the device has moved on', async () => {
  const home = { aoiName: '静安小区' };
  locate.mockResolvedValue(fix(31.1, home));
  await container.outcome(homeCurrentLocationProvider);
  // This never settles, so a name seen from here on can only be the one carried over from the
  // earlier place.
  nameLocation.mockReturnValue(pendingAnswer<DeviceLocationObservation>().promise);
  // A step of 0.0005 degrees of latitude is about 55 metres, near enough to keep the name. The
  // later step to 31.2 is about 11 kilometres, and the name goes.
  locate.mockResolvedValue(fix(31.1005));
  await container.notifier(homeCurrentLocationProvider).refreshSilently();
  expect(current().value).toMatchObject({ location: { latitude: 31.1005 }, place: home });
  locate.mockResolvedValue(fix(31.2));
  await container.notifier(homeCurrentLocationProvider).refreshSilently();
  expect(current().value?.place).toBeUndefined();
});

test('behind a known place only a missing permission counts as a failure', async () => {
  locate.mockResolvedValue(fix(31.1));
  await container.outcome(homeCurrentLocationProvider);

  start();
  locate.mockRejectedValue(new DeviceLocationException('LOCATION_TIMEOUT', '定位超时'));
  await container.outcome(homeCurrentLocationProvider);
  // Calls are counted across both runs: one filled the cache, and the second is the one that times
  // out. `outcome` may already have settled with the cached place, so this waits for the attempt
  // itself.
  await vi.waitFor(() => expect(locate).toHaveBeenCalledTimes(2));
  expect(current().hasError).toBe(false);

  start();
  locate.mockRejectedValue(denied);
  await container.outcome(homeCurrentLocationProvider);
  // Error and value stand side by side: the page can still show the cached place while the missing
  // permission is known.
  await vi.waitFor(() => expect(current()).toMatchObject({ error: denied, hasValue: true }));
});

test('a reload overtakes the first load, whatever that comes to', async () => {
  const first = pendingAnswer<DeviceLocationObservation>();
  locate.mockReturnValueOnce(first.promise).mockResolvedValue(fix(31.2));
  container.read(homeCurrentLocationProvider);
  // Makes sure that the first load has taken the pending promise. Otherwise the reload could take
  // it and wait for an answer that comes later.
  await vi.waitFor(() => expect(locate).toHaveBeenCalled());
  await container.notifier(homeCurrentLocationProvider).reload();
  expect(current().value?.location.latitude).toBe(31.2);
  first.reject(denied);
  await container.outcome(homeCurrentLocationProvider);
  // Compares the location alone, since another call of `fix` has another time.
  expect(current()).toMatchObject({
    hasError: false,
    loading: false,
    value: { location: fix(31.2).location },
  });
});

test('relocating asks for the permission, and chooses the device only if a place is known', async () => {
  await container.notifier(homeQueryLocationProvider).selectAddress(addressOf('home'));
  locate.mockRejectedValue(denied);
  // Waits until the failed first load is over, because `relocate` answers nothing while the
  // location is loading.
  await container.outcome(homeCurrentLocationProvider).catch(() => undefined);
  // A listener keeps the actions alive. `relocate` checks `ref.alive` after locating and would
  // otherwise answer undefined.
  container.listen(homeLocationActionsProvider, () => {});
  const actions = container.read(homeLocationActionsProvider);
  // The first call sets its flag before it first waits, so the second, made in the same turn,
  // finds it set and gives undefined.
  const relocations = [actions.relocate(), actions.relocate()];
  expect(await Promise.all(relocations)).toEqual([{ selected: false, error: denied }, undefined]);
  expect(locate).toHaveBeenLastCalledWith('homeDisplay', true);
  expect(selection()?.kind).toBe('address');

  locate.mockResolvedValue(fix(31.2));
  // The device is found this time, but the caller no longer wants it, so the address stays chosen.
  expect(await actions.relocate(() => false)).toBeUndefined();
  expect(selection()?.kind).toBe('address');
  expect(await actions.relocate()).toEqual({ selected: true });
  expect(selection()?.kind).toBe('device');
});

test('who takes their time to allow the location is found all the same', async () => {
  vi.useFakeTimers();
  locate.mockRejectedValue(denied);
  container.listen(homeCurrentLocationProvider, () => {});
  container.listen(homeLocationActionsProvider, () => {});
  await vi.waitFor(() => expect(current().hasError).toBe(true));
  const allowed = pendingAnswer<DeviceLocationObservation>();
  locate.mockReturnValueOnce(allowed.promise);
  const relocation = container.read(homeLocationActionsProvider).relocate();
  // Ten seconds pass while the permission is still being decided. The relocation must still be
  // waiting for the answer afterwards.
  await vi.advanceTimersByTimeAsync(10_000);
  allowed.resolve(fix(31.2));
  expect(await relocation).toEqual({ selected: true });
  vi.useRealTimers();
});

test('each account has its own address, which the next start remembers', async () => {
  await container.notifier(homeQueryLocationProvider).selectAddress(addressOf('home'));
  // The address was written under the key of 'a' and nothing under the shared one, so 'b' finds
  // nothing and gets the device.
  container.notifier(account).state = 'b';
  await container.outcome(homeQueryLocationProvider);
  expect(selection()?.kind).toBe('device');

  start();
  expect(await container.outcome(homeQueryLocationProvider)).toEqual({
    kind: 'address',
    address: addressOf('home'),
  });
  expect(container.notifier(homeQueryLocationProvider).restored).toBe(true);
});

test('a loaded list brings the chosen address up to date, or takes it away', async () => {
  const places = container.notifier(homeQueryLocationProvider);
  await places.selectAddress(addressOf('home'));
  // The same id with another doorplate replaces the chosen address. The next list lacks that id,
  // so the choice goes back to the device and the stored address is deleted.
  await places.reconcileAddresses([addressOf('home', { doorplate: '5号楼' })]);
  expect(selection()?.address?.doorplate).toBe('5号楼');
  await places.reconcileAddresses([addressOf('office')]);
  expect(selection()?.kind).toBe('device');
  start();
  expect((await container.outcome(homeQueryLocationProvider)).kind).toBe('device');
});

test('the list of the one who just signed out leaves the address of the next one alone', async () => {
  const ofB = homeQueryLocationCache(storage, 'b');
  await ofB.write({ kind: 'address', address: addressOf('b-home') });
  const places = container.notifier(homeQueryLocationProvider);
  // Stops at its first `await`, so the account changes below while it is still under way. It may
  // fail once its provider is reset, which is fine here.
  const reconciling = places.reconcileAddresses([addressOf('a-home')]).catch(() => {});
  container.notifier(account).state = 'b';
  container.beginEra();
  for (const provider of container.unkept()) container.reset(provider);
  await reconciling;
  await container.outcome(homeQueryLocationProvider);
  expect(selection()?.address?.id).toBe('b-home');
  // Checks the storage as well: had the list of 'a' been applied to 'b', the missing id would have
  // led to the device being chosen and this entry deleted.
  expect((await ofB.read())?.address?.id).toBe('b-home');
});
