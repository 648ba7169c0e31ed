/** What other features and the application's root need of the home: its banners, and where a customer wants to be visited. */
export { homeBannersProvider } from './application/home-banners-controller.ts';
export { homeCurrentLocationProvider } from './application/home-current-location-controller.ts';
export {
  HomeInitialLocationPermission,
  homeInitialLocationPermissionProvider,
} from './application/home-initial-location-permission.ts';
export { homeQueryLocationProvider } from './application/home-query-location-controller.ts';
export {
  homeServiceAddressIdProvider,
  homeServiceLocationProvider,
} from './application/home-service-location.ts';
export { homeBannerRepositoryProvider } from './domain/home-banner-repository.ts';
export { homeLocationCacheProvider, homeQueryLocationCacheProvider } from './domain/home-location-caches.ts';
export {
  type HomeServiceLocation,
  resolveHomeServiceAddress,
  servicePlaceAt,
} from './domain/home-service-location.ts';
