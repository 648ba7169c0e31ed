/*
 * Pins down how a raw fix from the phone becomes an observation: what is converted, what is
 * dropped, and which error code an unusable value raises. The cases start from one good fix and
 * spread their change over it, so a different outcome can only come from that change. The last
 * case sorts error codes by whether access is behind them.
 */
import { expect, test } from 'vitest';
import { DeviceLocationException, isLocationAccessError } from './device-location-exception.ts';
import { DeviceLocationObservation } from './device-location-observation.ts';

/**
 * Latitude as text and a fraction of a millisecond: the first test expects the number 31.2 and the
 * .4 gone.
 */
const fix = { latitude: '31.2', longitude: 121.5, accuracy: 20, timestampMillis: 1_700_000_000_000.4 };

test('reads a fix, and tells province and city by the district', () => {
  const result = { ...fix, aoiName: ' 静安小区 ', poiName: ' ', districtCode: 310106 };
  expect(DeviceLocationObservation.fromResult(result)).toEqual({
    location: { latitude: 31.2, longitude: 121.5 },
    accuracyMeters: 20,
    locationAcquiredAt: new Date(1_700_000_000_000),
    place: { aoiName: '静安小区', districtCode: '310106', provinceCode: '310000', cityCode: '310100' },
  });
  // With five digits instead of six the fix itself still counts, but the `place` key must be
  // absent, not just undefined.
  const badCode = DeviceLocationObservation.fromResult({ ...fix, districtCode: '31010' });
  expect(badCode).not.toHaveProperty('place');
});

test.each([
  [{ isMocked: true }, 'LOCATION_MOCKED'],
  [{ errorCode: '12', errorInfo: '缺少权限' }, 'LOCATION_12'],
  [{ coordType: 'WGS84' }, 'LOCATION_COORDINATE_SYSTEM_INVALID'],
  [{ latitude: 90.1 }, 'LOCATION_INVALID'],
  [{ longitude: 'east' }, 'LOCATION_INVALID'],
  [{ accuracy: undefined }, 'LOCATION_INVALID'],
  [{ accuracy: Number.POSITIVE_INFINITY }, 'LOCATION_INVALID'],
])('refuses a fix with %o as %s', (fault, code) => {
  expect(() => DeviceLocationObservation.fromResult({ ...fix, ...fault })).toThrow(
    expect.objectContaining({ code }),
  );
});

test('only some failures are a matter of permissions and settings', () => {
  expect(isLocationAccessError(new DeviceLocationException('LOCATION_PERMISSION_DENIED', ''))).toBe(true);
  expect(isLocationAccessError(new DeviceLocationException('LOCATION_TIMEOUT', ''))).toBe(false);
});
