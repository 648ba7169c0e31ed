import { expect, test } from 'vitest';
import { DataFormatException } from './client/errors.ts';
import {
  displayAddress,
  FulfillmentOrderModel,
  FulfillmentOrderPageModel,
  showOnsiteEndedStatus,
} from './fulfillment-order-models.ts';
import { parseJson } from './json/index.ts';
import { sampleOrder as read, sampleOrderWire as wire } from './testing/sample-order.ts';

test('an order survives the cache unchanged, whatever the size of its revision', () => {
  const answer = JSON.stringify({ ...wire, syncRevision: 0, futureKey: { kept: true } });
  const order = FulfillmentOrderModel.fromJson(
    parseJson(answer.replace('"syncRevision":0', '"syncRevision":9007199254740993')),
  );
  expect(order.syncRevision).toBe('9007199254740993');
  expect(order.rawJson).toMatchObject({ futureKey: { kept: true } });
  expect(Object.isFrozen(order.rawJson)).toBe(true);

  const cached = FulfillmentOrderModel.fromJson(parseJson(JSON.stringify(order.rawJson)));
  expect(cached).toStrictEqual(order);
  expect(read().rawJson).toStrictEqual(wire);
});

test('what the backend leaves out has a meaning', () => {
  expect(read()).toMatchObject({
    displayStatus: 'IN_SERVICE',
    succeededRefundAmountCents: 0,
    service: { quantity: 1 },
    refunds: [],
    requireServiceStartCode: true,
    canEndFulfillment: false,
  });
});

test.each([
  [{ completedAt: 5, refund: 'none', refunds: {}, cancellationPolicy: [] }, { refunds: [] }],
  [{ canEndFulfillment: 'true', requireServiceStartCode: false }, { requireServiceStartCode: false }],
  [{ succeededRefundAmountCents: 1999.9 }, { succeededRefundAmountCents: 1999 }],
])('takes %j for what it is', (changes, expected) => {
  expect(read(changes)).toStrictEqual({ ...read(), ...expected, rawJson: { ...wire, ...changes } });
});

test.each([
  { appointmentEndAt: undefined },
  { completedAt: 'gestern' },
  { refunds: [5] },
  { cancellationPolicy: { taxiCancellationLateFeeCents: 500 } },
])('an order with %j fails, and its page with it', (changes) => {
  const page = { items: [wire, { ...wire, ...changes }], meta: { page: 1, pageSize: 20, total: 2 } };
  expect(() => FulfillmentOrderPageModel.fromJson(page)).toThrow(DataFormatException);
});

test('a visit that was ended early shows, unless money is on its way back', () => {
  const fulfillmentEndedAt = '2027-01-31T02:00:00Z';
  expect(showOnsiteEndedStatus(read({ fulfillmentEndedAt }))).toBe(true);
  expect(showOnsiteEndedStatus(read())).toBe(false);
  expect(showOnsiteEndedStatus(read({ fulfillmentEndedAt, displayStatus: 'REFUNDING' }))).toBe(false);
  expect(showOnsiteEndedStatus(read({ fulfillmentEndedAt, status: 'COMPLETED' }))).toBe(false);
});

test('the address in one line is the detail, or else the region', () => {
  const { address } = read();
  expect(displayAddress({ ...address, detail: ' 静安里 2 号 ' })).toBe('静安里 2 号');
  expect(displayAddress({ ...address, detail: '  ' })).toBe('上海市静安区');
});
