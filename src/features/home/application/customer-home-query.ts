import { customerAddressesProvider } from '#features/address/providers.ts';
import type { HomeQueryLocationSelection } from '#features/service-location/domain/home-query-location.ts';
import { servicePlaceAt } from '#features/service-location/domain/home-service-location.ts';
import {
  homeCurrentLocationProvider,
  homeQueryLocationProvider,
} from '#features/service-location/providers.ts';
import { nearbyWorkersProvider } from '#features/workers/providers.ts';
import { asyncProvider, family, provider } from '#runtime/providers/index.ts';

/** For which place the home looks for technicians: `nearby`, as soon as it is known well enough. */
export const customerHomeQueryProvider = provider('customerHomeQuery', (ref) => {
  const { value: selection, loading } = ref.watch(homeQueryLocationProvider);
  const current = ref.watch(homeCurrentLocationProvider);
  const address = selection?.address;
  // When the saved addresses have loaded, the chosen one is brought up to date, or taken away.
  if (address) ref.watch(customerAddressesProvider, () => undefined);
  const location = selection?.kind === 'device' ? current.value : selection?.location;
  const isKnown = !loading && (address ? address.locationReady : location !== undefined);
  return { selection, current, nearby: isKnown ? servicePlaceAt({ address, location }) : undefined };
});

/**
 * The technicians at the chosen place. A device never measures the same place twice: those who were near it a moment
 * ago stay until the new ones are here.
 */
export const homeNearbyWorkersProvider = family((_selection: HomeQueryLocationSelection) =>
  asyncProvider('homeNearbyWorkers', async (ref) => {
    const nearby = ref.watch(customerHomeQueryProvider, (query) => query.nearby);
    return nearby ? (await ref.need(nearbyWorkersProvider(nearby))).items : [];
  }),
);
