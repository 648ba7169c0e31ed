import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ConversationsRealtimeClient } from './conversations-realtime-client.ts';
import { OrderRealtimeClient } from './order-realtime-client.ts';
import type { RealtimeConnectionManager } from './realtime-connection-manager.ts';
import { managerOn } from './testing/manager-on.ts';
import { ScriptedServer } from './testing/scripted-server.ts';

let server: ScriptedServer;
let manager: RealtimeConnectionManager;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  server = new ScriptedServer();
  manager = managerOn(server);
});

afterEach(() => {
  manager.close();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const settle = () => vi.advanceTimersByTimeAsync(50);

test('order changes arrive, each with the alert that can be shown', async () => {
  const client = new OrderRealtimeClient(manager);
  const received: unknown[] = [];
  client.changes.listen((change) => received.push(change));
  client.connect();
  await settle();

  const alert = { type: 'ORDER_NEW', until: 1_800_000_000_000, title: '新订单', body: '请尽快接单' };
  const change = { changeType: 'STATUS', eventId: 'e1', orderId: 'o1', status: 'CANCELLED' };
  const sent = { ...change, occurredAt: '2027-01-01T08:00:00Z' };
  for (const payload of [
    { ...sent, workerAlert: alert },
    { ...sent, workerAlert: { ...alert, title: ' ' } },
    change,
    { ...sent, occurredAt: '昨天' },
    null,
    sent,
  ]) {
    server.emit('/orders', 'order.changed', payload);
  }
  await settle();
  const read = { ...change, occurredAt: new Date(sent.occurredAt) };
  expect(received).toEqual([{ ...read, workerAlert: alert }, read, read]);
  expect(console.warn).toHaveBeenCalledTimes(2);
});

test('a technician’s alert is confirmed only while connected', async () => {
  const client = new OrderRealtimeClient(manager);
  client.confirmWorkerAlert('before');
  client.connect();
  client.confirmWorkerAlert('too early');
  await settle();
  client.confirmWorkerAlert('e1');
  server.loseConnection();
  client.confirmWorkerAlert('too late');
  await vi.advanceTimersByTimeAsync(5000);
  expect(server.received).toEqual([['/orders', 'order.alertPosted', 'e1']]);
});

test('a client keeps its lease, and asks for a replay by force', async () => {
  const client = new OrderRealtimeClient(manager);
  const ready = vi.fn();
  client.ready.listen(ready);
  client.connect();
  await settle();
  client.connect();
  await settle();
  expect(ready).toHaveBeenCalledTimes(1);
  client.connect(true);
  await settle();
  expect(ready).toHaveBeenCalledTimes(2);
  expect(server.handshakes).toHaveLength(1);
  client.disconnect();
  expect(client.serverTimeMs).toBeUndefined();
});

test('a client that comes back finds its namespace while another one holds the connection', async () => {
  new ConversationsRealtimeClient(manager).connect();
  const client = new OrderRealtimeClient(manager);
  const ready = vi.fn();
  client.ready.listen(ready);
  client.connect();
  await settle();
  client.disconnect();
  client.connect();
  await settle();
  expect(ready).toHaveBeenCalledTimes(2);
  expect(server.handshakes).toHaveLength(2);
});

test('chats tell their events, and the account’s two matters after each connection', async () => {
  const client = new ConversationsRealtimeClient(manager);
  const received: unknown[] = [];
  client.connections.listen(() => received.push('connected'));
  client.configurationChanges.listen((change) => received.push(change));
  client.onboardingChanges.listen(() => received.push('onboarding'));
  client.events.listen(({ sequence }) => received.push(sequence));
  client.connect();
  await settle();
  expect(received.splice(0)).toEqual(['connected', {}, 'onboarding']);

  const event = { id: 'e', conversationId: 'c', type: 'READ_UPDATED', createdAt: '2027-01-01T08:00:00Z' };
  server.emit('/conversations', 'conversation.event', event);
  server.emit('/conversations', 'conversation.event', { ...event, sequence: 7 });
  server.emit('/conversations', 'worker.onboarding.changed');
  server.emit('/conversations', 'platform.settings.changed', { scope: 'SOMETHING_ELSE' });
  server.emit('/conversations', 'platform.settings.changed', { scope: 'CLIENT_FEATURES', buildNumber: 12 });
  await settle();
  expect(received).toEqual([7, 'onboarding', { buildNumber: 12 }]);
});
