import type { WorkerPosition } from '#api/worker-orders-models.ts';
import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';

/** A measured place as the backend takes it. */
export const positionOf = ({
  location: { latitude, longitude },
  accuracyMeters,
  locationAcquiredAt,
}: DeviceLocationObservation): WorkerPosition => ({
  latitude,
  longitude,
  accuracyMeters,
  locationAcquiredAt,
});
