import { locationBackendProvider } from '#api/endpoints.ts';
import type { NearbyPlace } from '#api/location-models.ts';
import { provider } from '#runtime/providers/index.ts';
import {
  type DeviceLocationObservation,
  type DeviceLocationPlace,
  placeIn,
} from './device-location-observation.ts';
import type { LocationBackend } from './device-location-service.ts';
import type { GeoPoint } from './geo-point.ts';

/** A point, and the places around it. */
export interface AddressLookupResult {
  readonly here: DeviceLocationPlace | undefined;
  readonly places: readonly NearbyPlace[];
}

/** Finds places for people to pick from. */
export class AddressLookupService {
  readonly #backend: LocationBackend;

  constructor(backend: LocationBackend) {
    this.#backend = backend;
  }

  async search(
    keyword: string,
    { city, center }: { readonly city?: string | undefined; readonly center?: GeoPoint | undefined } = {},
  ): Promise<readonly NearbyPlace[]> {
    if (!keyword.trim()) return [];
    const { places } = await this.#backend.search({
      keyword: keyword.trim(),
      ...center,
      ...(city?.trim() && { city: city.trim() }),
    });
    return places;
  }

  /** Buildings first, then house numbers, then what is larger; the nearest first among equals. */
  async reverse(point: GeoPoint): Promise<AddressLookupResult> {
    const { places, ...facts } = await this.#backend.reverse(point);
    const ranked = [...places].sort(
      (a, b) => precisionRank(a) - precisionRank(b) || a.distanceMeters - b.distanceMeters,
    );
    return { here: placeIn(facts), places: ranked };
  }

  /** Places that people know by name: compounds, shops, stations. */
  async reverseWithNearbyPois(point: GeoPoint): Promise<AddressLookupResult> {
    const nearby = this.#backend.nearby(point).catch(() => ({ places: [] }));
    const { here, places } = await this.reverse(point);
    const known = (await nearby).places;
    const candidates = known.length > 0 ? known : places.filter((place) => precisionRank(place) === 2);
    const isFirst = ({ id }: NearbyPlace, index: number) =>
      candidates.findIndex((other) => other.id === id) === index;
    return { here, places: candidates.filter(isFirst) };
  }
}

const buildingName = /\d+\s*号楼|[A-Za-z0-9一二三四五六七八九十]+\s*[幢栋座]/;

/** 0 for a building, 1 for a house number, 2 for anything larger. */
function precisionRank({ kind, name }: NearbyPlace) {
  if (kind === 'building' || kind === 'buildingPoi') return 0;
  if (kind === 'streetNumber') return 1;
  return buildingName.test(name) ? 0 : 2;
}

/** A place that a person picked, as if the device stood there. */
export function observationAt(place: NearbyPlace): DeviceLocationObservation {
  return {
    location: place.location,
    accuracyMeters: 0,
    locationAcquiredAt: new Date(),
    place: placeIn({ ...place, poiName: place.name }),
  };
}

export const addressLookupServiceProvider = provider(
  'addressLookupService',
  (ref) => new AddressLookupService(ref.read(locationBackendProvider)),
  { keep: true },
);

/** Searches are debounced: they begin when the person has stopped typing for this long. */
const typingPauseMs = 350;

export const typingPause = () => new Promise<void>((resolve) => setTimeout(resolve, typingPauseMs));
