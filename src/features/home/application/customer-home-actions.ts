import { serviceCatalogProvider } from '#features/service-catalog/providers.ts';
import { isHomeQueryLocationInDifferentCity } from '#features/service-location/domain/home-query-location.ts';
import {
  homeCurrentLocationProvider,
  homeQueryLocationProvider,
} from '#features/service-location/providers.ts';
import { nearbyWorkersProvider } from '#features/workers/providers.ts';
import { provider, type Ref } from '#runtime/providers/index.ts';
import { homeBannersProvider } from './home-banners-controller.ts';

/** Two cities by name, as far as they have one. */
export interface CityMismatch {
  readonly current?: string | undefined;
  readonly selected?: string | undefined;
}

export class CustomerHomeActions {
  readonly #ref: Ref;

  constructor(ref: Ref) {
    this.#ref = ref;
  }

  /** Loads everything on the home page again. Never fails: each section shows its own failure. */
  async refresh(): Promise<void> {
    const ref = this.#ref;
    ref.invalidate(nearbyWorkersProvider);
    await Promise.all([
      ref.notifier(serviceCatalogProvider).reload(),
      ref.notifier(homeBannersProvider).reload(),
      ref.notifier(homeCurrentLocationProvider).reload(),
    ]);
  }

  /** The place that an earlier start remembered lies in another city than the device, and nobody was asked yet. */
  get cityMismatch(): CityMismatch | undefined {
    const ref = this.#ref;
    const { restored, acknowledged } = ref.notifier(homeQueryLocationProvider);
    const { value: selection } = ref.read(homeQueryLocationProvider);
    const { value: device } = ref.read(homeCurrentLocationProvider);
    if (!restored || acknowledged || !selection || !device) return undefined;
    if (!isHomeQueryLocationInDifferentCity(selection, device)) return undefined;
    return {
      current: device.place?.city,
      selected: selection.address?.cityName ?? selection.location?.place?.city,
    };
  }

  /** Goes to where the device is, or stays with the remembered place. */
  async resolveCityMismatch(confirmed: boolean): Promise<void> {
    const places = this.#ref.notifier(homeQueryLocationProvider);
    if (confirmed) await places.selectDeviceLocation();
    else places.acknowledgeRestoredCityMismatch();
  }
}

export const customerHomeActionsProvider = provider(
  'customerHomeActions',
  (ref) => new CustomerHomeActions(ref),
);
