import { appPermissionsProvider } from '#core/permissions/app-permissions.ts';
import { addressListListenerProvider } from '#features/address/providers.ts';
import { authProvider } from '#features/auth/providers.ts';
import { SecureHomeLocationCache } from '#features/service-location/data/secure-home-location-cache.ts';
import { SecureHomeQueryLocationCache } from '#features/service-location/data/secure-home-query-location-cache.ts';
import {
  HomeInitialLocationPermission,
  homeCurrentLocationProvider,
  homeInitialLocationPermissionProvider,
  homeLocationCacheProvider,
  homeQueryLocationCacheProvider,
  homeQueryLocationProvider,
} from '#features/service-location/providers.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { type Binding, fillWith, override, overrideWith } from '#runtime/providers/index.ts';
import { customerRefreshesProvider } from '#shared/application/feature-slots.ts';

/** Where a customer is and wants to be visited. */
export const homeBindings: readonly Binding[] = [
  override(homeLocationCacheProvider, new SecureHomeLocationCache(secureStorage)),
  overrideWith(
    homeQueryLocationCacheProvider,
    (ref) =>
      new SecureHomeQueryLocationCache(
        secureStorage,
        ref.watch(authProvider, ({ session }) => session?.accountId),
      ),
  ),
  overrideWith(
    homeInitialLocationPermissionProvider,
    (ref) => new HomeInitialLocationPermission(ref.read(appPermissionsProvider), secureStorage),
  ),
  fillWith(customerRefreshesProvider, (ref) => ({
    resume() {
      // The person may have allowed it in the system's settings meanwhile.
      const { hasError, loading } = ref.read(homeCurrentLocationProvider);
      if (hasError && !loading) void ref.notifier(homeCurrentLocationProvider).refreshSilently();
    },
  })),
  overrideWith(
    addressListListenerProvider,
    (ref) => (addresses) => void ref.notifier(homeQueryLocationProvider).reconcileAddresses(addresses),
  ),
];
