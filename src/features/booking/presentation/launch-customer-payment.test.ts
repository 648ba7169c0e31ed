import { expect, test } from 'vitest';
import type { CustomerOrderCheckoutModel } from '#api/customer-orders-models.ts';
import { Container } from '#runtime/providers/index.ts';
import { launchCustomerPayment } from './launch-customer-payment.ts';

test.each(['ALIPAY_NATIVE', 'APP_WECHAT_MINI_PROGRAM'])(
  'nothing opens for a paid order: %s',
  async (clientScene) => {
    const payment = { clientScene, status: 'SUCCEEDED' };
    const checkout = { status: 'PENDING_PAYMENT', payment } as CustomerOrderCheckoutModel;
    expect(await launchCustomerPayment(new Container(), checkout)).toEqual({ state: 'succeeded', checkout });
  },
);
