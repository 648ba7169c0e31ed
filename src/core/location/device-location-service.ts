import { port } from '#runtime/providers/index.ts';
import type { DeviceLocationObservation } from './device-location-observation.ts';

/** What a position is needed for: it decides how exact it has to be and how long the phone may look for it. */
export type DeviceLocationPurpose =
  'homeDisplay' | 'serviceAddress' | 'businessVerificationPrecise' | 'arrivalVerification';

/**
 * The one way to learn where the device is. Failures are `DeviceLocationException`s, whose texts people may read.
 */
export interface DeviceLocationService {
  /** One position. Whoever asks the same while it is looked for gets the same. */
  getCurrentObservationGcj02(
    purpose: DeviceLocationPurpose,
    requestPermission: boolean,
  ): Promise<DeviceLocationObservation>;
  /** The same position with what stands there, if the backend knows it. */
  resolveObservationAddress(observation: DeviceLocationObservation): Promise<DeviceLocationObservation>;
  /** Whether the page of the system's settings opened. */
  openLocationSettings(): Promise<boolean>;
  openAppSettings(): Promise<boolean>;
}

export const deviceLocationServiceProvider = port<DeviceLocationService>('DeviceLocationService');
