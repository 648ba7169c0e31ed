/*
 * Checks how an order and its payment together yield one state, and which way to pay is marked at
 * first. Both are pure functions, so each row is one call.
 */
import { expect, test } from 'vitest';
import type { CustomerOrderCheckoutModel } from '#api/customer-orders-models.ts';
import { bookingPaymentSelection, customerPaymentLaunchState } from './payment.ts';

// The order of the checks shows here: a cancelled order outranks a payment that succeeded, and
// `CREATED` is enough for `unpaid` whatever the provider says. The lower-case `notpay` counts
// because the state is upper-cased before it is compared.
test.each([
  ['CANCELLED', { status: 'SUCCEEDED' }, 'cancelled'],
  ['PENDING_PAYMENT', { status: 'SUCCEEDED' }, 'succeeded'],
  ['PENDING_WORKER_ACCEPTANCE', undefined, 'succeeded'],
  ['PENDING_PAYMENT', { status: 'FAILED' }, 'failed'],
  ['ACCEPTED', { status: 'CREATED' }, 'processing'],
  ['PENDING_PAYMENT', { status: 'CREATED', providerState: 'USERPAYING' }, 'unpaid'],
  ['PENDING_PAYMENT', { status: 'PROCESSING', providerState: 'notpay' }, 'unpaid'],
  ['PENDING_PAYMENT', { status: 'PROCESSING', providerState: 'USERPAYING' }, 'processing'],
  ['PENDING_PAYMENT', undefined, 'processing'],
])('an order that is %s with the payment %o is %s', (status, payment, state) => {
  expect(customerPaymentLaunchState({ status, payment } as CustomerOrderCheckoutModel)).toBe(state);
});

// The last choice counts only while it is still offered. `friendPay` is on in all rows and never
// leads to a scene by itself.
test.each([
  [{ wechat: true, alipay: true }, undefined, 'APP_WECHAT_MINI_PROGRAM'],
  [{ wechat: true, alipay: true }, 'ALIPAY_NATIVE', 'ALIPAY_NATIVE'],
  [{ wechat: true, alipay: false }, 'ALIPAY_NATIVE', 'APP_WECHAT_MINI_PROGRAM'],
  [{ wechat: false, alipay: true }, 'APP_WECHAT_MINI_PROGRAM', 'ALIPAY_NATIVE'],
  [{ wechat: false, alipay: false }, 'ALIPAY_NATIVE', undefined],
])('of %o, after %s, %s is marked', (options, lastChoice, scene) => {
  expect(bookingPaymentSelection({ ...options, friendPay: true }, 100, lastChoice).scene).toBe(scene);
});
