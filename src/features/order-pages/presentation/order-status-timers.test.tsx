/*
 * Builds the timer for sample orders and reads the props of the returned element without rendering
 * it. The table pairs fields of an order with the label expected beside its status, where
 * undefined means that nothing runs. A last test covers the view without the payment countdown.
 */
import type { ReactElement } from 'react';
import { expect, test } from 'vitest';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { buildOrderCardStatusTimer } from './order-status-timers.tsx';

const deadline = '2027-01-31T02:00:00Z';
/**
 * With 60 minutes booked twice, service that starts at 00:00 runs for 120 minutes and so ends at
 * 02:00, which is `deadline`.
 */
const inService = { status: 'IN_SERVICE', serviceStartedAt: '2027-01-31T00:00:00Z' };

test.each([
  [{ status: 'PENDING_PAYMENT', paymentExpiresAt: deadline }, '支付剩余'],
  [{ status: 'PENDING_PAYMENT' }, undefined],
  [{ status: 'PENDING_WORKER_ACCEPTANCE', workerAcceptanceDeadlineAt: deadline }, '接单倒计时'],
  [{ status: 'EN_ROUTE', departedAt: deadline }, '已出发'],
  [{ ...inService, service: { name: '', amountCents: 0, durationMinutes: 60, quantity: 2 } }, '服务倒计时'],
  [{ ...inService, fulfillmentEndedAt: deadline }, undefined],
  [
    {
      displayStatus: 'AFTER_SALE_PROCESSING',
      fulfillmentEndedAt: deadline,
      afterSaleActionDeadlineAt: deadline,
    },
    '售后处理倒计时',
  ],
  [{ status: 'COMPLETED' }, undefined],
])('beside the status of %j runs: %s', (changes, label) => {
  const timer = buildOrderCardStatusTimer(sampleOrder(changes), { showPaymentCountdown: true });
  // No timer means no props, so the empty object leaves all three names undefined.
  const {
    semanticLabel,
    deadline: until,
    startedAt,
  } = (timer as ReactElement<Timer> | undefined)?.props ?? {};
  expect(semanticLabel).toBe(label);
  // A countdown carries its moment in `deadline` and the timer for the way in `startedAt`, so
  // whichever is there must be the moment given in the table.
  if (label) expect(until ?? startedAt).toEqual(new Date(deadline));
});

interface Timer {
  semanticLabel?: string;
  deadline?: Date;
  startedAt?: Date;
}

test('a technician doesn’t see how long an order can be paid', () => {
  const order = sampleOrder({ status: 'PENDING_PAYMENT', paymentExpiresAt: deadline });
  // Falsy rather than undefined, because the `&&` chain hands back the `false` of the option
  // itself.
  expect(buildOrderCardStatusTimer(order, { showPaymentCountdown: false })).toBeFalsy();
});
