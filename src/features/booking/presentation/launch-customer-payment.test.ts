/*
 * Checks, for an Alipay and a WeChat payment, that launchCustomerPayment stops early: with a
 * result if the payment has succeeded, with an error if another page lies on top.
 */
import { expect, test } from 'vitest';
import type { CustomerOrderCheckoutModel } from '#api/customer-orders-models.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { Container } from '#runtime/providers/index.ts';
import { launchCustomerPayment } from './launch-customer-payment.ts';

test.each(['ALIPAY_NATIVE', 'APP_WECHAT_MINI_PROGRAM'])(
  'nothing opens for an order that is paid, nor once the customer has gone on: %s',
  async (clientScene) => {
    const container = new Container();
    const stack = container.notifier(routeStackProvider);
    const checkoutOf = (status: string) =>
      ({ status: 'PENDING_PAYMENT', payment: { clientScene, status } }) as CustomerOrderCheckoutModel;
    // The order itself still says PENDING_PAYMENT here, so the result has to follow from the
    // payment's status.
    const paid = checkoutOf('SUCCEEDED');
    expect(await launchCustomerPayment(container, stack.first, paid)).toEqual({
      state: 'succeeded',
      checkout: paid,
    });
    void stack.push('chat');
    const launch = launchCustomerPayment(container, stack.first, checkoutOf('CREATED'));
    await expect(launch).rejects.toThrow('尚未完成支付，可在订单页继续支付');
    // The first page and the chat; a payment page would have made it three.
    expect(stack.routes).toHaveLength(2);
  },
);
