import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { OrderRealtimeChangeModel } from '#api/realtime/order-realtime-change-model.ts';
import {
  chatMessageAlertCoordinatorProvider,
  visibleConversationTrackerProvider,
} from '#core/alerts/chat-message-alerts.ts';
import { visibleConversationObserverProvider } from '#core/alerts/visible-conversation-observer.ts';
import { workerOrderAlertProvider } from '#core/alerts/worker-order-alert.ts';
import { HostError, HostMethodMissing, host } from '#platform/host/index.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { Container } from '#runtime/providers/index.ts';

let received: unknown[];
let answer: () => unknown;
let container: Container;

beforeEach(() => {
  received = [];
  answer = () => true;
  container = new Container();
  vi.spyOn(host, 'invoke').mockImplementation((async (_channel: string, _method: string, args: unknown) => {
    received.push(args);
    return answer();
  }) as typeof host.invoke);
});
afterEach(() => vi.restoreAllMocks());

const fail = (error: Error) => () => {
  throw error;
};
const failures = [new HostError('FAILED', 'no room'), new HostMethodMissing('apns_push', 'any')];

test('the host knows the chat that lies on top, and nothing while another page covers it', async () => {
  const observer = container.read(visibleConversationObserverProvider);
  const navigator = container.notifier(routeStackProvider);
  void navigator.push(null);
  const chat = navigator.top;
  observer.registerChatRoute(chat, 'c1');
  void navigator.push(null);
  navigator.top.close();
  observer.registerChatRoute(chat, 'c1');
  chat.close();
  observer.unregisterChatRoute(chat);
  expect(received).toEqual(['c1', null, 'c1', null].map((conversationId) => ({ conversationId })));
});

test('what a page tells itself stays true until another page covers it', async () => {
  container.read(visibleConversationObserverProvider);
  const navigator = container.notifier(routeStackProvider);
  void navigator.push(null);
  await container.read(visibleConversationTrackerProvider).setCurrent('support');
  navigator.markEntered(navigator.top);
  expect(received).toEqual([{ conversationId: 'support' }]);
  void navigator.push(null);
  expect(received.at(-1)).toEqual({ conversationId: null });
});

test('the app alerts for a message unless the host says that it has', async () => {
  const alerts = container.read(chatMessageAlertCoordinatorProvider);
  expect(await alerts.claimMessageAlert('')).toBe(true);
  expect(received).toEqual([]);
  answer = () => false;
  expect(await alerts.claimMessageAlert('m1')).toBe(false);
  for (const failure of failures) {
    answer = fail(failure);
    expect(await alerts.claimMessageAlert('m1')).toBe(true);
    await alerts.setIncomingSoundEnabled(false);
  }
});

const now = 1_800_000_000_000;
const change = (part: Partial<OrderRealtimeChangeModel> = {}, validityMs = 1_000): OrderRealtimeChangeModel =>
  ({
    changeType: 'STATUS',
    eventId: 'e1',
    occurredAt: new Date(now),
    orderId: 'o1',
    status: 'PENDING_WORKER_ACCEPTANCE',
    workerAlert: { type: 'ORDER_NEW', until: now + validityMs, title: '新订单', body: '请尽快接单' },
    ...part,
  }) as OrderRealtimeChangeModel;

test.each([
  [change({}, 499), false],
  [change({}, 500), true],
  [change({}, 2000), true],
  [change({}, 2001), false],
  [change({ status: 'CANCELLED' }), false],
  [change({ changeType: 'REFUND' }), false],
  [change({ workerAlert: undefined }), false],
])('an order alert is posted in time and for the right state (%#)', async (event, posted) => {
  expect(await container.read(workerOrderAlertProvider).post(event, now)).toBe(posted);
  expect(received).toHaveLength(posted ? 1 : 0);
});

test('the greeting of a slow connection, which tells an old time, silences no alert', async () => {
  expect(await container.read(workerOrderAlertProvider).post(change({}, 1500), now - 800)).toBe(true);
});

test('an order event alerts once, even when the host could not', async () => {
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  const alert = container.read(workerOrderAlertProvider);
  answer = fail(failures[0] as Error);
  expect(await alert.post(change(), now)).toBe(false);
  expect(log.mock.lastCall).toContain('订单本地通知不可用，保留系统推送 (no room)');
  answer = () => true;
  expect(await alert.post(change(), now)).toBe(false);
  expect(await alert.post(change({ eventId: 'e2' }), now)).toBe(true);
  expect(received.at(-1)).toMatchObject({ eventId: 'e2', orderId: 'o1', type: 'ORDER_NEW', title: '新订单' });
});
