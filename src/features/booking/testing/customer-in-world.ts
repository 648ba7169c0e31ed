import { BookingSettingsApi } from '#api/booking-settings-api.ts';
import { CustomerAddressesApi } from '#api/customer-addresses-api.ts';
import { CustomerCouponsApi } from '#api/customer-coupons-api.ts';
import { CustomerOrdersApi } from '#api/customer-orders-api.ts';
import { CustomerWorkersApi } from '#api/customer-workers-api.ts';
import { signedInEndpoint } from '#api/deferred-endpoint.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { AuthorizedAccessToken, type AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { sessions } from '#demo/areas/sessions.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { openWorld } from '#demo/testing/open-world.ts';
import { serviceItems } from '#demo/world/services.ts';
import { customerAddressRepositoryProvider } from '#features/address/providers.ts';
import { authProvider } from '#features/auth/providers.ts';
import { customerCouponRepositoryProvider } from '#features/coupon/providers.ts';
import { type CustomerOrderRepository, customerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { homeQueryLocationCacheProvider } from '#features/service-location/providers.ts';
import { customerWorkerRepositoryProvider } from '#features/workers/providers.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { bookingSettingsRepositoryProvider } from '../application/booking-settings.ts';

/** A customer who is about to book, with a backend of their own. */
export async function enterWorld() {
  const world = await openWorld();
  // Nobody renews the token here, and a story may lead to tomorrow's first visit.
  world.demo.use(sessions).actions.setTokenLifetime(7 * 24 * 3600);
  const accessToken = await world.signIn(people[0]);
  const authorized: AuthorizedRunner = (action) => action(new AuthorizedAccessToken(accessToken, authorized));
  const signedIn = <Api>(Endpoint: Parameters<typeof world.endpoint<Api>>[0]) =>
    signedInEndpoint(async () => world.endpoint(Endpoint), authorized);
  const orders = signedIn(CustomerOrdersApi);
  const workers = signedIn(CustomerWorkersApi);
  const addresses = signedIn(CustomerAddressesApi);
  const recoveries = new Broadcast<void>();
  const container = new Container([
    override(networkRecoveryEventsProvider, (listener) => recoveries.listen(listener)),
    override(customerOrderRepositoryProvider, orders as CustomerOrderRepository),
    override(customerWorkerRepositoryProvider, workers),
    override(customerAddressRepositoryProvider, addresses),
    override(customerCouponRepositoryProvider, signedIn(CustomerCouponsApi)),
    override(bookingSettingsRepositoryProvider, world.endpoint(BookingSettingsApi)),
    override(authProvider, {
      status: 'authenticated',
      session: { accountId: accountIdOf(people[0]), cancellationBlocked: false, cancellationRevoked: false },
      isBusy: false,
    }),
    override(homeQueryLocationCacheProvider, { read: async () => undefined, write: async () => {} }),
  ]);
  return {
    ...world,
    container,
    orders,
    workers,
    addresses,
    services: serviceItems,
    networkIsBack: () => recoveries.emit(),
    leave: async () => {
      container.dispose();
      await world.demo.close();
    },
  };
}
