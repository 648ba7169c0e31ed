/*
 * Sets up a signed-in customer against a demo backend, for tests that go through the real
 * repositories. The world supplies the endpoint and the access token, and the container's
 * overrides put both under the providers, along with a session, a location cache that remembers
 * nothing and a network signal fired by hand. Call `leave` at the end to release the container and
 * the world.
 */
import {
  backendProvider,
  customerAddressRepositoryProvider,
  customerOrdersApiProvider,
  customerWorkerRepositoryProvider,
} from '#api/endpoints.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { AuthorizedAccessToken, type AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { sessions } from '#demo/areas/sessions.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { openWorld } from '#demo/testing/open-world.ts';
import { serviceItems } from '#demo/world/services.ts';
import { authProvider } from '#features/auth/providers.ts';
import { type CustomerOrderRepository, customerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { homeQueryLocationCacheProvider } from '#features/service-location/providers.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { Container, override, overrideWith } from '#runtime/providers/index.ts';

/** A customer who is about to book, with a backend of their own. */
export async function enterWorld() {
  const world = await openWorld();
  // Nobody renews the token here, and a story may lead to tomorrow's first visit.
  world.demo.use(sessions).actions.setTokenLifetime(7 * 24 * 3600);
  // Signs in after the lifetime has been set to 7 × 24 × 3600 = 604,800 seconds, so that this
  // token is issued with it.
  const accessToken = await world.signIn(people[0]);
  // Runs each action with the same token and passes itself along with it. The reference to
  // `authorized` inside its own initializer works because it is read only when an action runs.
  const authorized: AuthorizedRunner = (action) => action(new AuthorizedAccessToken(accessToken, authorized));
  const recoveries = new Broadcast<void>();
  const container = new Container([
    override(networkRecoveryEventsProvider, (listener) => recoveries.listen(listener)),
    override(backendProvider, { endpoint: world.endpoint, authorized }),
    overrideWith(
      customerOrderRepositoryProvider,
      (ref) => ref.read(customerOrdersApiProvider) as CustomerOrderRepository,
    ),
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
    orders: container.read(customerOrdersApiProvider),
    workers: container.read(customerWorkerRepositoryProvider),
    addresses: container.read(customerAddressRepositoryProvider),
    services: serviceItems,
    // Tells the listeners that the connection has recovered. Nothing else emits this here, so a
    // test decides when it happens.
    networkIsBack: () => recoveries.emit(),
    leave: async () => {
      // The container goes first, so that its providers have been disposed of before the backend
      // they talk to closes.
      container.dispose();
      await world.demo.close();
    },
  };
}
