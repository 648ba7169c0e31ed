// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test } from 'vitest';
import { sampleAfterSale } from '#api/testing/sample-after-sale.ts';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container } from '#runtime/providers/index.ts';
import { CustomerOrderActions } from './customer-order-actions.tsx';

// The second row has an active status on the order but no loaded record: applying again is ruled
// out, and there is no id to open yet, so no button appears. The CLOSED row shows that a finished
// after-sale allows another application, under a different label.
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
    const detail = {
      order,
      afterSales: loaded.map((status) => sampleAfterSale({ status })),
      loading: false,
      inaccessible: false,
    };
    // Without a chat callback the consult button is left out, so the compared list holds just the
    // after-sale buttons.
    const actions = <CustomerOrderActions detail={detail} onChat={undefined} onChanged={async () => {}} />;
    const root = await showPages(new Container(), actions);
    expect([...document.querySelectorAll('button')].map(({ textContent }) => textContent)).toEqual(offered);
    // Unmounting takes the buttons out of the shared document, which the next row queries as a
    // whole.
    act(() => root.unmount());
  },
);
