import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';

/** A location as `DeviceLocationObservation.fromResult` reads it back. */
export const storedLocation = ({
  location: { latitude, longitude },
  accuracyMeters,
  locationAcquiredAt,
  place,
}: DeviceLocationObservation) => ({
  latitude,
  longitude,
  accuracy: accuracyMeters,
  acquiredAt: locationAcquiredAt.toISOString(),
  ...place,
});
