import {
  anyAsText,
  lenient,
  listOfFitting,
  type ModelOf,
  mapped,
  number,
  optional,
  record,
  text,
  withDefault,
} from './json/index.ts';

/** Trimmed; an empty one counts as absent. */
const fact = mapped(optional(anyAsText), (value) => value?.trim() || undefined);

const regionFacts = {
  province: fact,
  provinceCode: fact,
  city: fact,
  cityCode: fact,
  district: fact,
  districtCode: fact,
};

/** A place to meet at, with its distance from the point that was asked about. Coordinates are GCJ-02. */
export const NearbyPlace = mapped(
  record({
    id: fact,
    name: fact,
    formattedAddress: fact,
    latitude: number,
    longitude: number,
    distanceMeters: withDefault(number, 0),
    /** `building`, `buildingPoi`, `streetNumber`, `poi` and others. */
    kind: fact,
    ...regionFacts,
  }),
  ({ latitude, longitude, ...place }) => ({
    ...place,
    id: place.id ?? `${latitude},${longitude}`,
    name: place.name ?? '',
    formattedAddress: place.formattedAddress ?? '',
    location: { latitude, longitude },
    distanceMeters: Math.round(place.distanceMeters),
    kind: place.kind ?? 'poi',
  }),
);
export type NearbyPlace = ModelOf<typeof NearbyPlace>;

/** Places without a name are of no use to anybody. */
const places = mapped(withDefault(listOfFitting(NearbyPlace), []), (all) => all.filter(({ name }) => name));

const pointFacts = { aoiName: fact, poiName: fact, formattedAddress: fact, ...regionFacts };

/** A device's position in the coordinates of the maps, with what is there if that was asked for. */
export const ResolvedLocationModel = record({
  /** `GCJ02`, unless the backend couldn't convert it. */
  coordType: lenient(text),
  latitude: number,
  longitude: number,
  ...pointFacts,
});
export type ResolvedLocationModel = ModelOf<typeof ResolvedLocationModel>;

export const NearbyPlacesModel = record({ places });
export type NearbyPlacesModel = ModelOf<typeof NearbyPlacesModel>;

/** What is at a point, and around it. */
export const AddressLookupModel = record({ ...pointFacts, places });
export type AddressLookupModel = ModelOf<typeof AddressLookupModel>;
