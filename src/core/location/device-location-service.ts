/*
 * Locates the device once or follows it, and turns what the phone measures into a GCJ-02
 * observation. A single request checks access, may reuse a recent followed position, and otherwise
 * measures, checks accuracy and age, and has the backend convert the coordinates. Following hands
 * the same access check and conversion to a `LiveLocationSession`, of which the service keeps at
 * most one current. Identical requests share one run, and callers who start tracking again join
 * the session that exists.
 */
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { locationBackendProvider } from '#api/endpoints.ts';
import type { LocationApi } from '#api/location-api.ts';
import { type AppPermissions, appPermissionsProvider } from '#core/permissions/app-permissions.ts';
import {
  type Host,
  HostError,
  host,
  hostTextForPeople,
  type LocationFix,
  longestFixAgeMs,
} from '#platform/host/index.ts';
import { KeyedFlight } from '#runtime/async/keyed-flight.ts';
import { provider } from '#runtime/providers/index.ts';
import { DeviceLocationException } from './device-location-exception.ts';
import { DeviceLocationObservation } from './device-location-observation.ts';
import {
  type DeviceLocationPolicy,
  type DeviceLocationPurpose,
  deviceLocationPolicies,
} from './device-location-policies.ts';
import { LiveLocationSession, type LiveLocations } from './live-location-session.ts';

/** A device that is followed needn't be located again for a rough position. */
const maxLiveAgeMs = 20_000;

const liveLocationUse =
  '用于技师出发后向订单用户持续共享履约位置，直到结束共享；共享期间通过前台服务保持定位并显示通知。拒绝后无法开启位置共享。';
const liveNotificationUse =
  '用于在技师持续共享履约位置期间显示位置共享通知，方便你了解共享状态。拒绝后无法开启持续共享。';

export type LocationBackend = SignedIn<LocationApi>;

/** The one way to learn where the device is. Failures are `DeviceLocationException`s, whose texts people may read. */
export class DeviceLocationService {
  readonly #host: Host;
  readonly #permissions: AppPermissions;
  readonly #backend: LocationBackend;
  /**
   * Runs under way, by purpose and by whether the person may be asked.
   */
  readonly #requests = new KeyedFlight<string>();
  /**
   * Set from the moment a start begins, not when it succeeds, until it fails, ends or is stopped.
   */
  #live?: { readonly session: LiveLocationSession; readonly started: Promise<LiveLocations> };
  #requestCount = 0;

  constructor(host: Host, permissions: AppPermissions, backend: LocationBackend) {
    this.#host = host;
    this.#permissions = permissions;
    this.#backend = backend;
  }

  /** One position. Whoever asks the same while it is looked for gets the same. */
  getCurrentObservationGcj02(
    purpose: DeviceLocationPurpose,
    requestPermission: boolean,
  ): Promise<DeviceLocationObservation> {
    // The flag is part of the key: a caller that mustn't ask for the permission must not join a
    // run that may, nor the reverse.
    return this.#requests.run(`${purpose} ${requestPermission}`, () =>
      this.#locate(deviceLocationPolicies[purpose], requestPermission),
    );
  }

  /** The same position with what is there, if the backend knows it. */
  async resolveObservationAddress({
    location,
    accuracyMeters,
    locationAcquiredAt,
  }: DeviceLocationObservation): Promise<DeviceLocationObservation> {
    const { places, ...facts } = await this.#backend.reverse(location);
    // `location` comes after the facts, so the observation keeps its own coordinates even if the
    // answer has some too. Its accuracy and time are carried over as well.
    return DeviceLocationObservation.fromResult(
      { ...facts, ...location, accuracy: accuracyMeters },
      locationAcquiredAt,
    );
  }

  /** Asks for what following the device needs, and fails if the person refuses. */
  prepareLiveTracking(): Promise<void> {
    return this.#requireLiveAccess(true);
  }

  /** Follows the device until `stopLiveTracking`, without asking for anything. Whoever starts it again joins. */
  startLiveTracking(): Promise<LiveLocations> {
    if (this.#live) return this.#live.started;
    const session = new LiveLocationSession({
      host: this.#host,
      id: `tracking-${this.#nextId()}`,
      requireAccess: () => this.#requireLiveAccess(false),
      // Live fixes are converted without an address.
      resolve: (fix) => this.#resolveSystemLocation(fix, false),
    });
    const live = { session, started: session.start() };
    // After a stop and a new start, the old session may still report its end. The comparison keeps
    // that from erasing the new one.
    const forget = () => {
      if (this.#live === live) this.#live = undefined;
    };
    // A start that succeeded is forgotten when its session ends, a failed one at once. Callers
    // still see the failure through `started`.
    live.started.then(({ ended }) => ended.then(forget), forget);
    this.#live = live;
    return live.started;
  }

  /** A start that is under way fails with `LOCATION_CANCELLED`. */
  async stopLiveTracking(): Promise<void> {
    const live = this.#live;
    // Cleared before the wait, so that a start during the stop gets a new session instead of
    // joining the one that is ending.
    this.#live = undefined;
    await live?.session.stop();
  }

  /** Whether that page of the system's settings opened. */
  async openLocationSettings(): Promise<boolean> {
    return (await this.#host.invoke('cn.kestrafe.customer/system_location', 'openLocationSettings')) ?? false;
  }

  openAppSettings(): Promise<boolean> {
    return this.#host.invoke('cn.kestrafe.customer/platform', 'openSettings', { page: 'app' });
  }

  async #locate(policy: DeviceLocationPolicy, requestPermission: boolean) {
    // Comes first even if a followed position could be reused, so switching the service off or
    // withdrawing the permission takes effect at once.
    await this.#requireAccess(policy.use, requestPermission);
    const followed = this.#live?.session.latest;
    // Only rough purposes reuse it, up to and including 20 seconds; precise ones measure anew.
    if (!policy.precise && followed && ageOf(followed.locationAcquiredAt) <= maxLiveAgeMs) return followed;
    const fix = await this.#getFix(policy);
    const { maxAcceptedAccuracyMeters } = policy;
    // A fix that reports a failure has no accuracy.
    if (maxAcceptedAccuracyMeters !== undefined && !fix.errorCode) {
      // Written as a negated `<=` so that a missing accuracy, which becomes `NaN`, is refused too.
      // With a limit of 30, 30 passes and 31 doesn't.
      if (!(Number(fix.accuracy) <= maxAcceptedAccuracyMeters)) {
        throw new DeviceLocationException(
          'LOCATION_ACCURACY_INSUFFICIENT',
          '当前位置精度不足，请移至开阔处重试',
        );
      }
    }
    return this.#resolveSystemLocation(fix, policy.requestAddress);
  }

  /**
   * Checks the service, then the permission. `denied` can only be changed in the settings, so it
   * fails without asking; otherwise the person is asked if the caller allows it, and anything but
   * `granted` fails.
   */
  async #requireAccess(use: string, requestPermission: boolean) {
    if (!(await this.#host.invoke('cn.kestrafe.customer/platform', 'isLocationServiceEnabled'))) {
      throw new DeviceLocationException(
        'LOCATION_SERVICE_DISABLED',
        '定位服务未开启，请先在系统设置中开启定位',
      );
    }
    const before = await this.#permissions.status('location');
    if (before === 'granted') return;
    if (before === 'denied') {
      throw new DeviceLocationException(
        'LOCATION_PERMISSION_DENIED_FOREVER',
        '定位权限已关闭，请前往系统设置重新开启',
      );
    }
    if (requestPermission && (await this.#permissions.request('location', '位置', use)) === 'granted') return;
    throw new DeviceLocationException('LOCATION_PERMISSION_DENIED', '未获得定位权限，无法使用当前定位功能');
  }

  /**
   * The location comes first, so the notifications are asked for only once it is granted. Whether
   * they were refused earlier or just now, the code is the same.
   */
  async #requireLiveAccess(requestPermission: boolean) {
    await this.#requireAccess(liveLocationUse, requestPermission);
    const before = await this.#permissions.status('notifications');
    if (before === 'granted') return;
    const canAsk = before === 'askable' && requestPermission;
    if (
      canAsk &&
      (await this.#permissions.request('notifications', '通知', liveNotificationUse)) === 'granted'
    )
      return;
    throw new DeviceLocationException(
      'LOCATION_NOTIFICATION_PERMISSION_DENIED',
      '持续共享位置需要通知权限，请在系统设置中开启',
    );
  }

  /**
   * One count serves tracking and single requests, so no number is used twice by this service.
   */
  #nextId() {
    this.#requestCount += 1;
    return this.#requestCount;
  }

  /** What the phone measures. */
  async #getFix(policy: DeviceLocationPolicy): Promise<LocationFix> {
    const { timeoutMs, precise } = policy;
    const requestId = `request-${this.#nextId()}`;
    const request = {
      requestId,
      timeoutMillis: timeoutMs,
      locationTimeoutSeconds: policy.locationTimeoutSeconds,
      reGeocodeTimeoutSeconds: 2,
      requestAddress: policy.requestAddress,
      precise,
      allowCache: !precise,
      waitForLatestWifi: policy.waitForLatestWifi,
      sensorEnabled: precise,
      retryTransientFailure: false,
      desiredAccuracyMeters: policy.desiredAccuracyMeters,
    };
    try {
      const fix = await this.#host.invoke('cn.kestrafe.customer/system_location', 'getLocation', request);
      // An empty answer falls through to `LOCATION_EMPTY` at the end.
      if (fix) return fix;
    } catch (error) {
      if (!(error instanceof HostError)) throw error;
      if (error.code === 'TIMEOUT') {
        // Not awaited, so the caller learns of the timeout at once. The `catch` keeps a failed
        // cancellation from becoming an unhandled rejection.
        this.#host
          .invoke('cn.kestrafe.customer/system_location', 'cancelRequest', { requestId })
          .catch(() => undefined);
        throw new DeviceLocationException(
          'LOCATION_TIMEOUT',
          hostTextForPeople(error.message) ?? '定位超时，请移动到开阔位置后重试',
        );
      }
      const text = hostTextForPeople(error.message) ?? '系统定位失败，请稍后重试';
      throw new DeviceLocationException(error.code, text);
    }
    throw new DeviceLocationException('LOCATION_EMPTY', '暂时无法获取当前位置');
  }

  /** Where on the map that is. */
  async #resolveSystemLocation(fix: LocationFix, requestAddress: boolean) {
    // A fix with an error code is let through, so that `fromResult` below reports the phone's own
    // failure and not a wrong coordinate type.
    if (!fix.errorCode && fix.coordType !== 'WGS84') {
      throw new DeviceLocationException('LOCATION_COORDINATE_SYSTEM_INVALID', '系统定位坐标类型无效');
    }
    // The coordinates are still WGS84 here. The label only gets them past the check in
    // `fromResult`, which is used for its tests of failure, mocking and range.
    const { location, accuracyMeters } = DeviceLocationObservation.fromResult({ ...fix, coordType: 'GCJ02' });
    // Before the request, so a stale fix never reaches the backend.
    const acquiredAt = acquisitionOf(fix);
    try {
      const resolved = await this.#backend.resolve(location, requestAddress);
      // The backend's fields override the phone's, the accuracy stays the phone's: 30, 120 within
      // 20 metres becomes 30.1, 120.1 within 20 metres.
      return DeviceLocationObservation.fromResult(
        { ...fix, ...resolved, accuracy: accuracyMeters },
        acquiredAt,
      );
    } catch (error) {
      if (error instanceof ApiException) throw new DeviceLocationException(error.error.code, error.message);
      // This also passes on the exceptions that `fromResult` throws above, with their codes
      // intact.
      if (!(error instanceof ApiConnectionException)) throw error;
      throw new DeviceLocationException('LOCATION_NETWORK_UNAVAILABLE', error.message);
    }
  }
}

/** In milliseconds. The phone's clock may also be ahead. */
const ageOf = (moment: Date) => Math.abs(Date.now() - moment.getTime());

function acquisitionOf({ timestampMillis }: LocationFix) {
  const acquiredAt = new Date(Number(timestampMillis));
  // False for `NaN` as well, so a missing timestamp fails here just as 0 does.
  if (!(acquiredAt.getTime() > 0)) {
    throw new DeviceLocationException('LOCATION_STALE', '定位时间无效，请重新定位');
  }
  // The age has no sign, so a fix too far in the future is refused like one too old.
  if (ageOf(acquiredAt) > longestFixAgeMs) {
    throw new DeviceLocationException('LOCATION_STALE', '定位结果已过期，请重新定位');
  }
  return acquiredAt;
}

export const deviceLocationServiceProvider = provider(
  'deviceLocationService',
  (ref) =>
    new DeviceLocationService(host, ref.read(appPermissionsProvider), ref.read(locationBackendProvider)),
  { keep: true },
);
