import { afterEach, beforeEach, expect, test } from 'vitest';
import { CustomerOrdersApi } from '#api/customer-orders-api.ts';
import { WorkerAfterSalesApi } from '#api/worker-after-sales-api.ts';
import { WorkerOrdersApi } from '#api/worker-orders-api.ts';
import { people } from '../people.ts';
import { openWorld, type World } from '../testing/open-world.ts';
import { afterSales } from './after-sales.ts';
import { incidents } from './incidents.ts';
import { orderStories } from './order-stories.ts';

const minute = 60_000;
const [customer, , technician] = people;

let world: World;
let customerToken: string;
let workerToken: string;
let bought: CustomerOrdersApi;
let atWork: WorkerOrdersApi;
let disputes: WorkerAfterSalesApi;
beforeEach(async () => {
  world = await openWorld();
  customerToken = await world.signIn(customer);
  workerToken = await world.signIn(technician);
  bought = world.endpoint(CustomerOrdersApi);
  atWork = world.endpoint(WorkerOrdersApi);
  disputes = world.endpoint(WorkerAfterSalesApi);
});
afterEach(() => world.demo.close());

const order = (until: 'depart' | 'arrive' | 'start' | 'complete') =>
  world.demo.use(orderStories).actions.create({ service: 'shoulder-neck', until });
const agree = { decision: 'AGREE', statement: '同意', filePaths: [] } as const;
const refuse = { decision: 'REJECT', statement: '不同意', filePaths: [] } as const;
const wish = (reasonCode: string, requestedRefundAmountCents?: number) => ({
  reasonCode,
  reasonText: '',
  requestedRefundAmountCents,
});

test('a refund in part leaves a visit that has begun as it is, one in full ends it', async () => {
  const id = order('start');
  const first = await bought.createAfterSale(customerToken, id, wish('INSUFFICIENT_DURATION', 4000));
  expect(await bought.get(customerToken, id)).toMatchObject({
    status: 'IN_SERVICE',
    displayStatus: 'AFTER_SALE_PROCESSING',
    afterSaleStatus: 'WAITING_WORKER',
  });
  await expect(bought.createAfterSale(customerToken, id, wish('OTHER'))).rejects.toThrow('正在处理');
  await disputes.respond(workerToken, first.id, agree);
  expect((await atWork.get(workerToken, id)).displayStatus).toBe('REFUNDING');
  world.demo.control.passTime(minute);
  const { status, displayStatus, amount } = await bought.get(customerToken, id);
  expect([status, displayStatus]).toEqual(['IN_SERVICE', 'PARTIAL_REFUND_SUCCEEDED']);

  const tooMuch = wish('OTHER', amount.totalCents - 3999);
  await expect(bought.createAfterSale(customerToken, id, tooMuch)).rejects.toThrow('剩余可退金额');
  const rest = await bought.createAfterSale(customerToken, id, wish('OTHER', amount.totalCents - 4000));
  await disputes.respond(workerToken, rest.id, agree);
  world.demo.control.passTime(minute);
  expect(await bought.get(customerToken, id)).toMatchObject({
    status: 'CANCELLED',
    displayStatus: 'REFUND_SUCCEEDED',
    succeededRefundAmountCents: amount.totalCents,
  });
});

test('where the two can’t agree, the customer tries again and then the platform decides', async () => {
  const id = order('complete');
  const application = await bought.createAfterSale(customerToken, id, wish('SERVICE_DISSATISFIED', 9000));
  const refused = await disputes.respond(workerToken, application.id, refuse);
  expect(refused.customerActionDeadlineAt).toBeInstanceOf(Date);
  await bought.resubmitAfterSale(customerToken, application.id, wish('SERVICE_DISSATISFIED', 6000));
  await disputes.respond(workerToken, application.id, refuse);
  const review = await bought.requestAfterSalePlatformIntervention(customerToken, application.id);
  expect([review.status, review.negotiationHistory.length]).toEqual(['UNDER_REVIEW', 2]);
  world.demo.use(afterSales).actions.decide(id, true, '双方各承担一半', 3000);
  const decided = await bought.getAfterSale(customerToken, application.id);
  expect(decided).toMatchObject({
    status: 'REFUNDING',
    approvedRefundAmountCents: 3000,
    adminNote: '双方各承担一半',
  });
  await expect(bought.withdrawAfterSale(customerToken, application.id)).rejects.toMatchObject({
    error: { code: 'STATE_CHANGED' },
  });
});

test('a technician’s wish to cancel needs the customer or the platform, and can be taken back', async () => {
  const id = order('arrive');
  const preview = await atWork.previewServiceDispute(workerToken, id, 'CUSTOMER');
  const asked = await atWork.createServiceDispute(workerToken, id, 'CUSTOMER', '客户要出门');
  expect(asked.requestedRefundAmountCents).toBe(preview.refundAmountCents);
  await bought.respondToWorkerCancellation(customerToken, asked.id, 'REJECT');
  await atWork.transition(workerToken, id, 'end-fulfillment');
  await disputes.withdraw(workerToken, asked.id);
  const resumable = await atWork.get(workerToken, id);
  expect([resumable.status, resumable.canResumeFulfillment]).toEqual(['ARRIVED', true]);

  const again = await atWork.createServiceDispute(workerToken, id, 'WORKER', '身体不适');
  const { customerDeduction } = await bought.respondToWorkerCancellation(customerToken, again.id, 'AGREE');
  expect(customerDeduction?.totalCents).toBe(0);
  expect((await bought.get(customerToken, id)).status).toBe('CANCELLED');

  await expect(bought.withdrawAfterSale(customerToken, again.id)).rejects.toThrow();
  expect((await bought.getAfterSale(customerToken, again.id)).closeReason).toBeUndefined();
});

test('a customer who can’t be reached pays the way and a fee, unless they turn up', async () => {
  const id = order('arrive');
  const early = await atWork.startCustomerUnreachable(workerToken, id);
  expect((await bought.get(customerToken, id)).activeServiceIncidentStatus).toBe('WAITING');
  expect((await atWork.cancelServiceIncident(workerToken, early.id)).status).toBe('CANCELLED');
  expect((await bought.get(customerToken, id)).displayStatus).toBe('ARRIVED');

  await atWork.startCustomerUnreachable(workerToken, id);
  expect(() => world.demo.use(incidents).actions.submit(id)).toThrow('等待时间尚未结束');
  world.demo.control.passTime(16 * minute);
  world.demo.use(incidents).actions.submit(id);
  world.demo.use(afterSales).actions.decide(id, true);
  expect((await atWork.getServiceIncidentForOrder(workerToken, id))?.status).toBe('APPROVED_REFUNDING');
  world.demo.control.passTime(minute);

  const { amount, ...missed } = await bought.get(customerToken, id);
  expect(missed).toMatchObject({ status: 'CANCELLED', cancelType: 'CUSTOMER_UNREACHABLE' });
  expect(missed.succeededRefundAmountCents).toBe(amount.serviceCents - 5000);
  const incident = await atWork.getServiceIncidentForOrder(workerToken, id);
  expect(incident).toMatchObject({
    status: 'RESOLVED',
    workerFeePlan: { compensationStatus: 'SUCCEEDED', compensationCents: 3500 + amount.fareCents },
  });
});
