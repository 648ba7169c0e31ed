/*
 * Runs the order page, the after-sale page, the refund form and the choice of refund target
 * against a mocked repository. The mocks answer from `order` and `afterSale`, so a test changes
 * the server's state by assigning to these and then emits an update or reconnects to have it
 * noticed. Each test starts in a new home with both reset, and leaves it afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import type {
  CreateCustomerOrderAfterSaleRequest,
  CustomerOrderAfterSaleModel,
} from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { sampleAfterSale } from '#api/testing/sample-after-sale.ts';
import { sampleOrder, sampleOrderWire } from '#api/testing/sample-order.ts';
import { CustomerAfterSaleDetailController } from '#features/after-sales/providers.ts';
import {
  customerOrderDetailSource,
  customerRefundEntryProvider,
  customerRefundTarget,
} from '#features/order-pages/providers.ts';
import { DroppedRun, notifier, UnclearOutcome } from '#runtime/providers/index.ts';
import { customerAtHome } from '../testing/customer-at-home.ts';
import { applyForRefund } from './customer/customer-order-changes.ts';
import { OrderDetailController } from './order-detail-controller.ts';

let order: FulfillmentOrderModel;
let afterSale: CustomerOrderAfterSaleModel;

/**
 * By default the technician wants to cancel and the customer has yet to answer; `changes` come
 * last and win.
 */
const afterSaleWith = (changes: object) =>
  sampleAfterSale({
    status: 'WAITING_CUSTOMER',
    initiatorType: 'WORKER',
    canRespondWorkerCancellation: true,
    customerDeduction: { serviceCents: 2000, fareCents: 1000, totalCents: 3000, refundCents: 7000 },
    ...changes,
  });

const api = {
  get: vi.fn(async () => order),
  listAfterSales: vi.fn(async () => {
    // The search by number also finds what only resembles it.
    const other = afterSaleWith({ id: 'other', order: { ...sampleOrderWire, id: 'order-10' } });
    // The other one's order id is order-10, so the filter by id must drop it. A total of 2 within
    // a page size of 100 ends the paging after one call.
    return { items: [other, afterSale], page: 1, pageSize: 100, total: 2 };
  }),
  getAfterSale: vi.fn(async () => afterSale),
  respondToWorkerCancellation: vi.fn(async () => afterSaleWith({ status: 'REFUNDING' })),
  requestRefund: vi.fn(),
  createAfterSale: vi.fn(async (_: string, __: CreateCustomerOrderAfterSaleRequest) => afterSale),
};

let home: ReturnType<typeof customerAtHome>;
beforeEach(() => {
  vi.clearAllMocks();
  order = sampleOrder({ status: 'ARRIVED' });
  afterSale = afterSaleWith({});
  home = customerAtHome(api);
});
afterEach(() => home.leave());

function openOrder() {
  // Differs from the ARRIVED order that the API gives, which tells the opened copy from the loaded
  // one.
  const opened = sampleOrder({ status: 'ACCEPTED' });
  const provider = notifier(
    'detail',
    () => new OrderDetailController(customerOrderDetailSource, opened, home.cache),
  );
  home.container.listen(provider, () => {});
  return () => home.container.read(provider);
}

test('an opened order is there at once, is loaded with its after-sales, and follows what happens', async () => {
  const shown = openOrder();
  expect(shown()).toMatchObject({ order: { status: 'ACCEPTED' }, afterSales: [] });
  await vi.waitFor(() => expect(shown().afterSales.map(({ id }) => id)).toEqual(['after-sale-1']));
  expect(shown().order.status).toBe('ARRIVED');

  // Only the history fails: the order moves to IN_SERVICE all the same, the error is kept beside
  // it, and the after-sale known before stays.
  api.listAfterSales.mockRejectedValueOnce(new Error('offline'));
  order = sampleOrder({ status: 'IN_SERVICE' });
  home.emit('order-2');
  home.emit('order-1');
  await vi.waitFor(() => expect(shown().error).toEqual(new Error('offline')));
  expect(shown()).toMatchObject({ order: { status: 'IN_SERVICE' }, afterSales: [{ id: 'after-sale-1' }] });
  // One call for opening and one for the news of order-1; that of order-2 is passed over.
  expect(api.get).toHaveBeenCalledTimes(2);
});

test('an order that the customer may no longer see shows nothing new', async () => {
  api.get.mockRejectedValueOnce(new ApiException(404, { code: 'X', message: '订单不存在', requestId: '' }));
  const shown = openOrder();
  await vi.waitFor(() => expect(shown().inaccessible).toBe(true));
  home.reconnect();
  // Once the state is inaccessible a reload returns before it fetches, so reconnecting adds no
  // call.
  expect(api.get).toHaveBeenCalledTimes(1);
});

test('a customer agrees to the amounts before their eyes, and to no others', async () => {
  const provider = notifier(
    'afterSale',
    () => new CustomerAfterSaleDetailController({ id: 'after-sale-1', scope: 'lin' }),
  );
  home.container.listen(provider, () => {});
  const detail = home.container.notifier(provider);
  await vi.waitFor(() => expect(home.container.read(provider).loading).toBe(false));
  expect(api.getAfterSale).toHaveBeenCalledTimes(1);
  const seen = afterSale;

  const deduction = { serviceCents: 3000, fareCents: 1000, totalCents: 4000, refundCents: 6000 };
  afterSale = afterSaleWith({ customerDeduction: deduction });
  home.emit('order-1', 'AFTER_SALE');
  await vi.waitFor(() => expect(home.container.read(provider).item).toBe(afterSale));
  // The answer was given to outdated amounts, 7000 back instead of 6000, so it is turned down
  // before anything is sent.
  await expect(detail.respond(seen, 'AGREE')).rejects.toThrow('售后状态已更新，请按最新状态操作');
  expect(api.respondToWorkerCancellation).not.toHaveBeenCalled();

  // Both start before either has ended: the first is sent, the second is dropped, so a double tap
  // agrees once.
  const [first, second] = await Promise.allSettled([
    detail.respond(afterSale, 'AGREE'),
    detail.respond(afterSale, 'AGREE'),
  ]);
  expect([first, second]).toMatchObject([
    { value: { status: 'REFUNDING' } },
    { reason: expect.any(DroppedRun) },
  ]);
  expect(api.respondToWorkerCancellation).toHaveBeenCalledExactlyOnceWith('after-sale-1', 'AGREE');

  afterSale = afterSaleWith({ status: 'REFUNDED' });
  home.reconnect();
  await vi.waitFor(() => expect(home.container.read(provider).refundsCompleted).toBe(1));
});

test('a form asks for money once, also where the technician has paid it back before anybody knew', async () => {
  // Only `Date` is faked, so waiting on real timers still works while the test sets the time.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-01-31T02:59:00Z') });
  const apply = (requestedRefundAmountCents: number, previousId?: string) => {
    const application = { reasonCode: 'OTHER', reasonText: '', requestedRefundAmountCents };
    return applyForRefund(home.container, { orderId: 'order-1', application, previousId });
  };
  api.createAfterSale.mockRejectedValueOnce(new ApiConnectionException());
  // With the sending and the lookup both failing, nobody can tell whether the application arrived.
  api.get.mockRejectedValueOnce(new ApiConnectionException());
  await expect(apply(5000)).rejects.toThrow(UnclearOutcome);

  afterSale = afterSaleWith({ initiatorType: 'CUSTOMER', status: 'REFUNDED' });
  // Another form that was opened when this was known asks for as much again, which gets lost.
  api.createAfterSale.mockRejectedValueOnce(new ApiConnectionException());
  // The lookup works this time, but finds just the after-sale named by `previousId`, which can't
  // be this form's; the outcome stays unclear.
  await expect(apply(5000, afterSale.id)).rejects.toThrow(UnclearOutcome);
  expect(api.createAfterSale).toHaveBeenCalledTimes(2);

  // Without `previousId` the refunded after-sale counts as the earlier application. It doesn't
  // match what is asked for now, so it comes back as `result` and nothing is sent.
  await expect(apply(9500)).rejects.toMatchObject({
    message: '之前的售后申请已提交，这次填写的内容未提交',
    result: afterSale,
  });
  expect(api.createAfterSale).toHaveBeenCalledTimes(2);
  vi.setSystemTime('2027-01-31T03:10:00Z');
  // Eleven minutes on, the old after-sale no longer stands in for a new application, and a third
  // request goes out.
  await apply(1000);
  expect(api.createAfterSale).toHaveBeenCalledTimes(3);
  vi.useRealTimers();
});

const refund = (status: string) => ({ id: 'r', refundNo: 'R1', status, amountCents: 100 });
const deadline = { afterSaleApplyDeadlineAt: '2027-02-02T00:00:00Z' };
const closed = { status: 'CLOSED' };

// Each row gives the order's changes, the after-sale's changes and the target. A closed after-sale
// leads to a new application with a deadline still ahead, and to its own detail without one; a
// single refund in PROCESSING among succeeded ones is enough for 'destination'.
test.each([
  [{ status: 'ACCEPTED' }, undefined, 'cancelBeforeDeparture'],
  [{ status: 'COMPLETED', ...deadline }, closed, 'applyAfterSale'],
  [{ status: 'COMPLETED' }, closed, 'afterSaleDetail'],
  [{ status: 'COMPLETED', ...deadline }, {}, 'afterSaleDetail'],
  [{ status: 'COMPLETED', ...deadline }, { status: 'REFUND_FAILED' }, 'afterSaleDetail'],
  [
    { status: 'COMPLETED', ...deadline, refunds: ['SUCCEEDED', 'PROCESSING', 'SUCCEEDED'].map(refund) },
    closed,
    'destination',
  ],
  [{ status: 'ACCEPTED', refund: refund('PROCESSING') }, undefined, 'destination'],
  [{ status: 'PENDING_PAYMENT' }, undefined, 'unpaid'],
  [{ status: 'CANCELLED' }, undefined, 'unavailable'],
])('money back for %j with the after-sale %j leads to: %s', (order, afterSale, target) => {
  const entry = { order: sampleOrder(order), afterSale: afterSale && afterSaleWith(afterSale) };
  // The clock stands a day before `deadline`, so that an application is still in time.
  expect(customerRefundTarget(entry, new Date('2027-02-01T00:00:00Z'))).toBe(target);
});

test('an after-sale that the list doesn’t have yet is waited for, and an open one comes before newer ones', async () => {
  // The order speaks of an after-sale under review while the list has just a closed one, so the
  // entry fails instead of showing the wrong one.
  order = sampleOrder({ status: 'ARRIVED', afterSaleStatus: 'UNDER_REVIEW' });
  afterSale = afterSaleWith({ status: 'CLOSED' });
  home.container.listen(customerRefundEntryProvider('order-1'), () => {});
  const entry = home.container.outcome(customerRefundEntryProvider('order-1'));
  await expect(entry).rejects.toThrow('售后进度正在同步，请稍后重试');

  const open = afterSaleWith({ id: 'open', createdAt: '2027-01-30T03:00:00Z' });
  api.listAfterSales.mockResolvedValueOnce({ items: [afterSale, open], page: 1, pageSize: 100, total: 2 });
  const { afterSale: shown } = await home.container.refresh(customerRefundEntryProvider('order-1'));
  expect(shown?.id).toBe('open');
});
