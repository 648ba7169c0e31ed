import { addressListListenerProvider } from '#features/address/providers.ts';
import {
  homeCurrentLocationProvider,
  homeQueryLocationProvider,
} from '#features/service-location/providers.ts';
import { type Binding, fillWith, overrideWith } from '#runtime/providers/index.ts';
import { customerRefreshesProvider } from '#shared/application/feature-slots.ts';

/** Where a customer is and wants to be visited. */
export const homeBindings: readonly Binding[] = [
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
