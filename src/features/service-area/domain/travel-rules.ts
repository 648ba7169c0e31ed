import type { WorkerCommercialPolicyModel } from '#api/worker-commercial-policy-models.ts';
import type { ServiceAreaDraft } from '#api/worker-service-area-api.ts';
import type { WorkerServiceAreaModel } from '#api/worker-service-area-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import {
  type DeviceLocationObservation,
  type DeviceLocationPlace,
  displayNameOf,
} from '#core/location/device-location-observation.ts';

type Bounds = Pick<
  WorkerServiceAreaModel,
  'radiusMeters' | 'minimumRadiusMeters' | 'defaultRadiusMeters' | 'maximumRadiusMeters'
>;

/** The backend counts in metres, people in whole kilometres. */
const kilometersOf = (meters: number) => Math.round(meters / 1000);
const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value));

export const serviceRadiusKilometers = (area: Bounds) =>
  clamp(
    kilometersOf(area.radiusMeters ?? area.defaultRadiusMeters),
    Math.ceil(area.minimumRadiusMeters / 1000),
    Math.floor(area.maximumRadiusMeters / 1000),
  );

/** Never beyond the service radius. */
export const freeTravelKilometers = (meters: number, area: Bounds) =>
  clamp(kilometersOf(meters), 1, serviceRadiusKilometers(area));

type Offer = Pick<WorkerCommercialPolicyModel, 'distanceOptionsKilometers'>;

export const serviceRadiusOptions = (
  { distanceOptionsKilometers }: Offer,
  { minimumRadiusMeters, maximumRadiusMeters }: Bounds,
) =>
  distanceOptionsKilometers.filter(
    (kilometers) => kilometers * 1000 >= minimumRadiusMeters && kilometers * 1000 <= maximumRadiusMeters,
  );

export const freeTravelOptions = ({ distanceOptionsKilometers }: Offer, area: Bounds) =>
  distanceOptionsKilometers.filter((kilometers) => kilometers <= serviceRadiusKilometers(area));

/** The earlier one where two are equally near. */
export const nearestTo = (value: number, options: readonly number[]) =>
  options.reduce<number | undefined>(
    (best, option) =>
      best === undefined || Math.abs(option - value) < Math.abs(best - value) ? option : best,
    undefined,
  );

const travelModes = ['TAXI', 'TRANSIT'] as const;
export type TravelMode = (typeof travelModes)[number];

/** Always in the same order; nothing if it was the last one. */
export function withTravelMode(modes: readonly string[], changed: TravelMode, isOn: boolean) {
  const next = travelModes.filter((mode) => (mode === changed ? isOn : modes.includes(mode)));
  return next.length > 0 ? next : undefined;
}

const municipalities = /^(?:北京|上海|天津|重庆)市?$/;

/** The region as it is saved. A municipality is province and city at once; without a district it is none. */
export function workerServiceRegionFromPlace({ province, city, district }: DeviceLocationPlace) {
  const wholeCity = city ?? (province && municipalities.test(province) ? province : undefined);
  return province && wholeCity && district ? { province, city: wholeCity, district } : undefined;
}

/** A picked place as the one from which the technician sets out; nothing if it isn't known what is there. */
export function areaPlaceOf({ location, place }: DeviceLocationObservation): AreaPlace | undefined {
  if (!place) return undefined;
  return {
    latitude: Number(location.latitude.toFixed(7)),
    longitude: Number(location.longitude.toFixed(7)),
    locationName: displayNameOf(place),
    serviceRegion: workerServiceRegionFromPlace(place),
  };
}
type AreaPlace = Omit<ServiceAreaDraft, 'radiusMeters'>;

/** The whole area, as the backend takes it: with what was touched, and a radius that the platform allows. */
export function areaWith(
  touched: Partial<ServiceAreaDraft>,
  saved: WorkerServiceAreaModel,
): ServiceAreaDraft {
  const area = { ...saved, ...touched };
  const { latitude, longitude, locationName = '', serviceRegion } = area;
  if (latitude === undefined || longitude === undefined) throw new StateError(incompletePlace);
  const radiusMeters = serviceRadiusKilometers(area) * 1000;
  return { latitude, longitude, locationName, serviceRegion, radiusMeters };
}

export const incompletePlace = '请先选择完整的接单地点';
