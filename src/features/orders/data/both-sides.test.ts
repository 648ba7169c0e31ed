/*
 * Plays a customer and a technician against one demo world and checks that what happens to an
 * order reaches both. Each side has its own session, database, cache and realtime connection, so
 * news can pass between them only through the server. A test takes one step at a time, through an
 * endpoint or in the world itself, and then waits until both caches equal the server's order.
 * Later steps rely on that wait, since they build on what the step before has brought.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { CustomerOrdersApi } from '#api/customer-orders-api.ts';
import { signedInEndpoint } from '#api/deferred-endpoint.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { OrderRealtimeClient } from '#api/realtime/order-realtime-client.ts';
import { RealtimeConnectionManager } from '#api/realtime/realtime-connection-manager.ts';
import { sessionOf } from '#api/realtime/testing/manager-on.ts';
import { WorkerAfterSalesApi } from '#api/worker-after-sales-api.ts';
import { WorkerOrdersApi } from '#api/worker-orders-api.ts';
import { AuthorizedAccessToken, type AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { afterSales } from '#demo/areas/after-sales.ts';
import { checkout } from '#demo/areas/checkout.ts';
import { incidents } from '#demo/areas/incidents.ts';
import { orderStories } from '#demo/areas/order-stories.ts';
import { orders } from '#demo/areas/orders.ts';
import { timetable } from '#demo/areas/timetable.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { openWorld, type World } from '#demo/testing/open-world.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { cachedCustomerOrders } from './cached-customer-orders.ts';
import { cachedWorkerOrders } from './cached-worker-orders.ts';
import { OrderCache } from './order-cache.ts';
import { OrderRows, orderDefinition } from './order-database.ts';

const minute = 60_000;
const [lin, , shen] = people;

let world: World;
let customer: Awaited<ReturnType<typeof enter>>;
let worker: Awaited<ReturnType<typeof enter>>;
// The world has to be open first, because entering signs in and connects through it.
beforeEach(async () => {
  world = await openWorld();
  customer = await enter(lin, 'customer');
  worker = await enter(shen, 'worker');
});
// Both connections are closed before the world they talk to.
afterEach(async () => {
  customer.leave();
  worker.leave();
  await world.demo.close();
});

/** Somebody with the app open: it fetches each order of whose change it hears. */
async function enter(person: (typeof people)[number], role: 'customer' | 'worker') {
  const accountId = accountIdOf(person);
  const accessToken = await world.signIn(person);
  // The token gets the runner that made it. That works because the arrow function runs only after
  // `authorized` has been assigned.
  const authorized: AuthorizedRunner = (action) => action(new AuthorizedAccessToken(accessToken, authorized));
  const signedIn = <Api>(Endpoint: Parameters<typeof world.endpoint<Api>>[0]) =>
    signedInEndpoint(async () => world.endpoint(Endpoint), authorized);

  // A database for each side: what one has stored can't help the other.
  const database = openMemoryDatabase(orderDefinition);
  const cache = new OrderCache(role, async () => new OrderRows(database, role));
  const customerOrders = signedIn(CustomerOrdersApi);
  const workerOrders = signedIn(WorkerOrdersApi);
  const bought = cachedCustomerOrders(customerOrders, cache);
  const atWork = cachedWorkerOrders(workerOrders, cache);

  const manager = new RealtimeConnectionManager({
    apiBaseUrl: world.apiBase,
    sessionStore: { read: async () => sessionOf(accountId) },
    tokenProvider: { getAccessToken: async () => accessToken, refreshAccessToken: async () => accessToken },
    readVersion: async () => undefined,
  });
  manager.bindAccount(accountId);
  const updates = new OrderRealtimeClient(manager);
  const { get } = role === 'customer' ? bought : atWork;
  // Fetching through the cached endpoint is what brings the news into the cache; the event itself
  // supplies only the order's id.
  updates.changes.listen(({ orderId }) => void get(orderId));
  // Listens before connecting, so that the signal can't come too early to be heard.
  const isReady = new Promise<void>((resolve) => updates.ready.listen(resolve));
  updates.connect();
  await isReady;

  return {
    cache,
    bought,
    atWork,
    disputes: signedIn(WorkerAfterSalesApi),
    leave: () => manager.close(),
    /** What the server says, past the cache. */
    truth: role === 'customer' ? customerOrders.get : workerOrders.get,
  };
}

/** Waits until both have the server's order, and both know that it has come so far. */
async function bothSee(order: FulfillmentOrderModel, displayStatus: string) {
  // `truth` bypasses the cache, so asking it can't bring the cache up to date by itself. A cache
  // that doesn't know the order yet returns the one passed in, which differs from the server's
  // until the news has arrived. The status is checked too, as both could agree on an order that
  // hasn't moved.
  for (const { cache, truth } of [customer, worker]) {
    const newest = await truth(order.id);
    await expect.poll(() => cache.latest(order), { timeout: 4_000 }).toStrictEqual(newest);
    expect(cache.latest(order).displayStatus).toBe(displayStatus);
  }
}

test('both sides follow an order from the payment to a refund', async () => {
  const id = world.demo.use(orderStories).actions.create({ service: 'shoulder-neck' });
  const order = await customer.bought.get(id);
  // Neither the payment nor its settlement goes through a cache, so even the customer learns of
  // the new status from the realtime connection.
  await customer.bought.initiatePayment(id, 'ALIPAY_NATIVE');
  world.demo.use(checkout).actions.settle(id);
  await bothSee(order, 'PENDING_WORKER_ACCEPTANCE');
  await worker.atWork.transition(id, 'accept');
  await bothSee(order, 'ACCEPTED');
  await worker.atWork.transition(id, 'depart');
  await bothSee(order, 'EN_ROUTE');
  // The world takes this step, not the technician's endpoint, so both sides have to hear of it.
  world.demo.use(orders).actions.take(id, 'arrive');
  await bothSee(order, 'ARRIVED');
  // The technician needs the code that the customer sees. It is read from the customer's cache,
  // which has it only because the wait for ARRIVED came first.
  const { serviceStartVerification } = customer.cache.latest(order);
  await worker.atWork.startService(id, { serviceCode: serviceStartVerification?.code });
  await bothSee(order, 'IN_SERVICE');
  await worker.atWork.completeService(id);
  await bothSee(order, 'COMPLETED');

  // The refund asked for is 5000 cents, a part of the price, which is why the test ends in a
  // partial refund.
  const wish = { reasonCode: 'SERVICE_DISSATISFIED', reasonText: '', requestedRefundAmountCents: 5000 };
  const application = await customer.bought.createAfterSale(id, wish);
  await bothSee(order, 'AFTER_SALE_PROCESSING');
  await worker.disputes.respond(application.id, { decision: 'AGREE', statement: '同意', filePaths: [] });
  await bothSee(order, 'REFUNDING');
  // The order stays at REFUNDING until time has moved on and the timetable has caught up with it.
  world.demo.control.passTime(minute);
  world.demo.use(timetable).actions.catchUp();
  await bothSee(order, 'PARTIAL_REFUND_SUCCEEDED');
});

test('both sides follow a visit to a customer who can’t be reached', async () => {
  const id = world.demo.use(orderStories).actions.create({ service: 'shoulder-neck', until: 'arrive' });
  const order = await worker.atWork.get(id);
  await worker.atWork.startCustomerUnreachable(id);
  await bothSee(order, 'ARRIVED');
  // The order was ARRIVED before the incident as well, so only this field shows that the customer
  // has heard of it.
  expect(customer.cache.latest(order).activeServiceIncidentStatus).toBe('WAITING');
  world.demo.control.passTime(16 * minute);
  world.demo.use(incidents).actions.submit(id);
  await bothSee(order, 'AFTER_SALE_PROCESSING');
  world.demo.use(afterSales).actions.decide(id, true);
  await bothSee(order, 'REFUNDING');
  world.demo.control.passTime(minute);
  world.demo.use(timetable).actions.catchUp();
  await bothSee(order, 'PARTIAL_REFUND_SUCCEEDED');
  // The order's own status ends as CANCELLED, although the status on display tells of the refund.
  expect(customer.cache.latest(order)).toMatchObject({
    status: 'CANCELLED',
    cancelType: 'CUSTOMER_UNREACHABLE',
  });
});
