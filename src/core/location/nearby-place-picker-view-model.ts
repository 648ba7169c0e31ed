import type { NearbyPlace } from '#api/location-models.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { StateHolder } from '#runtime/state-holder.ts';
import { type AddressLookupService, observationAt, typingPause } from './address-lookup-service.ts';
import { type DeviceLocationObservation, displayNameOf } from './device-location-observation.ts';
import type { DeviceLocationService } from './device-location-service.ts';
import { isSamePoint } from './geo-point.ts';

interface NearbyPlacePickerOptions {
  /** Where to begin; without it, where the device is. */
  readonly anchor?: DeviceLocationObservation | undefined;
  /** Technicians search in the city of the anchor only. */
  readonly workerMode: boolean;
}

interface NearbyPlacePickerState {
  /** The point whose surroundings are listed. */
  readonly anchor?: DeviceLocationObservation | undefined;
  readonly isAnchorFromDevice: boolean;
  readonly places: readonly NearbyPlace[];
  readonly selected?: NearbyPlace | undefined;
  readonly isLocating: boolean;
  readonly isLoading: boolean;
  readonly locationError?: string | undefined;
  readonly lookupError?: string | undefined;
}

/** The places around a point, a search near it, and the one that is picked. What comes late is dropped. */
export class NearbyPlacePickerViewModel extends StateHolder<NearbyPlacePickerState> {
  readonly #lookup: AddressLookupService;
  readonly #device: DeviceLocationService;
  readonly #workerMode: boolean;
  readonly #steps = new LatestOnly();
  #keyword = '';

  constructor(
    lookup: AddressLookupService,
    device: DeviceLocationService,
    { anchor, workerMode }: NearbyPlacePickerOptions,
  ) {
    super({ anchor, isAnchorFromDevice: false, places: [], isLocating: false, isLoading: false });
    this.#lookup = lookup;
    this.#device = device;
    this.#workerMode = workerMode;
  }

  /** Asks for no permission: the person has only opened a page. */
  start(): Promise<void> {
    return this.state.anchor ? this.load() : this.relocate({ requestPermission: false });
  }

  async relocate({ requestPermission = true } = {}): Promise<void> {
    if (this.state.isLocating) return;
    const isLatest = this.#steps.begin();
    this.update({
      isLocating: true,
      isLoading: false,
      selected: undefined,
      places: [],
      locationError: undefined,
      lookupError: undefined,
    });
    const anchor = await this.#device
      .getCurrentObservationGcj02('homeDisplay', requestPermission)
      .catch(() => undefined);
    if (!isLatest()) return;
    if (!anchor) {
      this.update({ isLocating: false, locationError: '定位暂不可用，可重新定位或手动搜索' });
      return;
    }
    this.update({ anchor, isAnchorFromDevice: true, isLocating: false });
    await this.load();
  }

  /** Lists what was searched for, or else what is around the anchor. */
  async load({ preserveSelection = false } = {}): Promise<void> {
    const isLatest = this.#steps.begin();
    const { anchor } = this.state;
    const kept = preserveSelection ? this.state.selected : undefined;
    const isLoading = this.#keyword !== '' || anchor !== undefined;
    this.update({ selected: kept, places: [], lookupError: undefined, isLoading });
    if (!isLoading) return;
    try {
      const found = await this.#find(anchor);
      if (!isLatest()) return;
      const others = found.filter(
        ({ name, location }) => !(kept?.name === name && isSamePoint(kept.location, location)),
      );
      this.update({ places: kept ? [kept, ...others] : found, isLoading: false });
    } catch {
      if (isLatest()) this.update({ lookupError: '地址查询失败，请重试', isLoading: false });
    }
  }

  /** Waits for a pause in typing, unless the person asked for the search. */
  async search(text: string, { immediately = false } = {}): Promise<void> {
    const isLatest = this.#steps.begin();
    this.#keyword = text.trim();
    this.update({
      selected: undefined,
      places: [],
      lookupError: undefined,
      isLocating: false,
      isLoading: this.#keyword !== '' || this.state.anchor !== undefined,
    });
    if (!immediately) await typingPause();
    if (isLatest()) await this.load();
  }

  select(place: NearbyPlace) {
    this.update({ selected: place });
  }

  /** Goes on around a place that was found by its name, with that place picked. */
  async acceptSearch(anchor: DeviceLocationObservation): Promise<void> {
    const { location, place } = anchor;
    if (!place) return;
    const { latitude, longitude } = location;
    const { province, provinceCode, city, cityCode, district, districtCode, formattedAddress = '' } = place;
    const selected: NearbyPlace = {
      id: `search_${latitude}_${longitude}`,
      name: displayNameOf(place),
      formattedAddress,
      location,
      distanceMeters: 0,
      kind: 'poi',
      ...{ province, provinceCode, city, cityCode, district, districtCode },
    };
    this.update({ anchor, isAnchorFromDevice: false, isLocating: false, locationError: undefined, selected });
    await this.load({ preserveSelection: true });
  }

  /** What the person can confirm. */
  get selection(): DeviceLocationObservation | undefined {
    const { selected, isLoading, isLocating } = this.state;
    return selected && !isLoading && !isLocating ? observationAt(selected) : undefined;
  }

  dispose() {
    this.#steps.cancel();
  }

  async #find(anchor: DeviceLocationObservation | undefined): Promise<readonly NearbyPlace[]> {
    if (this.#keyword || !anchor) {
      const city = this.#workerMode ? anchor?.place?.city : undefined;
      return this.#lookup.search(this.#keyword, { city, center: anchor?.location });
    }
    const { here, places } = await this.#lookup.reverseWithNearbyPois(anchor.location);
    // A position that the device has just measured has no name yet.
    if (anchor === this.state.anchor && !anchor.place) this.update({ anchor: { ...anchor, place: here } });
    return places;
  }
}
