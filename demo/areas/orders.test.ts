import { io, type Socket } from 'socket.io-client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { CustomerOrdersApi } from '#api/customer-orders-api.ts';
import { alipayPaymentUrl, type CreateCustomerOrderRequest } from '#api/customer-orders-models.ts';
import { CustomerWorkersApi } from '#api/customer-workers-api.ts';
import { WorkerOrdersApi } from '#api/worker-orders-api.ts';
import { type OrderListTab, visibleOrders } from '#features/orders/domain/order-list-tab.ts';
import { accountIdOf, people } from '../people.ts';
import { openWorld, type World } from '../testing/open-world.ts';
import { addresses } from './addresses.ts';
import { slotAt } from './bookings.ts';
import { checkout } from './checkout.ts';
import { conversations } from './conversations.ts';
import { orders } from './orders.ts';
import { timetable } from './timetable.ts';

const [customer, , technician] = people;
const minute = 60_000;

let world: World;
let token: string;
let bought: CustomerOrdersApi;
beforeEach(async () => {
  world = await openWorld();
  token = await world.signIn(customer);
  bought = world.endpoint(CustomerOrdersApi);
});
afterEach(() => world.demo.close());

/** A booking as the app makes it: a free time, and what the way costs then. */
async function wish(changes: Partial<CreateCustomerOrderRequest> = {}): Promise<CreateCustomerOrderRequest> {
  const workers = world.endpoint(CustomerWorkersApi);
  const { id: addressId = '' } =
    world.demo.use(addresses).actions.addressesOf(accountIdOf(customer))[0] ?? {};
  const service = { serviceItemId: 'shoulder-neck', addressId, quantity: 1, workerNo: 'JS1003' };
  const [slot] = await workers.listAvailableSlots(token, service);
  if (!slot) throw new Error('There is no free time');
  const start = { date: slotAt(slot.date).date, startTime: slot.startTime };
  const visit = { ...start, workerNo: service.workerNo, addressId, travelMode: 'TAXI' };
  const { fareQuoteId } = await workers.estimateFare(token, visit);
  return {
    ...service,
    ...visit,
    fareQuoteId,
    clientRequestId: 'ios_1',
    paymentClientScene: 'ALIPAY_NATIVE',
    ...changes,
  };
}

test('both sides play an order to its end and hear of every step', async () => {
  const atWork = world.endpoint(WorkerOrdersApi);
  const workerToken = await world.signIn(technician);
  const heard: string[] = [];
  const sockets = await Promise.all([listen(token, heard), listen(workerToken, heard)]);
  const revisions: bigint[] = [];
  const follow = async (status: string) => {
    const order = await bought.get(token, id);
    expect(order.status).toBe(status);
    expect((await atWork.get(workerToken, id)).syncRevision).toBe(order.syncRevision);
    revisions.push(BigInt(order.syncRevision ?? 0));
    return order;
  };

  const { id, payment } = await bought.create(token, await wish());
  await follow('PENDING_PAYMENT');
  // The customer taps the button of the provider's page.
  await fetch(`${payment && alipayPaymentUrl(payment)}/succeed`, { method: 'POST' });
  await follow('PENDING_WORKER_ACCEPTANCE');
  await atWork.transition(workerToken, id, 'accept');
  await follow('ACCEPTED');
  await atWork.transition(workerToken, id, 'depart');
  await expect(atWork.checkArrivalLocation(workerToken, id)).rejects.toMatchObject({
    error: { code: 'ORDER_LIVE_LOCATION_UNAVAILABLE' },
  });
  const { address } = await follow('EN_ROUTE');
  await atWork.updateLiveLocation(workerToken, id, {
    latitude: address.latitude ?? 0,
    longitude: address.longitude ?? 0,
    accuracyMeters: 9,
    locationAcquiredAt: new Date(),
  });
  await expect(atWork.checkArrivalLocation(workerToken, id)).resolves.toMatchObject({ withinRange: true });
  await expect(atWork.confirmArrival(workerToken, id, [], '')).rejects.toThrow('现场照片');
  world.demo.use(orders).actions.take(id, 'arrive');

  const { serviceStartVerification } = await follow('ARRIVED');
  expect((await atWork.get(workerToken, id)).serviceStartVerification).toBeUndefined();
  await expect(atWork.startService(workerToken, id, { serviceCode: '0000' })).rejects.toThrow('服务码不正确');
  await atWork.startService(workerToken, id, { serviceCode: serviceStartVerification?.code });
  await follow('IN_SERVICE');
  await atWork.completeService(workerToken, id);
  await follow('COMPLETED');
  await expect(atWork.completeService(workerToken, id)).rejects.toMatchObject({
    error: { code: 'STATE_CHANGED' },
  });

  expect(revisions).toEqual([...revisions].sort((one, other) => (one < other ? -1 : 1)));
  const steps = ['PENDING_WORKER_ACCEPTANCE', 'ACCEPTED', 'EN_ROUTE', 'ARRIVED', 'IN_SERVICE', 'COMPLETED'];
  await expect
    .poll(() => steps.map((step) => heard.filter((status) => status === step).length))
    .toEqual([
      // The place on the way is told to the customer alone.
      2, 2, 3, 2, 2, 2,
    ]);
  for (const socket of sockets) socket.disconnect();
});

test('the counters say how many orders their lists show', async () => {
  const { items } = await bought.list(token, { page: 1, pageSize: 100 });
  const { pendingPayment, pendingAcceptance, active } = await bought.summary(token);
  const shown = (tab: OrderListTab) => visibleOrders(tab, items).length;
  expect({ pendingPayment, pendingAcceptance, active }).toEqual({
    pendingPayment: shown('pendingPayment'),
    pendingAcceptance: shown('pendingAcceptance'),
    active: shown('active'),
  });
});

test('the same booking sent again is the same order, and another one is refused', async () => {
  const booking = await wish({ couponId: 'coupon-85' });
  world.demo.control.disturb('POST /customer/orders', { lose: 'answer' });
  await expect(bought.create(token, booking)).rejects.toThrow();
  world.demo.control.passTime(11 * minute);
  const order = await bought.create(token, { ...booking, paymentClientScene: 'APP_WECHAT_MINI_PROGRAM' });
  expect(order.payment?.launchTarget?.type).toBe('WECHAT_MINI_PROGRAM');
  expect(world.demo.use(orders).actions.ordersOf(accountIdOf(customer))[0]?.id).toBe(order.id);
  await expect(bought.create(token, { ...booking, quantity: 2 })).rejects.toMatchObject({
    error: { code: 'ORDER_REQUEST_CONFLICT' },
  });

  const refusedWith = (code: string) => ({ error: { code } });
  const another = { ...booking, clientRequestId: 'ios_2' };
  await expect(bought.create(token, another)).rejects.toMatchObject(refusedWith('WORKER_TIME_UNAVAILABLE'));
  await bought.cancelUnpaid(token, order.id);
  await expect(bought.create(token, another)).rejects.toMatchObject(refusedWith('FARE_QUOTE_EXPIRED'));
  // The cancelled order has given its coupon back.
  const { id } = await bought.create(token, await wish({ couponId: 'coupon-85', clientRequestId: 'ios_2' }));
  const third = await wish({ couponId: 'coupon-85', clientRequestId: 'ios_3' });
  await expect(bought.create(token, third)).rejects.toMatchObject(refusedWith('COUPON_NOT_AVAILABLE'));
  expect(id).not.toBe(order.id);
});

test('a payment may be refused, given up, left unclear or come too late, but never counts twice', async () => {
  const { settle, friendPays } = world.demo.use(checkout).actions;
  const { id } = await bought.create(token, await wish());
  settle(id, 'fail');
  expect((await bought.queryPayment(token, id)).payment?.status).toBe('FAILED');
  await bought.initiatePayment(token, id, 'APP_WECHAT_MINI_PROGRAM');
  settle(id, 'leaveOpen');
  expect((await bought.friendPayInvite(token, id)).status).toBe('CONFIRMING');
  await expect(bought.initiatePayment(token, id, 'ALIPAY_NATIVE')).rejects.toMatchObject({
    error: { code: 'PAYMENT_INITIATION_IN_PROGRESS' },
  });

  world.demo.control.passTime(16 * minute);
  expect(await bought.get(token, id)).toMatchObject({ status: 'CANCELLED', cancelType: 'SYSTEM_CANCELLED' });
  settle(id, 'succeed');
  expect((await bought.get(token, id)).displayStatus).toBe('REFUNDING');
  world.demo.control.passTime(minute);
  world.demo.use(timetable).actions.catchUp();
  const { displayStatus, succeededRefundAmountCents, amount } = await bought.get(token, id);
  expect([displayStatus, succeededRefundAmountCents]).toEqual(['REFUND_SUCCEEDED', amount.totalCents]);

  const next = await bought.create(token, await wish({ clientRequestId: 'ios_2' }));
  friendPays(next.id);
  expect((await bought.friendPayInvite(token, next.id)).status).toBe('PAID');
  const { order } = await bought.requestRefund(token, next.id);
  expect(order).toMatchObject({ status: 'CANCELLED', displayStatus: 'REFUNDING' });
});

async function listen(accessToken: string, heard: string[]): Promise<Socket> {
  const socket = io(`${world.demo.url}/orders`, {
    auth: { token: accessToken },
    transports: ['websocket'],
    forceNew: true,
  });
  socket.on('order.changed', ({ status }) => heard.push(status));
  await new Promise((resolve) => socket.once('order.ready', resolve));
  return socket;
}

test('a technician whom nobody plays accepts what is paid for, and says so', async () => {
  const { id } = await bought.create(token, await wish());
  const { control, use } = world.demo;
  const later = (seconds: number) => {
    control.passTime(seconds * 1000);
    use(timetable).actions.catchUp();
  };
  later(30);
  expect(use(orders).named(id).status).toBe('PENDING_PAYMENT');
  use(checkout).actions.settle(id);
  later(80);
  expect(use(orders).named(id).status).toBe('ACCEPTED');
  const { customer, technician } = use(orders).named(id);
  const talk = use(conversations).between(technician.accountId, customer.id);
  expect([...talk.messages.values()].at(-1)?.content).toContain('已接单');
});
