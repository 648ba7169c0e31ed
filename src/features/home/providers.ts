/** What other features and the application's root need of the place at which a customer wants to be visited. */
export { homeCurrentLocationProvider } from './application/home-current-location-controller.ts';
export {
  HomeInitialLocationPermission,
  homeInitialLocationPermissionProvider,
} from './application/home-initial-location-permission.ts';
export { homeQueryLocationProvider } from './application/home-query-location-controller.ts';
export {
  homeSelectedServiceAddressProvider,
  homeServiceAddressIdProvider,
  homeServiceLocationProvider,
} from './application/home-service-location.ts';
export { homeLocationCacheProvider, homeQueryLocationCacheProvider } from './domain/home-location-caches.ts';
export type { HomeQueryLocationSelection } from './domain/home-query-location.ts';
export { type HomeServiceLocation, resolveHomeServiceAddress } from './domain/home-service-location.ts';
