/*
 * Checks which orders reach the technician's attention list and in what order, by reading the
 * provider from a container whose order list is overridden with a fixed value.
 */
import { expect, test } from 'vitest';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { workerOrdersProvider } from '#features/orders/providers.ts';
import { AsyncValue, Container, override } from '#runtime/providers/index.ts';
import { workerAttentionOrdersProvider } from './worker-attention-orders.ts';

const ended = { fulfillmentEndedAt: '2027-01-31T02:00:00Z' };

test('what is most urgent comes first, then what comes soonest, and what is over doesn’t come', () => {
  // Listed in another order than the expected one, so the test fails if the sorting is lost.
  // `paid-off`, `unpaid` and `left` have to drop out.
  const orders = [
    { id: 'paid-off', status: 'COMPLETED' },
    { id: 'unpaid', status: 'PENDING_PAYMENT' },
    { id: 'later', status: 'ACCEPTED', appointmentStartAt: '2027-02-02T00:00:00Z' },
    { id: 'sooner', status: 'ACCEPTED', appointmentStartAt: '2027-02-01T00:00:00Z' },
    { id: 'on-the-way', status: 'EN_ROUTE' },
    { id: 'at-the-door', status: 'ARRIVED' },
    { id: 'left', status: 'ARRIVED', ...ended },
    { id: 'to-be-resumed', status: 'ARRIVED', ...ended, canResumeFulfillment: true },
    { id: 'new', status: 'PENDING_WORKER_ACCEPTANCE' },
    { id: 'wants-money-back', status: 'COMPLETED', afterSaleStatus: 'WAITING_WORKER' },
    { id: 'to-be-left', status: 'COMPLETED', canEndFulfillment: true },
  ].map(sampleOrder);
  const list = { items: orders, total: orders.length, page: 1 };
  const container = new Container([override(workerOrdersProvider, AsyncValue.of(list))]);
  // The ranks behind this run -1, 0, 1, 1, 3, 4, 4, 5. `sooner` and `later` share rank 4, so their
  // appointments decide.
  expect(container.read(workerAttentionOrdersProvider).map(({ id }) => id)).toEqual([
    'wants-money-back',
    'new',
    'at-the-door',
    'to-be-resumed',
    'on-the-way',
    'sooner',
    'later',
    'to-be-left',
  ]);
});
