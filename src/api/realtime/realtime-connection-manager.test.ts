import { afterEach, beforeEach, describe, expect, type Mock, test, vi } from 'vitest';
import { ApiConnectionException, SessionExpiredException } from '#api/client/errors.ts';
import type { StoredAuthSession } from '#core/session/secure-session-store.ts';
import type { RealtimeConnectionManager } from './realtime-connection-manager.ts';
import { managerOn, sessionOf } from './testing/manager-on.ts';
import { ScriptedServer } from './testing/scripted-server.ts';

let server: ScriptedServer;
let stored: StoredAuthSession | undefined;
let manager: RealtimeConnectionManager;
const tokenProvider = { getAccessToken: vi.fn(), refreshAccessToken: vi.fn() };

beforeEach(() => {
  vi.useFakeTimers();
  server = new ScriptedServer();
  stored = sessionOf('ann');
  tokenProvider.getAccessToken.mockReset().mockResolvedValue('good');
  tokenProvider.refreshAccessToken.mockReset().mockResolvedValue('good');
  manager = managerOn(server, { sessionStore: { read: async () => stored }, tokenProvider });
});

afterEach(() => {
  manager.close();
  vi.useRealTimers();
});

/** Lets everything happen that needs no waiting. */
const settle = (milliseconds = 50) => vi.advanceTimersByTimeAsync(milliseconds);

/** Lets the next call wait until the test ends it. */
function slow(call: Mock) {
  let end = { resolve: (_: string) => {}, reject: (_: Error) => {} };
  call.mockReturnValueOnce(
    new Promise<string>((resolve, reject) => {
      end = { resolve, reject };
    }),
  );
  return end;
}

/** Takes a lease that writes down what it hears. */
function join(namespace: string, received: string[] = []) {
  const lease = manager.acquire(namespace);
  lease.onConnect(() => received.push('connect'));
  lease.onDisconnect(() => received.push('disconnect'));
  lease.on(namespace === '/orders' ? 'order.ready' : 'conversation.ready', () => received.push('ready'));
  lease.connect();
  return { lease, received };
}

test('clients share one connection, and who joins late hears what it missed', async () => {
  const early = join('/orders');
  const chats = join('/conversations');
  await settle();
  expect(server.connections).toHaveLength(1);
  expect(server.handshakes.map(({ namespace }) => namespace)).toEqual(['/orders', '/conversations']);
  expect(server.handshakes[0]?.auth).toEqual({ token: 'good', appVersion: '1.2.0', buildNumber: 12 });

  const late = join('/orders');
  await settle();
  for (const { received } of [early, chats, late]) expect(received).toEqual(['connect', 'ready']);
  late.lease.connect();
  await settle();
  expect(late.received).toHaveLength(2);
  late.lease.connect({ force: true });
  await settle();
  expect(late.received).toEqual(['connect', 'ready', 'connect', 'ready']);
  expect(early.received).toHaveLength(2);
  expect(server.handshakes).toHaveLength(2);
});

test('the connection lasts as long as the leases', async () => {
  const first = join('/orders');
  const second = join('/orders');
  await settle();
  first.lease.dispose();
  await settle();
  expect(Number(second.lease.serverTimeMs) - Date.now()).toBeCloseTo(5000, -1);

  second.lease.dispose();
  await settle();
  expect(server.connections.map(({ isOpen }) => isOpen)).toEqual([false]);
  expect(second.received).toEqual(['connect', 'ready']);
  expect(second.lease.serverTimeMs).toBeUndefined();

  join('/orders');
  await settle();
  expect(server.connections.map(({ isOpen }) => isOpen)).toEqual([false, true]);
});

test('a lost connection comes back by itself, with the token of that moment', async () => {
  const { lease, received } = join('/orders');
  await settle();
  server.reachable = false;
  server.loseConnection();
  expect(lease.serverTimeMs).toBeUndefined();
  await settle(60_000);
  expect(server.connections.length).toBeGreaterThan(4);
  expect(tokenProvider.refreshAccessToken).not.toHaveBeenCalled();

  server.validTokens.add('newer');
  tokenProvider.getAccessToken.mockResolvedValue('newer');
  server.reachable = true;
  await settle(15_000);
  expect(received).toEqual(['connect', 'ready', 'disconnect', 'connect', 'ready']);
  expect(server.tokens).toEqual(['good', 'newer']);
});

test('once the network has come back nobody waits for the next try', async () => {
  const { received } = join('/orders');
  join('/conversations');
  await settle();
  manager.hurry();
  server.reachable = false;
  server.loseConnection();
  await settle(60_000);
  server.reachable = true;
  manager.hurry();
  manager.hurry();
  await settle();
  expect(received).toEqual(['connect', 'ready', 'disconnect', 'connect', 'ready']);
  expect(server.handshakes).toHaveLength(4);
  server.loseConnection();
  await settle(5000);
  expect(server.handshakes).toHaveLength(6);

  server.hangs = true;
  server.loseConnection();
  await settle(5000);
  server.hangs = false;
  manager.hurry();
  await settle();
  expect(server.handshakes, 'a try that the old network has swallowed').toHaveLength(8);
});

test('a client may ask for the connection the moment it is lost', async () => {
  const { lease, received } = join('/orders');
  lease.onDisconnect(() => lease.connect());
  for (let losses = 0; losses < 2; losses += 1) {
    await settle(5000);
    server.loseConnection();
  }
  await settle(5000);
  expect(received.filter((event) => event === 'ready')).toHaveLength(3);
});

test('a namespace is entered once, however often and late it is asked for', async () => {
  join('/conversations');
  await settle();
  const slowToken = slow(tokenProvider.getAccessToken);
  join('/orders').lease.dispose();
  join('/orders');
  await settle(1);
  join('/orders');
  await settle();
  slowToken.resolve('good');
  await settle();
  expect(server.handshakes.map(({ namespace }) => namespace)).toEqual(['/conversations', '/orders']);
});

test('a handler that ends its lease is the last to hear', async () => {
  const { lease, received } = join('/orders');
  lease.on('order.changed', () => lease.dispose());
  lease.on('order.changed', () => received.push('changed'));
  await settle();
  server.emit('/orders', 'order.changed');
  await settle();
  expect(received).toEqual(['connect', 'ready']);
});

describe('a rejected token', () => {
  test.each([
    ['is refreshed when it is still the current one', 'old', 1],
    ['is not refreshed when there is a newer one already', 'good', 0],
  ])('%s', async (_, current, refreshes) => {
    tokenProvider.getAccessToken.mockResolvedValueOnce('old').mockResolvedValueOnce(current);
    const orders = join('/orders');
    await settle();
    expect(orders.received).toEqual(['connect', 'ready']);
    expect(server.tokens).toEqual(['old', 'good']);
    expect(tokenProvider.refreshAccessToken).toHaveBeenCalledTimes(refreshes);
  });

  test('that is told by an event takes all namespaces down and up again', async () => {
    const orders = join('/orders');
    const chats = join('/conversations');
    await settle();
    for (const payload of [{ code: 'RATE_LIMITED' }, 'ACCESS_TOKEN_INVALID', null]) {
      server.emit('/orders', 'order.error', payload);
    }
    await settle();
    expect(orders.received).toEqual(['connect', 'ready']);

    server.emit('/orders', 'order.error', { code: 'ACCESS_TOKEN_INVALID' });
    await settle();
    for (const { received } of [orders, chats]) {
      expect(received).toEqual(['connect', 'ready', 'disconnect', 'connect', 'ready']);
    }
    expect(tokenProvider.refreshAccessToken).toHaveBeenCalledOnce();
  });

  test('is tried again after 1, 2, 4, 8, 16 and then always 32 seconds, or at once for a client', async () => {
    server.validTokens.clear();
    const { lease, received } = join('/orders');
    await settle();
    for (const [index, seconds] of [1, 2, 4, 8, 16, 32, 32].entries()) {
      expect(server.handshakes).toHaveLength(index + 2);
      await settle(seconds * 1000 - 100);
      expect(server.handshakes).toHaveLength(index + 2);
      await settle(100);
    }

    server.validTokens.add('good');
    lease.connect();
    await settle(60_000);
    expect(received).toEqual(['connect', 'ready']);
    expect(server.handshakes).toHaveLength(10);

    // Having been ready, it starts over.
    server.emit('/orders', 'order.error', { code: 'ACCESS_TOKEN_INVALID' });
    await settle();
    expect(received).toEqual(['connect', 'ready', 'disconnect', 'connect', 'ready']);
  });
});

test('a namespace that the server ended comes back, and the other one stays', async () => {
  const orders = join('/orders');
  const chats = join('/conversations');
  await settle();
  server.end('/orders');
  await settle(900);
  expect(orders.received).toEqual(['connect', 'ready', 'disconnect']);
  await settle(200);
  expect(orders.received).toEqual(['connect', 'ready', 'disconnect', 'connect', 'ready']);
  expect(chats.received).toEqual(['connect', 'ready']);
  expect(server.connections).toHaveLength(1);
});

test('a token that can’t be had right now is asked for again', async () => {
  tokenProvider.getAccessToken.mockRejectedValueOnce(new ApiConnectionException());
  const { received } = join('/orders');
  await settle(500);
  expect(server.handshakes).toHaveLength(0);
  await settle(1000);
  expect(received).toEqual(['connect', 'ready']);
});

describe('the account', () => {
  test('ends all leases when it changes, and late answers for the old one go nowhere', async () => {
    const slowToken = slow(tokenProvider.getAccessToken);
    const ann = join('/orders');
    await settle();
    stored = sessionOf('ben');
    manager.bindAccount('ben');
    slowToken.resolve('good');
    await settle();
    expect(ann.lease.active).toBe(false);
    ann.lease.connect();
    await settle();
    expect(server.handshakes).toHaveLength(0);

    const ben = join('/orders');
    await settle();
    manager.bindAccount('ben');
    await settle();
    expect(ben.lease.active).toBe(false);
    expect(ben.received).toEqual(['connect', 'ready']);
    expect(server.connections.every(({ isOpen }) => !isOpen)).toBe(true);
  });

  test('has no second try for a refresh that fails after it changed', async () => {
    const slowRefresh = slow(tokenProvider.refreshAccessToken);
    join('/orders');
    await settle();
    server.emit('/orders', 'order.error', { code: 'ACCESS_TOKEN_INVALID' });
    await settle();
    manager.bindAccount('ben');
    slowRefresh.reject(new ApiConnectionException());
    await settle(60_000);
    expect(tokenProvider.getAccessToken).toHaveBeenCalledTimes(2);
  });

  test.each([
    ['nobody is signed in any more', undefined],
    ['the same person signed in anew', sessionOf('ann', 'second')],
  ])('is not spoken for once %s', async (_, next) => {
    const orders = join('/orders');
    await settle();
    stored = next;
    server.emit('/orders', 'order.error', { code: 'ACCESS_TOKEN_INVALID' });
    await settle(120_000);
    expect(server.handshakes).toHaveLength(1);

    stored = sessionOf('ann');
    orders.lease.connect();
    await settle();
    expect(orders.received).toEqual(['connect', 'ready', 'disconnect', 'connect', 'ready']);
  });

  test('is needed for a lease, and so is an open manager', () => {
    manager.bindAccount(undefined);
    expect(() => manager.acquire('/orders')).toThrow(SessionExpiredException);
    manager.close();
    manager.bindAccount('ann');
    expect(() => manager.acquire('/orders')).toThrow('实时连接管理器已关闭');
  });
});

test('whoever tries again when the backend is back isn’t told of each end of a connection that comes and goes', async () => {
  const tryAgain = vi.fn();
  manager.onReady(tryAgain);
  join('/orders');
  join('/conversations');
  await settle();
  expect(tryAgain).toHaveBeenCalledTimes(1);
  for (let ends = 0; ends < 5; ends += 1) {
    server.loseConnection();
    await settle(3_000);
  }
  expect(server.connections).toHaveLength(6);
  expect(tryAgain).toHaveBeenCalledTimes(1);
  await settle(60_000);
  expect(tryAgain).toHaveBeenCalledTimes(2);
});
