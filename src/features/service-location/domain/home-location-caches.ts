import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import { port } from '#runtime/providers/index.ts';
import type { HomeQueryLocationSelection } from './home-query-location.ts';

/** Remembers where the device was last. Never fails. */
export interface HomeLocationCache {
  read(): Promise<DeviceLocationObservation | undefined>;
  write(location: DeviceLocationObservation): Promise<void>;
}

/** Remembers for which place the customer looks for technicians. Never fails. */
export interface HomeQueryLocationCache {
  read(): Promise<HomeQueryLocationSelection | undefined>;
  write(selection: HomeQueryLocationSelection): Promise<void>;
}

export const homeLocationCacheProvider = port<HomeLocationCache>('HomeLocationCache');

/** Another object for each account, and for nobody. */
export const homeQueryLocationCacheProvider = port<HomeQueryLocationCache>(
  'HomeQueryLocationCache',
  undefined,
  { keep: 'untilSignOut' },
);
