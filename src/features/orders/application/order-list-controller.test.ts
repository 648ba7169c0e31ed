import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CustomerOrdersApi } from '#api/customer-orders-api.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { OrderRealtimeChangeModel } from '#api/realtime/order-realtime-change-model.ts';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { authProvider } from '#features/auth/providers.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { cachedCustomerOrders } from '../data/cached-customer-orders.ts';
import { customerOrderCacheProvider, OrderCache, type OrderPageQuery } from '../data/order-cache.ts';
import { OrderRows, orderDefinition } from '../data/order-database.ts';
import { customerOrderRepositoryProvider } from '../domain/customer-order-repository.ts';
import { customerOrderRealtimeRepositoryProvider } from '../domain/order-realtime-repository.ts';
import {
  customerAfterSaleOrderListProvider,
  customerOrderListProvider,
  customerRegularOrderListProvider,
} from './order-list-controller.ts';

let onServer: FulfillmentOrderModel[];
const list = vi.fn(async ({ page, pageSize, hasAfterSale }: OrderPageQuery) => {
  const orders = onServer.filter(
    ({ afterSaleStatus }) => hasAfterSale === undefined || hasAfterSale === (afterSaleStatus !== undefined),
  );
  return {
    items: orders.slice((page - 1) * pageSize, page * pageSize),
    page,
    pageSize,
    total: orders.length,
  };
});
const get = vi.fn(async (id: string) => onServer.find((order) => order.id === id) as FulfillmentOrderModel);

const connection = {
  changes: new Broadcast<OrderRealtimeChangeModel>(),
  ready: new Broadcast(),
  connect: () => {},
  disconnect: () => {},
  serverTimeMs: 0,
  confirmWorkerAlert: () => {},
};
const tell = (orderId: string) =>
  connection.changes.emit({ changeType: 'STATUS', eventId: '', orderId, status: '' });

const database = openMemoryDatabase(orderDefinition);
let container: Container;
const stops: (() => void)[] = [];

/** A new start of the app, which finds what the one before has left on the device. */
function start() {
  const cache = new OrderCache('lin', async () => new OrderRows(database, 'lin'));
  const api = { list, get } as unknown as SignedIn<CustomerOrdersApi>;
  container = new Container([
    override(authProvider, {
      status: 'authenticated',
      session: { accountId: 'lin', cancellationBlocked: false, cancellationRevoked: false },
      isBusy: false,
    }),
    override(customerOrderCacheProvider, cache),
    override(customerOrderRepositoryProvider, cachedCustomerOrders(api, cache)),
    override(customerOrderRealtimeRepositoryProvider, connection),
  ]);
  const opened = container;
  stops.push(() => {
    opened.dispose();
    void cache.close();
  });
}

const watch = (provider = customerOrderListProvider) => {
  container.listen(provider, () => {});
  return container.outcome(provider);
};
const shown = (provider = customerOrderListProvider) => container.read(provider).value?.items ?? [];

beforeEach(() => {
  vi.clearAllMocks();
  onServer = Array.from({ length: 45 }, (_, place) => sampleOrder({ id: `order-${place}`, syncRevision: 1 }));
  start();
});
afterEach(() => {
  for (const stop of stops.splice(0)) stop();
});

/** The order moves on, at the server. */
function change(id: string, changes: object) {
  onServer = onServer.map((order) =>
    order.id === id ? sampleOrder({ ...order.rawJson, ...changes, syncRevision: 2 }) : order,
  );
}

test('an order that moves on is fetched once, and changes in every list where it stands', async () => {
  await Promise.all([
    watch(),
    watch(customerRegularOrderListProvider),
    watch(customerAfterSaleOrderListProvider),
  ]);
  list.mockClear();

  change('order-3', { status: 'COMPLETED' });
  tell('order-3');
  await vi.waitFor(() => expect(shown()[3]?.status).toBe('COMPLETED'));
  expect(shown(customerRegularOrderListProvider)[3]?.status).toBe('COMPLETED');
  expect(get).toHaveBeenCalledTimes(1);
  expect(list).not.toHaveBeenCalled();

  change('order-3', { afterSaleStatus: 'WAITING_WORKER' });
  tell('order-3');
  await vi.waitFor(() => expect(shown(customerAfterSaleOrderListProvider)).toHaveLength(1));
  expect(shown(customerRegularOrderListProvider).map(({ id }) => id)).not.toContain('order-3');
  expect(shown()[3]).toMatchObject({ id: 'order-3', afterSaleStatus: 'WAITING_WORKER' });

  // The orders behind it have moved up, one of them onto the page that was read already.
  const regular = container.notifier(customerRegularOrderListProvider);
  for (let page = 1; page <= 3; page++) await regular.loadMore();
  expect(shown(customerRegularOrderListProvider)).toHaveLength(44);
});

test('without a connection the last orders are there, and stay', async () => {
  await watch();
  start();
  const answer = pendingAnswer<never>();
  list.mockImplementationOnce(() => answer.promise);
  void watch();
  await vi.waitFor(() => expect(shown()).toHaveLength(20));
  expect(container.read(customerOrderListProvider)).toMatchObject({ loading: true, value: { total: 45 } });
  answer.reject(new Error('offline'));
  await vi.waitFor(() => expect(container.read(customerOrderListProvider).loading).toBe(false));
  expect(container.read(customerOrderListProvider)).toMatchObject({ hasError: false, value: { total: 45 } });
});

test('news during a load has the list loaded once more, and a list that grew stays as long', async () => {
  await watch();
  await container.notifier(customerOrderListProvider).loadMore();
  expect(shown()).toHaveLength(40);
  list.mockClear();
  container.invalidate(customerOrderListProvider);
  await vi.waitFor(() => expect(list).toHaveBeenCalledTimes(2));
  for (let times = 0; times < 3; times++) connection.ready.emit();
  await vi.waitFor(() => expect(container.read(customerOrderListProvider).loading).toBe(false));
  expect(list).toHaveBeenCalledTimes(4);
  expect(shown()).toHaveLength(40);
});
