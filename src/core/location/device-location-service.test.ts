import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import type { AppPermissions, PermissionStatus } from '#core/permissions/app-permissions.ts';
import { type Host, HostError, type LocationFix } from '#platform/host/index.ts';
import { DeviceLocationService, type LocationBackend } from './device-location-service.ts';

const now = new Date('2027-01-01T08:00:00Z').getTime();
const fix: LocationFix = {
  coordType: 'WGS84',
  latitude: 30,
  longitude: 120,
  accuracy: 20,
  timestampMillis: now,
};

let permission: PermissionStatus;
let isServiceOn: boolean;
const getLocation = vi.fn<() => Promise<LocationFix | null>>();
const cancelRequest = vi.fn(() => new Promise(() => {}));
const answers: Record<string, (request: never) => unknown> = {
  isLocationServiceEnabled: async () => isServiceOn,
  getLocation,
  cancelRequest,
};
const host = {
  invoke: (_: string, method: string, request: never) => answers[method]?.(request),
} as unknown as Host;
const request = vi.fn<AppPermissions['request']>();
const permissions = { status: async () => permission, request } as unknown as AppPermissions;
const resolve = vi.fn<LocationBackend['resolve']>();
const service = new DeviceLocationService(host, permissions, { resolve } as unknown as LocationBackend);

beforeEach(() => {
  vi.useFakeTimers({ now });
  vi.clearAllMocks();
  permission = 'granted';
  isServiceOn = true;
  getLocation.mockResolvedValue(fix);
  resolve.mockResolvedValue({ coordType: 'GCJ02', latitude: 30.1, longitude: 120.1, aoiName: '静安小区' });
});
afterEach(() => vi.useRealTimers());

test('a position is what the phone measures, where it lies on the map', async () => {
  const both = [true, true].map((ask) => service.getCurrentObservationGcj02('serviceAddress', ask));
  const [position, same] = await Promise.all(both);
  expect(position).toEqual({
    location: { latitude: 30.1, longitude: 120.1 },
    accuracyMeters: 20,
    locationAcquiredAt: new Date(now),
    place: { aoiName: '静安小区' },
  });
  expect(same).toBe(position);
  expect(getLocation).toHaveBeenCalledTimes(1);
  expect(resolve).toHaveBeenCalledWith({ latitude: 30, longitude: 120 }, true);
});

test.each<[LocationFix | null, string]>([
  [{ ...fix, accuracy: 31 }, 'LOCATION_ACCURACY_INSUFFICIENT'],
  [{ errorCode: 12, errorInfo: '缺少权限' }, 'LOCATION_12'],
  [{ ...fix, coordType: 'GCJ02' }, 'LOCATION_COORDINATE_SYSTEM_INVALID'],
  [{ ...fix, timestampMillis: now - 31_000 }, 'LOCATION_STALE'],
  [{ ...fix, timestampMillis: 0 }, 'LOCATION_STALE'],
  [null, 'LOCATION_EMPTY'],
])('refuses the fix %o: %s', async (answer, code) => {
  getLocation.mockResolvedValue(answer);
  await expect(service.getCurrentObservationGcj02('arrivalVerification', false)).rejects.toMatchObject({
    code,
  });
  expect(resolve).not.toHaveBeenCalled();
});

test('a host that never answers is given up, though it doesn’t hear of it either', async () => {
  getLocation.mockReturnValue(new Promise(() => {}));
  const position = expect(service.getCurrentObservationGcj02('homeDisplay', false)).rejects.toMatchObject({
    code: 'LOCATION_TIMEOUT',
  });
  await vi.advanceTimersByTimeAsync(13_000);
  await position;
  expect(cancelRequest).toHaveBeenCalledTimes(1);
});

test.each([
  [new HostError('LOCATION_PRECISE_PERMISSION_REQUIRED'), undefined, 'LOCATION_PRECISE_PERMISSION_REQUIRED'],
  [undefined, new ApiConnectionException('断网了'), 'LOCATION_NETWORK_UNAVAILABLE'],
  [undefined, new ApiException(400, { code: 'TOO_FAR', message: '太远', requestId: '' }), 'TOO_FAR'],
])('tells failures of the phone and of the backend alike: %s %s', async (ofPhone, ofBackend, code) => {
  if (ofPhone) getLocation.mockRejectedValue(ofPhone);
  if (ofBackend) resolve.mockRejectedValue(ofBackend);
  await expect(service.getCurrentObservationGcj02('homeDisplay', false)).rejects.toMatchObject({
    name: 'DeviceLocationException',
    code,
  });
});

test('asks for the permission only if it may, and tells what stands in the way', async () => {
  const codeOf = (mayAsk: boolean) =>
    service.getCurrentObservationGcj02('homeDisplay', mayAsk).then(
      () => 'located',
      ({ code }) => code,
    );
  permission = 'askable';
  expect(await codeOf(false)).toBe('LOCATION_PERMISSION_DENIED');
  expect(request).not.toHaveBeenCalled();
  request.mockResolvedValueOnce('granted').mockResolvedValueOnce('askable');
  expect(await codeOf(true)).toBe('located');
  expect(await codeOf(true)).toBe('LOCATION_PERMISSION_DENIED');
  permission = 'denied';
  expect(await codeOf(true)).toBe('LOCATION_PERMISSION_DENIED_FOREVER');
  isServiceOn = false;
  expect(await codeOf(true)).toBe('LOCATION_SERVICE_DISABLED');
});
