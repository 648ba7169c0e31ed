import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { OperationTimeoutException } from '#api/client/errors.ts';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { SecureSessionStore, type StoredAuthSession } from './secure-session-store.ts';

const key = 'auth.session.v2';
const session: StoredAuthSession = {
  accessToken: 'access-1',
  refreshToken: 'refresh-1',
  accessTokenExpiresAt: new Date('2027-01-02T03:04:05.678Z'),
  accountId: 'account-1',
  roles: ['CUSTOMER'],
};

let storage = memorySecureStorage();
let store = new SecureSessionStore(storage);

beforeEach(() => {
  vi.useFakeTimers();
  storage = memorySecureStorage();
  store = new SecureSessionStore(storage);
});
afterEach(() => vi.useRealTimers());

test('a session is stored under the key of its first refresh token', async () => {
  void store.write(session);
  expect(await store.read()).toEqual({ ...session, sessionKey: 'refresh-1' });
  expect(await storage.read(key)).toBe(
    '{"accessToken":"access-1","refreshToken":"refresh-1","accessTokenExpiresAt":"2027-01-02T03:04:05.678Z",' +
      '"accountId":"account-1","sessionKey":"refresh-1","refreshRequestId":null,"roles":["CUSTOMER"]}',
  );
});

test('only the expected sign-in is replaced, and only while its tokens are the expected ones', async () => {
  const rotated = { ...session, sessionKey: 'refresh-1', refreshToken: 'refresh-2' };
  expect(await store.replaceIfCurrent(session, rotated)).toBe(false);
  await store.write(session);
  expect(await store.replaceIfCurrent({ ...session, accountId: 'account-2' }, rotated)).toBe(false);
  expect(await store.replaceIfCurrent(session, rotated)).toBe(true);

  expect(await store.replaceIfCurrent(session, { ...rotated, refreshToken: 'refresh-3' })).toBe(false);
  expect(await store.read()).toEqual(rotated);
  expect(await store.replaceIfCurrent(session)).toBe(true);
  expect(await store.read()).toBeUndefined();
});

test.each(['{', '[]', '{"accessToken":"a"}', JSON.stringify({ ...session, accessTokenExpiresAt: 'soon' })])(
  'a stored value that nobody can read counts as no session and goes: %s',
  async (value) => {
    await storage.write(key, value);
    expect(await store.read()).toBeUndefined();
    expect(await storage.read(key)).toBeUndefined();
  },
);

test('a storage that fails for a moment signs nobody out', async () => {
  await store.write(session);
  vi.spyOn(storage, 'read').mockRejectedValueOnce(new DOMException('', 'InvalidStateError'));
  await expect(store.read()).rejects.toThrow(DOMException);
  expect(await store.read()).toMatchObject(session);
});

test('a failed operation holds up nothing', async () => {
  vi.spyOn(storage, 'write').mockRejectedValueOnce(new Error('disk full'));
  const failed = store.write(session);
  const read = store.read();
  await expect(failed).rejects.toThrow('disk full');
  expect(await read).toBeUndefined();
});

const after = <T>(milliseconds: number, value: T) =>
  new Promise<T>((resolve) => setTimeout(() => resolve(value), milliseconds));

test('a read that hangs is given up, and its operation never writes', async () => {
  await store.write(session);
  vi.spyOn(storage, 'read').mockReturnValueOnce(after(9_000, await storage.read(key)));
  const signingOut = expect(store.replaceIfCurrent(session)).rejects.toThrow(OperationTimeoutException);
  const signingIn = store.write({ ...session, accountId: 'account-2' });

  await vi.advanceTimersByTimeAsync(8_000);
  await signingOut;
  await signingIn;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await store.read()).toMatchObject({ accountId: 'account-2' });
});

test('a write is waited for, however long it takes', async () => {
  vi.spyOn(storage, 'write').mockReturnValueOnce(after(60_000, undefined));
  const settled: string[] = [];
  void store.write(session).then(() => settled.push('write'));
  void store.read().then(() => settled.push('read'));
  await vi.advanceTimersByTimeAsync(59_999);
  expect(settled).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(settled).toEqual(['write', 'read']);
});
