import { SessionExpiredException } from '#api/client/errors.ts';
import { customerOrdersApiProvider, workerOrdersApiProvider } from '#api/endpoints.ts';
import { OrderRealtimeClient } from '#api/realtime/order-realtime-client.ts';
import { cachedCustomerOrders } from '#features/orders/data/cached-customer-orders.ts';
import { cachedWorkerOrders } from '#features/orders/data/cached-worker-orders.ts';
import {
  customerOrderCacheProvider,
  customerOrderRealtimeProvider,
  customerOrderRealtimeRepositoryProvider,
  customerOrderRepositoryProvider,
  keepWorkerOrdersFresh,
  OrderCache,
  workerOrderCacheProvider,
  workerOrderRealtimeRepositoryProvider,
  workerOrderRepositoryProvider,
} from '#features/orders/providers.ts';
import { type Binding, fillWith, override, overrideWith, type Ref } from '#runtime/providers/index.ts';
import { customerRefreshesProvider, workerRefreshesProvider } from '#shared/application/feature-slots.ts';
import type { Network } from './network-bindings.ts';

export function orderBindings({ realtime }: Network): readonly Binding[] {
  return [
    fillWith(customerRefreshesProvider, warmUp(customerOrderCacheProvider)),
    fillWith(customerRefreshesProvider, (ref) => ({
      resume() {
        // Whoever shows orders then loads them again.
        if (ref.exists(customerOrderRealtimeProvider)) ref.notifier(customerOrderRealtimeProvider).resume();
      },
    })),
    fillWith(workerRefreshesProvider, warmUp(workerOrderCacheProvider)),
    fillWith(workerRefreshesProvider, keepWorkerOrdersFresh),
    overrideWith(customerOrderRepositoryProvider, (ref) =>
      cachedCustomerOrders(
        ref.watch(customerOrdersApiProvider),
        ref.watch(customerOrderCacheProvider) ?? nobodysOrders(),
      ),
    ),
    overrideWith(workerOrderRepositoryProvider, (ref) =>
      cachedWorkerOrders(
        ref.watch(workerOrdersApiProvider),
        ref.watch(workerOrderCacheProvider) ?? nobodysOrders(),
      ),
    ),
    override(customerOrderRealtimeRepositoryProvider, new OrderRealtimeClient(realtime)),
    override(workerOrderRealtimeRepositoryProvider, new OrderRealtimeClient(realtime)),
  ];
}

const nobodysOrders = () =>
  new OrderCache('', async () => {
    throw new SessionExpiredException();
  });

/** Reads the first orders as soon as the shell lies beneath the splash, so that their list needn't wait for it. */
const warmUp = (orderCache: typeof customerOrderCacheProvider) => (ref: Ref) => {
  ref
    .read(orderCache)
    ?.readPage()
    .catch(() => undefined);
  return {};
};
