/*
 * Pins down how the states of an order decide what each side gets to see: the customer's status
 * label, the technician's next step and the number they can call. Each case hands sampleOrder only
 * the fields it is about.
 */
import { expect, test } from 'vitest';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { workerOrderCanShowFulfillmentAction } from './fulfilment-rules.ts';
import { workerOrderCustomerPhone } from './order-contact.ts';
import { customerOrderStatus } from './order-status.ts';

const ended = { fulfillmentEndedAt: '2027-01-31T02:00:00Z' };

// An end time changes the label of IN_SERVICE but not of ACCEPTED, and AFTER_SALE_PROCESSING shows
// in spite of it. Statuses are case-sensitive: a lower-case one comes out as it went in.
test.each([
  [{ status: 'IN_SERVICE' }, '服务中', 'info'],
  [{ status: 'IN_SERVICE', ...ended }, '现场已结束', 'neutral'],
  [{ status: 'ACCEPTED', ...ended }, '技师已接单', 'info'],
  [{ status: 'EN_ROUTE', displayStatus: 'AFTER_SALE_PROCESSING', ...ended }, '售后中', 'warning'],
  [{ status: 'completed' }, 'completed', 'neutral'],
])('a customer reads of %j: %s', (order, label, tone) => {
  expect(customerOrderStatus(sampleOrder(order))).toMatchObject({ label, tone });
});

// FAILED blocks the next step because an incident counts as active until it is CANCELLED, REJECTED
// or RESOLVED. An end time stops ARRIVED unless canResumeFulfillment is set, but never IN_SERVICE
// by itself.
test.each([
  [{ status: 'ACCEPTED' }, true],
  [{ afterSaleStatus: 'PREPARING' }, false],
  [{ activeServiceIncidentStatus: 'FAILED' }, false],
  [{ activeServiceIncidentStatus: 'RESOLVED' }, true],
  [{ fulfillmentCancellationConfirmedAt: '2027-01-31T02:00:00Z' }, false],
  [{ status: 'IN_SERVICE', ...ended }, true],
  [{ status: 'ARRIVED', ...ended }, false],
  [{ status: 'ARRIVED', ...ended, canResumeFulfillment: true }, true],
  [{ afterSaleStatus: 'WAITING_WORKER' }, false],
  [{ status: 'ACCEPTED', afterSaleStatus: 'REFUNDED' }, true],
  [{ status: 'ACCEPTED', afterSaleStatus: 'REFUNDED', displayStatus: 'REFUND_SUCCEEDED' }, false],
  [{ displayStatus: 'REFUNDING' }, false],
])('whether a technician may go on with %j: %s', (order, expected) => {
  expect(workerOrderCanShowFulfillmentAction(sampleOrder(order))).toBe(expected);
});

// On a completed order the number depends on an active after-sale: SUBMITTED is active but still
// hides it, and REFUNDED is no longer active.
test.each([
  ['PENDING_WORKER_ACCEPTANCE', undefined, false],
  ['ACCEPTED', undefined, true],
  ['COMPLETED', undefined, false],
  ['COMPLETED', 'SUBMITTED', false],
  ['COMPLETED', 'WAITING_WORKER', true],
  ['COMPLETED', 'REFUND_FAILED', true],
  ['COMPLETED', 'REFUNDED', false],
])(
  'whether a technician can call the customer of an order that is %s, with the after-sale %s: %s',
  (status, afterSaleStatus, canCall) => {
    const phone = workerOrderCustomerPhone(sampleOrder({ status, afterSaleStatus }));
    expect(phone).toBe(canCall ? '13800000000' : undefined);
  },
);
