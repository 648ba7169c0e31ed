import { isLocationAccessError } from '#core/location/device-location-exception.ts';
import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { DistanceCalculator } from '#core/location/distance-calculator.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { AsyncNotifier, AsyncValue, notifier } from '#runtime/providers/index.ts';
import { homeLocationCacheProvider } from '../data/home-location-cache.ts';

/** Within the accuracy that is asked for, the device hasn't moved. */
const samePlaceMeters = 100;

/** Where the device is. The last known place shows at once, and a newer one takes over. */
export class HomeCurrentLocationController extends AsyncNotifier<DeviceLocationObservation> {
  readonly #loads = new LatestOnly();
  #reloading?: Promise<DeviceLocationObservation>;

  override async build() {
    const { ref } = this;
    ref.onDispose(() => this.#loads.cancel());
    ref.onDispose(ref.read(networkRecoveryEventsProvider)(() => this.#recover()));
    const isLatest = this.#loads.begin();
    // A reload may begin before this ends; then its outcome counts.
    try {
      const location = await this.#loadFirst(isLatest);
      if (isLatest() || !this.#reloading) return location;
    } catch (error) {
      if (isLatest() || !this.#reloading) throw error;
    }
    return this.#reloading;
  }

  /** Locates the device again. Only with `requestPermission` may the system ask the person for it. */
  async reload({ requestPermission = false } = {}): Promise<void> {
    const { ref } = this;
    this.state = this.state.toLoading();
    const isLatest = this.#loads.begin();
    this.#reloading = this.#load(isLatest, requestPermission);
    const result = await this.#reloading.then(AsyncValue.of, (error) => this.state.toFailed(error));
    if (isLatest()) this.state = result;
    // A newer load took over.
    else await ref.outcome(homeCurrentLocationProvider).catch(() => undefined);
  }

  /** Locates the device again in the background. The last known place stays unless the person has to do something. */
  async refreshSilently(): Promise<void> {
    const isLatest = this.#loads.begin();
    try {
      const location = await this.#load(isLatest);
      if (isLatest()) this.state = AsyncValue.of(location);
    } catch (error) {
      if (isLatest() && isLocationAccessError(error)) this.state = this.state.toFailed(error);
    }
  }

  /** The tries may be over: the map is asked what a position is called, so an outage fails this as well. */
  #recover() {
    const { hasError, error } = this.state;
    if (hasError && !isLocationAccessError(error)) this.ref.invalidateSelf();
  }

  async #loadFirst(isLatest: () => boolean) {
    const cached = await this.ref.read(homeLocationCacheProvider).read();
    if (!cached) return this.#load(isLatest);
    setTimeout(() => isLatest() && void this.refreshSilently());
    return cached;
  }

  async #load(isLatest: () => boolean, requestPermission = false) {
    const service = this.ref.read(deviceLocationServiceProvider);
    const fix = await service.getCurrentObservationGcj02('homeDisplay', requestPermission);
    const location = fix.place ? fix : this.#withKnownPlace(fix);
    if (isLatest()) {
      await this.ref.read(homeLocationCacheProvider).write(location);
      if (!fix.place) setTimeout(() => void this.#completeAddress(fix, isLatest));
    }
    return location;
  }

  /** The name on the screen would go and come back while the backend looks the same one up. */
  #withKnownPlace(fix: DeviceLocationObservation): DeviceLocationObservation {
    const known = this.state.value;
    if (!known?.place) return fix;
    const isNear = DistanceCalculator.between(fix.location, known.location) <= samePlaceMeters;
    return isNear ? { ...fix, place: known.place } : fix;
  }

  /** Adds the place's name a moment later, if the backend knows it. */
  async #completeAddress(location: DeviceLocationObservation, isLatest: () => boolean) {
    if (!isLatest()) return;
    const service = this.ref.read(deviceLocationServiceProvider);
    const resolved = await service.resolveObservationAddress(location).catch(() => location);
    if (!isLatest() || !resolved.place) return;
    this.state = AsyncValue.of(resolved);
    await this.ref.read(homeLocationCacheProvider).write(resolved);
  }
}

export const homeCurrentLocationProvider = notifier(
  'homeCurrentLocation',
  () => new HomeCurrentLocationController(),
  // Only the person can allow it. Another try meanwhile would fail, and overtake the one that waits for their answer.
  { keep: true, retry: (error) => !isLocationAccessError(error) },
);
