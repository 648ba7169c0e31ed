/*
 * Pins down the rules for customer refunds: when an after-sale can be asked for, how much is left
 * to give back, how a typed amount is read, and how several refunds make one summary. Most cases
 * are tables, run on orders from `sampleOrder`. A fixed `now` keeps the deadline cases independent
 * of the clock.
 */
import { describe, expect, test } from 'vitest';
import { sampleOrder } from '#api/testing/sample-order.ts';
import {
  customerOrderCanApplyAfterSale,
  customerRemainingRefundAmountCents,
  customerRequestedRefund,
} from './customer-after-sale-policy.ts';
import { RefundDestinationSummary, refundProgressSteps } from './refund-destination-summary.ts';

const now = new Date('2027-02-01T00:00:00Z');
/**
 * One second after `now` is still in time, whereas a deadline equal to `now` has already passed.
 */
const soon = { afterSaleApplyDeadlineAt: '2027-02-01T00:00:01Z' };

// The deadline alone doesn't decide: ACCEPTED is refused with one, EN_ROUTE passes without one,
// and CANCELLED needs the cancel type CUSTOMER_UNREACHABLE besides.
test.each([
  [{ status: 'COMPLETED', ...soon }, true],
  [{ status: 'COMPLETED', afterSaleApplyDeadlineAt: now.toISOString() }, false],
  [{ status: 'COMPLETED' }, false],
  [{ status: 'CANCELLED', ...soon }, false],
  [{ status: 'CANCELLED', cancelType: 'CUSTOMER_UNREACHABLE', ...soon }, true],
  [{ status: 'EN_ROUTE' }, true],
  [{ status: 'ACCEPTED', ...soon }, false],
])('whether an after-sale can be asked for with %j: %s', (order, expected) => {
  expect(customerOrderCanApplyAfterSale(sampleOrder(order), now)).toBe(expected);
});

/**
 * Id and number are made from the amount, so refunds in one case need different amounts to be told
 * apart. `changes` is spread last and can override any field.
 */
const refund = (status: string, amountCents: number, changes: object = {}) => ({
  id: `refund-${amountCents}`,
  refundNo: `R${amountCents}`,
  status,
  amountCents,
  ...changes,
});

// With 12000 of 10000 returned, the plain difference would be -2000; the result has to stop at 0.
test.each([
  [0, 10000],
  [2500, 7500],
  [12000, 0],
])('of ¥100, %d cents of which came back already, can still be given back: %d', (succeededCents, left) => {
  const amount = { serviceCents: 8000, fareCents: 2000, totalCents: 10000 };
  const order = sampleOrder({ amount, succeededRefundAmountCents: succeededCents });
  expect(customerRemainingRefundAmountCents(order)).toBe(left);
});

// The limit is 5000 cents: 50.004 rounds to 5000 and passes, while 50.01 makes 5001 and is
// refused. In floating point 19.99 * 100 falls just short of 1999, so cutting off instead of
// rounding would give 1998.
test.each([
  [' 50.00 ', { cents: 5000 }],
  ['50.004', { cents: 5000 }],
  ['19.99', { cents: 1999 }],
  ['50.01', { error: '退款金额不能超过剩余可退金额' }],
  ['0', { error: '请输入正确的退款金额' }],
  ['-1', { error: '请输入正确的退款金额' }],
  ['五十', { error: '请输入正确的退款金额' }],
  ['', { error: '请输入正确的退款金额' }],
])('of ¥50 somebody wants "%s" back', (text, expected) => {
  expect(customerRequestedRefund({ amountEditable: true }, 5000, text)).toEqual(expected);
  // Where the amount is fixed the text plays no part, not even text that is an error above.
  expect(customerRequestedRefund({ amountEditable: false }, 5000, text)).toEqual({});
});

describe('where the money went', () => {
  const summaryOf = (...refunds: object[]) =>
    RefundDestinationSummary.from(10000, sampleOrder({ refunds }).refunds);
  // Takes days of one digit, since the leading 0 is part of the text.
  const at = (day: number) => ({ requestedAt: `2027-01-0${day}T00:00:00Z` });
  const done = (day: number) => ({ ...at(day), completedAt: `2027-01-0${day}T01:00:00Z` });

  test.each([
    [[refund('PROCESSING', 3000)], { status: 'PROCESSING', amountCents: 3000, anySucceeded: false }],
    [[refund('SUCCEEDED', 10000)], { status: 'SUCCEEDED', fullyRefunded: true }],
    [
      [refund('SUCCEEDED', 3000), refund('CREATED', 1000)],
      { status: 'PROCESSING', amountCents: 3000, anySucceeded: true },
    ],
    [
      [refund('SUCCEEDED', 3000), refund('FAILED', 1000)],
      { status: 'SUCCEEDED', amountCents: 3000, fullyRefunded: false },
    ],
    [[refund('FAILED', 3000), refund('CLOSED', 1000)], { status: 'FAILED', amountCents: 4000 }],
    [[refund('CLOSED', 3000)], { status: 'CLOSED' }],
  ])('%j', (refunds, expected) => {
    // Compares only the fields that a case names.
    expect(summaryOf(...refunds)).toMatchObject(expected);
  });

  // R1 and R2 have no time and tie, so their numbers put R1 first although R2 was handed in before
  // it. They have no completion time either, which leaves the latest one to R4.
  test('the newest refund comes first, those without a time last', () => {
    const summary = summaryOf(
      refund('SUCCEEDED', 2),
      refund('SUCCEEDED', 3, done(1)),
      refund('SUCCEEDED', 1),
      refund('SUCCEEDED', 4, done(5)),
    );
    expect(summary?.refunds.map(({ refundNo }) => refundNo)).toEqual(['R4', 'R3', 'R1', 'R2']);
    expect(summary?.latestCompletion).toEqual(new Date('2027-01-05T01:00:00Z'));
    expect(summaryOf()).toBeUndefined();
  });

  test('a refund that arrived went through every step', () => {
    const [arrived] = sampleOrder({ refunds: [refund('SUCCEEDED', 1, done(1))] }).refunds;
    expect(arrived && refundProgressSteps(arrived).map(({ stage }) => stage)).toEqual([
      'submitted',
      'channelCompleted',
      'returned',
    ]);
  });
});
