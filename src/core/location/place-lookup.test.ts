/*
 * Runs the address search and the place picker on the real lookup service, with only the backend
 * and the device faked. `backendWith` builds that service, `pickerWith` puts a picker and a fake
 * device on top, and `place` makes the records they work with. The clock is fake throughout, so a
 * search that waits for a pause in typing goes on only when a test advances the time or asks for
 * it immediately.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiException } from '#api/client/errors.ts';
import type { NearbyPlace } from '#api/location-models.ts';
import { AddressLookupService } from './address-lookup-service.ts';
import { AddressSearchViewModel } from './address-search-view-model.ts';
import { DeviceLocationException } from './device-location-exception.ts';
import type { DeviceLocationObservation } from './device-location-observation.ts';
import type { DeviceLocationService, LocationBackend } from './device-location-service.ts';
import { NearbyPlacePickerViewModel } from './nearby-place-picker-view-model.ts';

/**
 * The longitude follows from the length of the id: 玉泉 and 黄龙 both lie at 120.2, so only their
 * names tell them apart.
 */
const place = (id: string, changes: Partial<NearbyPlace> = {}): NearbyPlace => ({
  id,
  name: id,
  formattedAddress: `${id}的地址`,
  location: { latitude: 30, longitude: 120 + id.length / 10 },
  distanceMeters: 0,
  kind: 'poi',
  province: '浙江省',
  provinceCode: '330000',
  city: '杭州市',
  cityCode: '330100',
  district: '西湖区',
  districtCode: '330106',
  ...changes,
});

/**
 * It has no `place`, like a position just measured, so the picker must look its name up.
 */
const here: DeviceLocationObservation = {
  location: { latitude: 30.2, longitude: 120.1 },
  accuracyMeters: 20,
  locationAcquiredAt: new Date(0),
};

/** A backend that finds what the test says, and notes what it was asked. */
function backendWith(
  changes: Partial<Record<keyof LocationBackend, (body: never) => Promise<unknown>>> = {},
) {
  const search = vi.fn(async ({ keyword }: { keyword: string }) => ({ places: [place(keyword)] }));
  const backend = {
    search,
    // 玉泉 comes twice here, while the lists expected from the picker hold it once.
    nearby: async () => ({ places: [place('玉泉'), place('黄龙'), place('玉泉')] }),
    reverse: async () => ({ aoiName: '黄龙体育中心', city: '杭州市', places: [] }),
    ...changes,
  } as unknown as LocationBackend;
  // If `changes` replaces `search`, the service calls the replacement and this spy stays unused.
  return { lookup: new AddressLookupService(backend), search };
}

const names = (places: readonly NearbyPlace[] = []) => places.map(({ name }) => name);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// Distance alone would put the plain 小区 first at 10 m. It comes last instead, and the building at
// 80 m goes before the street number at 30 m.
test('places are ranked by how exactly they name a door', async () => {
  const places = [
    place('小区', { distanceMeters: 10 }),
    place('文一路 5 栋', { kind: 'streetNumber', distanceMeters: 30 }),
    place('小区 3 号楼', { distanceMeters: 50 }),
    place('大厦', { kind: 'building', distanceMeters: 80 }),
  ];
  const reverse = async () => ({ places });
  const { lookup } = backendWith({ reverse, nearby: () => Promise.reject(new Error('no answer')) });
  const found = await lookup.reverse(here.location);
  expect(names(found.places)).toEqual(['小区 3 号楼', '大厦', '文一路 5 栋', '小区']);
  // The rejected `nearby` must not fail the lookup: the list then comes from the places of
  // `reverse`, and just the plain 小区 is left of the four.
  expect(names((await lookup.reverseWithNearbyPois(here.location)).places)).toEqual(['小区']);
});

test('a search begins when the typing stops, and only the last one counts', async () => {
  const { lookup, search } = backendWith();
  const model = new AddressSearchViewModel(lookup, { city: ' 杭州市 ' });
  void model.search('文');
  void model.search('文新');
  // 349 + 1 ms make up the whole pause of 350 ms. The search for 文 was overtaken by then, so one
  // call goes out, with the city trimmed.
  await vi.advanceTimersByTimeAsync(349);
  expect(search).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(search.mock.calls).toEqual([[{ keyword: '文新', city: '杭州市' }]]);
  expect(names(model.state.results)).toEqual(['文新']);

  void model.search('翠苑');
  await model.search('翠苑 ', { immediately: true });
  await vi.advanceTimersByTimeAsync(1000);
  // One call was for 文新, one for the immediate search. The 翠苑 that was still waiting for its pause
  // must not add a third, even after 1000 ms.
  expect(search).toHaveBeenCalledTimes(2);

  // Nothing advances the clock here, so this await ends only if blank text skips the pause.
  await model.search(' ');
  expect(model.state).toMatchObject({ results: undefined, isLoading: false });
});

test('only places with a whole region can become addresses', async () => {
  const model = new AddressSearchViewModel(backendWith().lookup, { requireRegionCodes: true });
  expect(model.select(place('西湖', { districtCode: undefined }))).toBe(false);
  expect(model.state.selection).toBeUndefined();
  const chosen = place('翠苑一区');
  expect(model.select(chosen)).toBe(true);
  expect(model.isSelected(chosen)).toBe(true);
  expect(model.state.selection).toMatchObject({
    location: chosen.location,
    accuracyMeters: 0,
    place: { poiName: '翠苑一区', districtCode: '330106' },
  });
});

test('a refused search says why, any other failure asks to try again', async () => {
  const errors = [
    new ApiException(429, { code: 'TOO_MANY', message: '搜索过于频繁', requestId: '' }),
    new Error('broken'),
  ];
  // The index pairs each error with its text: the message of an `ApiException` is shown as it is,
  // while "broken" never reaches the person.
  for (const [index, text] of ['搜索过于频繁', '地址查询失败，请重试'].entries()) {
    const { lookup } = backendWith({ search: () => Promise.reject(errors[index]) });
    const model = new AddressSearchViewModel(lookup, {});
    await model.search('文新', { immediately: true });
    expect(model.state).toMatchObject({ error: text, isLoading: false, results: undefined });
  }
});

function pickerWith(locate: () => Promise<DeviceLocationObservation>, workerMode = false) {
  const getCurrentObservationGcj02 = vi.fn(locate);
  const device = { getCurrentObservationGcj02 } as unknown as DeviceLocationService;
  const { lookup, search } = backendWith();
  // No anchor is passed, so `start` has to ask the device.
  const picker = new NearbyPlacePickerViewModel(lookup, device, { workerMode });
  return { picker, search, getCurrentObservationGcj02 };
}

test('a picker begins where the device is, without asking for it, and names the place', async () => {
  const { picker, getCurrentObservationGcj02 } = pickerWith(async () => here);
  await picker.start();
  // The `false` is `requestPermission`: opening the page must not bring up a permission dialog.
  expect(getCurrentObservationGcj02.mock.calls).toEqual([['homeDisplay', false]]);
  expect(picker.state.anchor?.place?.aoiName).toBe('黄龙体育中心');
  expect(names(picker.state.places)).toEqual(['玉泉', '黄龙']);
  // Listing places picks none, so there is nothing to confirm until `select` is called.
  expect(picker.selection).toBeUndefined();
  picker.select(picker.state.places[1] as NearbyPlace);
  expect(picker.selection?.place?.poiName).toBe('黄龙');
});

test('without a position people can still search', async () => {
  const { picker, search } = pickerWith(async () => {
    throw new DeviceLocationException('LOCATION_PERMISSION_DENIED', '未获得定位权限');
  });
  await picker.start();
  expect(picker.state).toMatchObject({
    isLocating: false,
    isLoading: false,
    locationError: '定位暂不可用，可重新定位或手动搜索',
  });
  await picker.search('文新', { immediately: true });
  // Without an anchor there is neither a city nor a centre to narrow the search, so the keyword
  // goes alone.
  expect(search.mock.lastCall).toEqual([{ keyword: '文新' }]);
  expect(names(picker.state.places)).toEqual(['文新']);
});

test('a found place is picked, heads its surroundings, and says where technicians search next', async () => {
  const { picker, search } = pickerWith(async () => here, true);
  const found = place('黄龙');
  const { location, name: poiName, city } = found;
  // `acceptSearch` picks 黄龙 at its own point. The nearby 黄龙 has the same name and coordinates, so
  // it is left out of the rest instead of being listed twice.
  await picker.acceptSearch({ ...here, location, place: { poiName, city } });
  expect(names(picker.state.places)).toEqual(['黄龙', '玉泉']);
  expect(picker.selection?.location).toEqual(location);
  await picker.search('文新', { immediately: true });
  // In worker mode the city comes from the accepted anchor, and its coordinates become the centre
  // of the search.
  expect(search.mock.lastCall).toEqual([{ keyword: '文新', city: '杭州市', ...location }]);
});
