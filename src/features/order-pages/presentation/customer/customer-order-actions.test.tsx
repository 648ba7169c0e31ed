// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test } from 'vitest';
import { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container } from '#runtime/providers/index.ts';
import { CustomerOrderActions } from './customer-order-actions.tsx';

const afterSale = (status: string) =>
  CustomerOrderAfterSaleModel.fromJson({
    id: 'after-sale-1',
    status,
    reasonCode: 'OTHER',
    requestedRefundAmountCents: 7000,
    paidTotalCentsSnapshot: 10000,
    createdAt: '2027-01-31T03:00:00Z',
    order: {
      id: 'order-1',
      orderNo: 'LX1',
      status: 'IN_SERVICE',
      service: { name: '肩颈舒缓' },
      worker: { displayName: '林安', workerNo: 'W001' },
    },
  });

test.each([
  [undefined, [], ['申请售后']],
  // The list comes a moment after the order.
  ['WAITING_WORKER', [], []],
  ['WAITING_WORKER', ['WAITING_WORKER'], ['查看售后']],
  ['CLOSED', ['CLOSED'], ['再次售后']],
])(
  'during a visit with the after-sale %s, and %j loaded, a customer is offered: %j',
  async (afterSaleStatus, loaded, offered) => {
    const order = sampleOrder({ status: 'IN_SERVICE', afterSaleStatus });
    const detail = { order, afterSales: loaded.map(afterSale), loading: false, inaccessible: false };
    const actions = <CustomerOrderActions detail={detail} onChat={undefined} onChanged={async () => {}} />;
    const root = await showPages(new Container(), actions);
    expect([...document.querySelectorAll('button')].map(({ textContent }) => textContent)).toEqual(offered);
    act(() => root.unmount());
  },
);
