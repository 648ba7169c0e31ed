// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { sampleAfterSaleWire } from '#api/testing/sample-after-sale.ts';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { Container, ProviderScope } from '#runtime/providers/index.ts';
import { announce } from '#shared/ui/announcements/announce.ts';
import { WorkerOrderStatusCard } from './worker-order-status-card.tsx';

// Vitest lifts this above the imports, so the card gets the mock too. The mock isn't reset during
// the test, so its call count adds up from one step to the next.
vi.mock('#shared/ui/announcements/announce.ts', () => ({ announce: vi.fn() }));

test('a technician who doesn’t see the order hears what others did about it, in the words that show', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const root = createRoot(document.body);
  const container = new Container();
  // An unreachable-customer case that is already REFUNDING, so the card takes its words from the
  // fee and not from the order.
  const fee = WorkerAfterSaleModel.fromJson({
    ...sampleAfterSaleWire,
    status: 'REFUNDING',
    reasonCode: 'CUSTOMER_UNREACHABLE',
    initiatorType: 'WORKER',
  });
  // Renders into the same root each time, so the card stays mounted and remembers the last status.
  // The order's status stays ARRIVED throughout; just displayStatus changes.
  const show = (displayStatus: string, currentAfterSale?: WorkerAfterSaleModel, busy = false) => {
    const order = sampleOrder({ status: 'ARRIVED', displayStatus });
    act(() =>
      root.render(
        <ProviderScope container={container}>
          <WorkerOrderStatusCard order={order} currentAfterSale={currentAfterSale} busy={busy} />
        </ProviderScope>,
      ),
    );
  };
  // Three silent cases: the first status on show, a step forward from EN_ROUTE to ARRIVED, and a
  // change that arrives while the card is still busy.
  show('EN_ROUTE');
  show('ARRIVED');
  show('REFUNDING', undefined, true);
  expect(announce).not.toHaveBeenCalled();
  show('REFUNDING', fee);
  expect(document.querySelector('h2')?.textContent).toBe('扣款已核定，余款退回中');
  expect(announce).toHaveBeenCalledExactlyOnceWith('扣款已核定，余款退回中');
  // REFUNDING has no place in the course, so coming back to ARRIVED isn't taken for an own step
  // and is spoken.
  show('ARRIVED');
  expect(announce).toHaveBeenLastCalledWith('已到达');
  // One place further than ARRIVED, hence an own step: the count stays at two.
  show('IN_SERVICE');
  expect(announce).toHaveBeenCalledTimes(2);
  act(() => root.unmount());
});
