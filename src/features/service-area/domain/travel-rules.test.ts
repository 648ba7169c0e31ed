/*
 * Pins down the rounding, limits and fallbacks of the travel rules with plain values, without a
 * backend or a page.
 */
import { expect, test } from 'vitest';
import {
  areaPlaceOf,
  freeTravelKilometers,
  freeTravelOptions,
  nearestTo,
  serviceRadiusKilometers,
  serviceRadiusOptions,
  withTravelMode,
  workerServiceRegionFromPlace,
} from './travel-rules.ts';

const area = { minimumRadiusMeters: 2000, defaultRadiusMeters: 5000, maximumRadiusMeters: 30_000 };
const policy = { distanceOptionsKilometers: [1, 3, 5, 10, 20, 50] };

test('distances are whole kilometres within what the platform allows', () => {
  // Leaving out the argument leaves the radius undefined, which makes the default of 5000 metres
  // count.
  const radius = (radiusMeters?: number, bounds = area) =>
    serviceRadiusKilometers({ ...bounds, radiusMeters });
  expect([radius(), radius(5400), radius(5500)]).toEqual([5, 5, 6]);
  // Limits between whole kilometres are rounded inwards: 2500 becomes 3 and 29,999 becomes 29, so
  // the result stays within them.
  const odd = { ...area, minimumRadiusMeters: 2500, maximumRadiusMeters: 29_999 };
  expect([radius(1000, odd), radius(30_000, odd)]).toEqual([3, 29]);

  // 1 lies below the minimum of 2000 metres and 50 above the maximum of 30,000.
  expect(serviceRadiusOptions(policy, area)).toEqual([3, 5, 10, 20]);
  expect(freeTravelOptions(policy, area)).toEqual([1, 3, 5]);
  // 10 kilometres are cut to the service radius of 3.
  expect(freeTravelKilometers(10_000, { ...area, radiusMeters: 3000 })).toBe(3);
  expect([nearestTo(4, [3, 5]), nearestTo(5, []), nearestTo(9, [1, 5])]).toEqual([3, undefined, 5]);
});

test('one way of travelling stays, and the order is always the same', () => {
  expect(withTravelMode(['TRANSIT'], 'TRANSIT', false)).toBeUndefined();
  expect(withTravelMode(['TRANSIT'], 'TAXI', true)).toEqual(['TAXI', 'TRANSIT']);
  // A mode that the rules don't know, such as ROCKET, is dropped along with the one switched off.
  expect(withTravelMode(['TAXI', 'TRANSIT', 'ROCKET'], 'TAXI', false)).toEqual(['TRANSIT']);
});

test.each([
  [
    { province: '上海市', district: '浦东新区' },
    { province: '上海市', city: '上海市', district: '浦东新区' },
  ],
  [{ province: '江苏省', district: '鼓楼区' }, undefined],
  [{ province: '浙江省', city: '杭州市' }, undefined],
])('%o lies in %o', (place, region) => {
  expect(workerServiceRegionFromPlace(place)).toEqual(region);
});

test('a picked place is saved with its name and region, and with seven decimals', () => {
  const picked = {
    location: { latitude: 30.123456789, longitude: 120 },
    accuracyMeters: 0,
    locationAcquiredAt: new Date(),
  };
  // Coordinates alone aren't enough; without a place there is no name to save.
  expect(areaPlaceOf(picked)).toBeUndefined();
  expect(areaPlaceOf({ ...picked, place: { poiName: '武林广场' } })).toEqual({
    latitude: 30.1234568,
    longitude: 120,
    locationName: '武林广场',
    serviceRegion: undefined,
  });
});
