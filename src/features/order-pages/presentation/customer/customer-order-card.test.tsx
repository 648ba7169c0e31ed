// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test } from 'vitest';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { consultationEnabledProvider } from '#features/client-features/providers.ts';
import { showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { CustomerOrderCard } from './customer-order-card.tsx';

// The two display statuses fall on either side of the card's list of final ones: a failed refund
// still leaves something to ask about, a completed one doesn't.
test.each([
  ['REFUND_FAILED', true],
  ['REFUND_SUCCEEDED', false],
])(
  'whether a customer can ask the technician about an order that is %s: %s',
  async (displayStatus, canAsk) => {
    // Consultation is switched on explicitly, so a missing button can't be put down to the feature
    // being off.
    const container = new Container([override(consultationEnabledProvider, true)]);
    const worker = { id: 'worker-1', workerNo: 'W001', displayName: '林安' };
    // Both rows keep the status CANCELLED, which shows that displayStatus is what decides.
    const order = sampleOrder({ status: 'CANCELLED', displayStatus, worker });
    const root = await showPages(container, <CustomerOrderCard order={order} />);
    expect(document.body.textContent?.includes('咨询')).toBe(canAsk);
    act(() => root.unmount());
  },
);
