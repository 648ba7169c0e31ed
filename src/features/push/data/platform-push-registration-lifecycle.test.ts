import { beforeEach, expect, test } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import type { PushDevicesApi } from '#api/push-devices-api.ts';
import { AuthorizedAccessToken, type AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { type Host, HostError } from '#platform/host/index.ts';
import { PlatformPushRegistrationLifecycle } from './platform-push-registration-lifecycle.ts';

const authorized: AuthorizedRunner = (action) => action(new AuthorizedAccessToken('token', authorized));

/** Everything that left the app, in its order: calls of the host and of the backend. */
let log: string[];
/** Answers by the name of the call; a function may take its time. */
let answers: Record<string, unknown>;
let handlers: Map<string, (payload: unknown) => unknown>;
let opened: unknown[];
let push: PlatformPushRegistrationLifecycle;

async function answer(call: string, detail: unknown = '') {
  log.push(`${call} ${detail}`.trim());
  const scripted = answers[call];
  if (scripted instanceof Error) throw scripted;
  return typeof scripted === 'function' ? scripted() : (scripted ?? null);
}

const hostCall = (method: string, payload: unknown) => handlers.get(method)?.(payload);
const count = (call: string) => log.filter((entry) => entry.startsWith(call)).length;

beforeEach(() => {
  log = [];
  opened = [];
  handlers = new Map();
  answers = { isConfigured: true, initialize: 'T1', unreadCount: 3 };
  push = new PlatformPushRegistrationLifecycle({
    api: {
      register: (_: unknown, device: { providerToken: string }) => answer('register', device.providerToken),
      deactivate: () => answer('deactivate'),
      markOpened: (_: unknown, id: string) => answer('markOpened', id),
      unreadCount: () => answer('unreadCount'),
    } as unknown as PushDevicesApi,
    accessTokens: { authorized },
    deviceIds: { getOrCreate: async () => 'installation' },
    environment: 'test',
    readHardware: async () => ({ model: 'OPPO A1', androidVersion: '14' }) as never,
    host: {
      invoke: (_: string, method: string, args?: { count: number }) => answer(method, args?.count),
      handle: (_: string, method: string, handler: (payload: unknown) => unknown) => {
        handlers.set(method, handler);
      },
    } as unknown as Host,
    askForNotifications: () => answer('ask'),
    onReceived: () => {},
  });
  push.setNotificationOpenHandler((opening) => opened.push(opening.orderId));
});

function pause() {
  let goOn = (_: unknown) => {};
  const answer = new Promise((resolve) => {
    goOn = resolve;
  });
  return { answer: () => answer, goOn };
}

const settled = () => new Promise((resolve) => setTimeout(resolve));

test('an activation registers the device, sets the badge, and asks the person once only', async () => {
  await push.activate('a');
  const activation = ['consumePendingNotificationOpen', 'isConfigured', 'initialize'];
  expect(log).toEqual([
    'consumePendingNotificationOpen',
    'isConfigured',
    'ask',
    'initialize',
    'register T1',
    'unreadCount',
    'setBadge 3',
  ]);
  log = [];
  await push.activate('a');
  expect(log).toEqual([...activation, 'unreadCount', 'setBadge 3']);

  push.suspend();
  await push.activate('a');
  expect(count('register')).toBe(1);
});

test('neither a failed question nor a failed service keeps the rest from happening', async () => {
  answers.ask = new Error('无法读取设备品牌');
  answers.consumePendingNotificationOpen = { orderId: 'o1' };
  await push.activate('a');
  expect(opened).toEqual(['o1']);
  expect(count('register')).toBe(1);

  answers.initialize = new HostError('NO_NETWORK');
  log = [];
  await push.activate('a');
  expect(log.at(-1)).toBe('setBadge 3');
});

test('a notification that was tapped opens although the phone says nothing of its push service', async () => {
  answers.isConfigured = () => new Promise(() => {});
  answers.consumePendingNotificationOpen = { orderId: 'o1' };
  void push.activate('a');
  await settled();
  expect(opened).toEqual(['o1']);
});

test('a registration that failed is made by the next activation, a late token by itself', async () => {
  answers.register = new ApiConnectionException();
  await push.activate('a');
  answers.register = null;
  await push.activate('a');
  expect(count('register T1')).toBe(2);

  await hostCall('deviceTokenAvailable', 'T2');
  expect(count('register T2')).toBe(1);
  push.suspend();
  await hostCall('deviceTokenAvailable', 'T3');
  expect(count('register T3')).toBe(0);
});

test('an opening reaches the app once, and only while somebody is signed in', async () => {
  const open = (id: number) =>
    hostCall('notificationOpened', { pushDeliveryId: `d${id}`, orderId: `o${id}` });
  await push.activate('a');
  open(0);
  open(0);
  expect(opened).toEqual(['o0']);
  for (let id = 1; id <= 64; id++) open(id);
  open(64);
  open(0);
  expect(opened).toHaveLength(66);
  hostCall('notificationOpened', { orderId: 'unnamed' });
  hostCall('notificationOpened', { orderId: 'unnamed' });
  expect(opened).toHaveLength(68);
  await settled();
  expect(count('markOpened')).toBe(66);

  push.suspend();
  open(70);
  expect(opened).toHaveLength(68);
});

test('badge requests during a fetch lead to one more, and the first number is not shown', async () => {
  await push.activate('a');
  log = [];
  const slow = pause();
  answers.unreadCount = slow.answer;
  void push.syncBadge();
  await settled();
  answers.unreadCount = 5;
  const others = [push.syncBadge(), push.syncBadge(), push.syncBadge()];
  slow.goOn(4);
  await Promise.all(others);
  expect(log).toEqual(['unreadCount', 'unreadCount', 'setBadge 5']);
});

test('signing out waits for a running registration before it withdraws it, and fails if that was not sent', async () => {
  const slow = pause();
  answers.register = slow.answer;
  answers.deactivate = new ApiConnectionException();
  const activation = push.activate('a');
  await settled();
  push.suspend();
  const signOut = expect(push.deactivateBeforeLogout('old token')).rejects.toThrow(ApiConnectionException);
  await settled();
  expect(count('deactivate')).toBe(0);
  slow.goOn(null);
  await Promise.all([activation, signOut]);
  expect(log.slice(-2)).toEqual(['register T1', 'deactivate']);
});

test('a withdrawal that was late leaves the next person registered', async () => {
  await push.activate('b');
  await push.deactivateBeforeLogout('token of a');
  expect(log.slice(-2)).toEqual(['deactivate', 'register T1']);
});
