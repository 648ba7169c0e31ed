/*
 * Builds a container in which a customer is already signed in, with orders that come from a given
 * API and a cache on an in-memory database. The cache is shared by the repository and the cache
 * provider, so a test can look into what the repository stored. Realtime is replaced by two
 * broadcasts that the test fires by hand. Whoever calls this must call `leave` at the end.
 */
import type { CustomerOrdersApi } from '#api/customer-orders-api.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { OrderRealtimeChangeModel } from '#api/realtime/order-realtime-change-model.ts';
import { authProvider } from '#features/auth/providers.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { cachedCustomerOrders } from '../data/cached-customer-orders.ts';
import { customerOrderCacheProvider, OrderCache } from '../data/order-cache.ts';
import { OrderRows, orderDefinition } from '../data/order-database.ts';
import { customerOrderRepositoryProvider } from '../domain/customer-order-repository.ts';
import { customerOrderRealtimeRepositoryProvider } from '../domain/order-realtime-repository.ts';

/** What the device remembers from one start to the next. */
export const emptyDevice = () => openMemoryDatabase(orderDefinition);

/**
 * Passing the same device to a second customer plays a restart with what the first one stored; the
 * default makes a new one for each call.
 */
type Device = ReturnType<typeof emptyDevice>;

/** A signed-in customer whose orders come from `api`. */
export function customerAtHome(
  api: Partial<SignedIn<CustomerOrdersApi>>,
  device: Device | Promise<Device> = emptyDevice(),
) {
  const changes = new Broadcast<OrderRealtimeChangeModel>();
  const ready = new Broadcast();
  // The rows are opened in a callback that awaits the device, which is why a promise of one will
  // do as well. The account id must match the session's below.
  const cache = new OrderCache('lin', async () => new OrderRows(await device, 'lin'));
  const container = new Container([
    override(authProvider, {
      status: 'authenticated',
      session: { accountId: 'lin', cancellationBlocked: false, cancellationRevoked: false },
      isBusy: false,
    }),
    override(customerOrderCacheProvider, cache),
    override(
      customerOrderRepositoryProvider,
      cachedCustomerOrders(api as SignedIn<CustomerOrdersApi>, cache),
    ),
    override(customerOrderRealtimeRepositoryProvider, {
      changes,
      ready,
      // Connecting does nothing here: changes come only through `emit`, and readiness only through
      // `reconnect`.
      connect: () => {},
      disconnect: () => {},
      serverTimeMs: 0,
      confirmWorkerAlert: () => {},
    }),
  ]);
  return {
    container,
    cache,
    /** The server announces a change. */
    emit: (orderId: string, changeType = 'STATUS') =>
      changes.emit({ changeType, eventId: '', occurredAt: new Date(), orderId, status: '' }),
    reconnect: () => ready.emit(),
    leave() {
      container.dispose();
      // Closed after the container is disposed, and not awaited, so `leave` returns at once.
      void cache.close();
    },
  };
}
