import { provider } from '#runtime/providers/index.ts';
import { homeServiceLocationAt } from '../domain/home-service-location.ts';
import { homeCurrentLocationProvider } from './home-current-location-controller.ts';
import { homeQueryLocationProvider } from './home-query-location-controller.ts';

/** The place for which technicians are looked up, as soon as it is known. */
export const homeServiceLocationProvider = provider('homeServiceLocation', (ref) => {
  const selection = ref.watch(homeQueryLocationProvider, ({ value }) => value);
  if (selection?.kind !== 'device') return selection && homeServiceLocationAt(selection);
  const location = ref.watch(homeCurrentLocationProvider, ({ value }) => value);
  return location && homeServiceLocationAt({ location });
});

/** The saved address at which the customer wants to be visited, if it is one. */
export const homeSelectedServiceAddressProvider = provider('homeSelectedServiceAddress', (ref) =>
  ref.watch(homeQueryLocationProvider, ({ value }) => value?.address),
);

export const homeServiceAddressIdProvider = provider('homeServiceAddressId', (ref) =>
  ref.watch(homeSelectedServiceAddressProvider, (address) => address?.id),
);
