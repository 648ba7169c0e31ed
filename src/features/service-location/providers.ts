/** What other features need of the place where a customer wants to be visited. */
export { homeCurrentLocationProvider } from './application/home-current-location-controller.ts';
export { homeInitialLocationPermissionProvider } from './application/home-initial-location-permission.ts';
export { homeQueryLocationProvider } from './application/home-query-location-controller.ts';
export {
  homeSelectedServiceAddressProvider,
  homeServiceAddressIdProvider,
  homeServiceLocationProvider,
} from './application/home-service-location.ts';
export { homeLocationCacheProvider } from './data/home-location-cache.ts';
export { homeQueryLocationCacheProvider } from './data/home-query-location-cache.ts';
export {
  type HomeServiceLocation,
  resolveHomeServiceAddress,
  servicePlaceAt,
} from './domain/home-service-location.ts';
