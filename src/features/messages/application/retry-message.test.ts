/*
 * Runs `retryMessage` over a table of messages, modes and outcomes. An outcome is the one
 * repository call that is expected, with the operation's name first, or the text of an error, or
 * `undefined` for no call.
 */
import { expect, test, vi } from 'vitest';
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import type { ConversationRepository } from '../domain/conversation-repository.ts';
import { retryMessage } from './retry-message.ts';

const failed = (type: string, payload: ConversationMessageModel['payload'] = {}) =>
  ({
    id: 'local:m',
    conversationId: 'c',
    clientMessageId: 'm',
    type,
    content: '你好',
    payload,
    deliveryState: 'failed',
  }) as ConversationMessageModel;

/**
 * Latitude is text here and a number in the expected call, so the row also covers the conversion.
 */
const place = { latitude: '30.2', longitude: 120.1, name: '武林广场' };

test.each([
  [failed('TEXT'), 'customer', ['send', 'c', 'm', '你好']],
  [
    failed('LOCATION', place),
    'customer',
    ['sendLocation', 'c', 'm', { latitude: 30.2, longitude: 120.1, name: '武林广场' }],
  ],
  [failed('IMAGE'), 'customer', ['sendMediaAgain', failed('IMAGE')]],
  [failed('ORDER', { orderId: 7 }), 'customer', ['sendOrder', 'c', 'm', '7']],
  [failed('COUPON_GRANT', { templateId: 't' }), 'worker', ['sendCouponGrant', 'c', 'm', 't']],
  [failed('SERVICE_ITEM', { serviceItemId: 's' }), 'worker', ['sendServiceItem', 'c', 'm', 's']],
  [{ ...failed('TEXT'), deliveryState: 'queued' }, 'customer', undefined],

  [failed('LOCATION', { ...place, longitude: 'x' }), 'customer', '位置信息不完整，无法重新发送'],
  [failed('ORDER'), 'customer', '订单信息不完整，无法重新发送'],
  [failed('COUPON_GRANT', { templateId: 't' }), 'customer', '请切换到技师模式后发放优惠券'],
  [failed('SERVICE_ITEM'), 'worker', '服务项目信息不完整，无法重新发送'],
  [failed('COUPON'), 'customer', '用户优惠券不支持通过聊天发送'],
  [failed('SYSTEM'), 'customer', '这条消息无法重新发送'],
] as const)(
  'a failed message is sent again under its own id, or says why not %#',
  async (message, mode, expected) => {
    const sent = vi.fn(async (..._call: unknown[]) => {});
    // Any property read gives a function that records its own name and arguments, so a call of an
    // unexpected operation shows up too.
    const repository = new Proxy({} as ConversationRepository, {
      get:
        (_, operation) =>
        (...parts: unknown[]) =>
          sent(operation, ...parts),
    });
    const retry = retryMessage(repository, message, mode);
    if (typeof expected === 'string') return expect(retry).rejects.toThrow(expected);
    await retry;
    // Compares the complete list of calls, so a second send would fail the row, and the queued
    // message must cause none.
    expect(sent.mock.calls).toEqual(expected ? [expected] : []);
  },
);
