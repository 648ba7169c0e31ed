/*
 * Runs the location service against a fake phone, fake permissions and a fake backend, with the
 * clock standing still at `now` unless a test moves it. Single positions go through one shared
 * service, whose phone answers from `answers`. Tests of tracking build a phone of their own with
 * `followedPhone`, which also lets them push fixes as the phone would. The variables and mocks at
 * the top are shared, so `beforeEach` sets the defaults again and a test changes only what it is
 * about.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import type { AppPermissions, PermissionStatus } from '#core/permissions/app-permissions.ts';
import { type Host, HostError, type LocationFix } from '#platform/host/index.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { DeviceLocationService, type LocationBackend } from './device-location-service.ts';

const now = new Date('2027-01-01T08:00:00Z').getTime();
/**
 * Passes every policy as it is: its age is 0 and its 20 metres are within the strictest accepted
 * limit of 30.
 */
const fix: LocationFix = {
  coordType: 'WGS84',
  latitude: 30,
  longitude: 120,
  accuracy: 20,
  timestampMillis: now,
};

/**
 * Read anew at each call, so a test can change it halfway.
 */
let permission: PermissionStatus;
let isServiceOn: boolean;
const getLocation = vi.fn<() => Promise<LocationFix | null>>();
/**
 * Never settles, so a service that waited for it would hang the test.
 */
const cancelRequest = vi.fn(() => new Promise(() => {}));
/**
 * The phone's methods by name. One that isn't listed answers undefined.
 */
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
  // This forgets calls but keeps the answers that a test has set, which is why the defaults are
  // set again below.
  vi.clearAllMocks();
  permission = 'granted';
  isServiceOn = true;
  getLocation.mockResolvedValue(fix);
  resolve.mockResolvedValue({ coordType: 'GCJ02', latitude: 30.1, longitude: 120.1, aoiName: '静安小区' });
});
afterEach(() => vi.useRealTimers());

test('a position is what the phone measures, where it lies on the map', async () => {
  // Same purpose and same flag make the same key, so the second call joins the first instead of
  // measuring again.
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
  // The backend gets the phone's raw coordinates; `true` is the policy's `requestAddress`, not the
  // flag for the permission.
  expect(resolve).toHaveBeenCalledWith({ latitude: 30, longitude: 120 }, true);
});

// Each fix fails at a different step. 31 metres exceed the limit of 30; a fix with an error code
// skips that check and reports `LOCATION_12`; a timestamp of 0 counts as no time at all, not as a
// very old one.
test.each<[LocationFix | null, string]>([
  [{ ...fix, accuracy: 31 }, 'LOCATION_ACCURACY_INSUFFICIENT'],
  [{ errorCode: 12, errorInfo: '缺少权限' }, 'LOCATION_12'],
  [{ ...fix, coordType: undefined }, 'LOCATION_COORDINATE_SYSTEM_INVALID'],
  [{ ...fix, timestampMillis: now - 31_000 }, 'LOCATION_STALE'],
  [{ ...fix, timestampMillis: 0 }, 'LOCATION_STALE'],
  [null, 'LOCATION_EMPTY'],
])('refuses the fix %o: %s', async (answer, code) => {
  getLocation.mockResolvedValue(answer);
  await expect(service.getCurrentObservationGcj02('arrivalVerification', false)).rejects.toMatchObject({
    code,
  });
  // All of these are refused before the backend is asked.
  expect(resolve).not.toHaveBeenCalled();
});

test('a host that didn’t answer in time needn’t look any further', async () => {
  getLocation.mockRejectedValue(new HostError('TIMEOUT'));
  await expect(service.getCurrentObservationGcj02('homeDisplay', false)).rejects.toMatchObject({
    code: 'LOCATION_TIMEOUT',
  });
  // The request is cancelled once, and the rejection above arrived although the cancelling never
  // finishes.
  expect(cancelRequest).toHaveBeenCalledTimes(1);
});

// Either the phone or the backend fails. Codes of both pass through unchanged, except that a lost
// connection gets a code of its own.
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
  // Two answers for two requests: `permission` itself stays `askable`, so the second call has to
  // ask again.
  request.mockResolvedValueOnce('granted').mockResolvedValueOnce('askable');
  expect(await codeOf(true)).toBe('located');
  expect(await codeOf(true)).toBe('LOCATION_PERMISSION_DENIED');
  permission = 'denied';
  expect(await codeOf(true)).toBe('LOCATION_PERMISSION_DENIED_FOREVER');
  // The permission is still denied here, so this also shows that the service switch is checked
  // first.
  isServiceOn = false;
  expect(await codeOf(true)).toBe('LOCATION_SERVICE_DISABLED');
});

/** A phone that is followed: `send` is its next fix. */
function followedPhone() {
  // Set while the service listens for fixes; afterwards `send` does nothing.
  let listener: ((event: { sessionId: string; location: LocationFix }) => void) | undefined;
  const startTracking = vi.fn(async (_: { sessionId: string }) => {});
  const stopTracking = vi.fn(async (_: { sessionId: string }) => {});
  const calls: typeof answers = { ...answers, startTracking, stopTracking };
  const phone = {
    invoke: (_: string, method: string, request: never) => calls[method]?.(request),
    handle: (_channel: string, _method: string, handler: typeof listener) => {
      listener = handler;
      return () => {
        listener = undefined;
      };
    },
  } as unknown as Host;
  const followed = new DeviceLocationService(phone, permissions, { resolve } as unknown as LocationBackend);
  // Uses the session id of the latest `startTracking` call, so a fix sent before that call would
  // carry an empty id.
  const send = (location: LocationFix) =>
    listener?.({ sessionId: startTracking.mock.lastCall?.[0].sessionId ?? '', location });
  return { followed, startTracking, stopTracking, send };
}

test('a device is followed once for all, and of the fixes that pile up only the newest counts', async () => {
  const { followed, startTracking, send } = followedPhone();
  // The second call comes before the first start has finished and still gets the same object.
  const [locations, same] = await Promise.all([followed.startLiveTracking(), followed.startLiveTracking()]);
  expect(same).toBe(locations);
  expect(startTracking).toHaveBeenCalledTimes(1);

  const received = vi.fn();
  locations.listen(received);
  // All four arrive before the backend has answered for the first. 30 is being resolved already,
  // 31 and 32 are replaced while they wait, and 33 is next.
  for (const latitude of [30, 31, 32, 33]) send({ ...fix, latitude });
  await vi.advanceTimersByTimeAsync(0);
  expect(resolve.mock.calls.map(([{ latitude }]) => latitude)).toEqual([30, 33]);
  expect(received).toHaveBeenCalledTimes(2);

  // A rough position is known already, for a while.
  await followed.getCurrentObservationGcj02('homeDisplay', false);
  expect(getLocation).not.toHaveBeenCalled();
  // The followed position is now older than the 20 seconds for which it may be reused. The phone's
  // own fix has the same timestamp, yet 21 seconds don't make it stale, so the call succeeds.
  await vi.advanceTimersByTimeAsync(21_000);
  await followed.getCurrentObservationGcj02('homeDisplay', false);
  expect(getLocation).toHaveBeenCalledTimes(1);
});

test('what is stopped while it starts leaves nothing running', async () => {
  const { followed, startTracking, stopTracking } = followedPhone();
  // The expectation is attached before the stop, so the rejection is handled when it comes.
  const starting = expect(followed.startLiveTracking()).rejects.toMatchObject({ code: 'LOCATION_CANCELLED' });
  await followed.stopLiveTracking();
  await starting;
  // Compares the counts instead of fixing them: the stop may come before the phone was told to
  // start, and then neither call is needed.
  expect(startTracking.mock.calls.length).toBe(stopTracking.mock.calls.length);
});

test('the phone may end it, and the next start begins anew', async () => {
  const { followed, startTracking, stopTracking, send } = followedPhone();
  const { ended } = await followed.startLiveTracking();
  // A terminal event carries no position; its text becomes the message of the failure in `ended`.
  send({ terminal: true, errorInfo: '系统已停止定位' });
  expect(await ended).toMatchObject({ code: 'LOCATION_TRACKING_STOPPED', message: '系统已停止定位' });
  // The service began to wait for `ended` before this test did, so it has let go of the old
  // session by now and starts a new one.
  await followed.startLiveTracking();
  expect(startTracking).toHaveBeenCalledTimes(2);
  expect(stopTracking).toHaveBeenCalledTimes(1);
});

test('a start that the phone didn’t answer in time is ended, and keeps no other from beginning', async () => {
  const { followed, startTracking, stopTracking } = followedPhone();
  startTracking.mockRejectedValueOnce(new HostError('TIMEOUT'));
  // The phone never confirms the stop, which must hold up neither the failure nor the next start.
  stopTracking.mockReturnValueOnce(new Promise(() => {}));
  await expect(followed.startLiveTracking()).rejects.toMatchObject({ code: 'TIMEOUT' });
  // Both calls carry the same session id, so what is ended is the very start that got no answer.
  expect(stopTracking.mock.lastCall).toEqual(startTracking.mock.lastCall);
  await followed.startLiveTracking();
  expect(startTracking).toHaveBeenCalledTimes(2);
});

// `ends` is how often tracking is stopped once the late answer fails. A timeout says nothing
// against a phone that already sends positions, but a refusal ends the session.
test.each([
  ['TIMEOUT', 0],
  ['LOCATION_REFUSED', 1],
])('a phone that sends a position has started before it answers: %s', async (code, ends) => {
  const { followed, startTracking, stopTracking, send } = followedPhone();
  const answer = pendingAnswer<undefined>();
  startTracking.mockReturnValueOnce(answer.promise);
  const start = followed.startLiveTracking();
  // Lets the access checks finish, so that the phone has been called and `send` finds a session id
  // and a listener.
  await vi.advanceTimersByTimeAsync(0);
  send(fix);
  const received = vi.fn();
  (await start).listen(received);
  await vi.advanceTimersByTimeAsync(0);
  expect(received).toHaveBeenCalledTimes(1);

  answer.reject(new HostError(code));
  await vi.advanceTimersByTimeAsync(0);
  expect(stopTracking).toHaveBeenCalledTimes(ends);
  await followed.startLiveTracking();
  // After the timeout the session lives on and is joined, which leaves 1 start. After the refusal
  // a second one is needed.
  expect(startTracking).toHaveBeenCalledTimes(1 + ends);
});

test('it needs notifications, and asks for them only before a departure', async () => {
  const { followed } = followedPhone();
  const status = vi.spyOn(permissions, 'status');
  // The location is granted and only the notifications are open, so the single request below must
  // be the one for notifications.
  status.mockImplementation(async (name) => (name === 'location' ? 'granted' : 'askable'));
  const refusal = { code: 'LOCATION_NOTIFICATION_PERMISSION_DENIED' };
  await expect(followed.startLiveTracking()).rejects.toMatchObject(refusal);
  expect(request).not.toHaveBeenCalled();
  request.mockResolvedValue('granted');
  await followed.prepareLiveTracking();
  expect(request).toHaveBeenCalledTimes(1);
  // `permissions` is shared by the whole file, so the spy must not outlive this test.
  status.mockRestore();
});
