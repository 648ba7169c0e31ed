import { expect, test } from 'vitest';
import { PushNotificationOpen } from './push-notification-open.ts';

const read = PushNotificationOpen.fromPayload;
const supportConversationId = '0d6f2c1e-8a34-4b7d-9c55-1f2e3a4b5c6d';

test('what is wrapped deeper counts, as a record or as JSON text', () => {
  const payload = JSON.stringify({ type: ' order_changed ', orderId: 'o1', targetMode: 'worker' });
  const order = { type: 'ORDER_CHANGED', orderId: 'o1', targetMode: 'worker' };
  expect(read({ payload, orderId: 'outer' })).toEqual(order);
  expect(read(JSON.stringify({ payload, transmission: { orderId: 'o2' } }))).toEqual({
    ...order,
    orderId: 'o2',
  });
});

test('a text counts with 1 to 128 characters', () => {
  expect(read({ type: 'X', orderId: 'o'.repeat(129), conversationId: '  ' })).toEqual({ type: 'X' });
  expect(read({ orderId: 'o'.repeat(128) })?.orderId).toHaveLength(128);
});

test('support is for customers, and only a support message names its conversation', () => {
  const message = { type: 'SUPPORT_MESSAGE', supportConversationId, targetMode: 'WORKER' };
  expect(read(message)).toEqual({ type: 'SUPPORT_MESSAGE', supportConversationId, targetMode: 'customer' });
  expect(read({ ...message, supportConversationId: '1' })).toEqual({
    type: 'SUPPORT_MESSAGE',
    targetMode: 'worker',
  });
  expect(read({ ...message, type: 'ORDER_CHANGED' })?.supportConversationId).toBeUndefined();
});

test.each([null, 7, '', 'no JSON', '[1]', ['ORDER_CHANGED'], {}, { targetMode: 'WORKER' }, { orderId: 7 }])(
  '%j says nothing',
  (payload) => expect(read(payload)).toBeUndefined(),
);

test('a payload can not pass fields off as inherited ones', () => {
  expect(read('{"__proto__":{"orderId":"o1"}}')).toBeUndefined();
  expect(read('{"type":"A","targetMode":"constructor"}')).toEqual({ type: 'A' });
});
