import { inspect } from 'node:util';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  ApiConnectionException,
  ApiException,
  OperationTimeoutException,
  SessionChangedException,
  SessionExpiredException,
} from '#api/client/errors.ts';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { type AuthorizedAccessToken, authorizedAs } from './authorized-access-token.ts';
import { RefreshingAccessTokenProvider } from './refreshing-access-token-provider.ts';
import { SecureSessionStore, type StoredAuthSession } from './secure-session-store.ts';
import type { RefreshSession } from './session-refresh.ts';

/** The sign-in whose tokens were exchanged so many times. */
function signIn(exchanges = 0, secondsLeft = 3600, accountId = 'account-1'): StoredAuthSession {
  return {
    accessToken: `${accountId}-access-${exchanges}`,
    refreshToken: `${accountId}-refresh-${exchanges}`,
    accessTokenExpiresAt: new Date(Date.now() + secondsLeft * 1000),
    accountId,
    roles: [],
  };
}

const refused = (code: string, statusCode = 401) =>
  new ApiException(statusCode, { code, message: code, requestId: '' });

const after = <T>(milliseconds: number, value: T) =>
  new Promise<T>((resolve) => setTimeout(() => resolve(value), milliseconds));

let storage = memorySecureStorage();
let store = new SecureSessionStore(storage);
let backend = vi.fn<RefreshSession>();
let accessTokens = new RefreshingAccessTokenProvider(store, backend);

/** As after a start of the app: only what is stored is still known. */
function restart() {
  store = new SecureSessionStore(storage);
  accessTokens = new RefreshingAccessTokenProvider(store, backend);
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2027-01-01T00:00:00Z') });
  storage = memorySecureStorage();
  let exchanges = 0;
  backend = vi.fn<RefreshSession>(async () => {
    exchanges += 1;
    return after(100, signIn(exchanges));
  });
  restart();
});
afterEach(() => vi.useRealTimers());

/** Lets the scripted clock run until the operation has settled. */
async function settled<T>(operation: Promise<T>) {
  const outcome = operation.catch((error: unknown) => error);
  await vi.advanceTimersByTimeAsync(30_000);
  return outcome;
}

test('a token that is good for more than a minute is handed out as it is', async () => {
  expect(await settled(accessTokens.getAccessToken())).toBeInstanceOf(SessionExpiredException);
  await store.write(signIn(0, 61));
  expect(await settled(accessTokens.getAccessToken())).toBe('account-1-access-0');
  expect(backend).not.toHaveBeenCalled();
  await store.write(signIn(0, 60));
  expect(await settled(accessTokens.getAccessToken())).toBe('account-1-access-1');
  expect(backend).toHaveBeenCalledOnce();
});

test('whoever needs a new token at the same time gets the same one', async () => {
  await store.write(signIn(0, 60));
  const requests = Array.from({ length: 10 }, () => accessTokens.getAccessToken());
  expect(new Set((await settled(Promise.all(requests))) as string[])).toEqual(
    new Set(['account-1-access-1']),
  );
  expect(backend).toHaveBeenCalledOnce();
  expect(await store.read()).toMatchObject({
    refreshToken: 'account-1-refresh-1',
    sessionKey: 'account-1-refresh-0',
  });
});

/** Two levels of `authorized`, as a repository and the client beneath it; the backend takes only these tokens. */
function request(accepted: readonly string[], sent: string[] = []) {
  const send = async (token: AuthorizedAccessToken) => {
    sent.push(token.value);
    await after(10, undefined);
    if (!accepted.includes(token.value)) throw refused('ACCESS_TOKEN_INVALID');
    return 'answer';
  };
  return accessTokens.authorized((token) => token.authorized(send));
}

test('a rejected token is refreshed once, and the whole call repeated once', async () => {
  await store.write(signIn());
  const sent: string[] = [];
  expect(await settled(request(['account-1-access-1'], sent))).toBe('answer');
  expect(sent).toEqual(['account-1-access-0', 'account-1-access-1']);
  expect(backend).toHaveBeenCalledOnce();
});

test('requests that are rejected during a refresh wait for it', async () => {
  await store.write(signIn());
  const answers = Promise.all([request(['account-1-access-1']), request(['account-1-access-1'])]);
  expect(await settled(answers)).toEqual(['answer', 'answer']);
  expect(backend).toHaveBeenCalledOnce();
});

test('a token that somebody replaced meanwhile needs no refresh', async () => {
  await store.write(signIn());
  const answer = request(['account-1-access-9']);
  await vi.advanceTimersByTimeAsync(5);
  await store.replaceIfCurrent(signIn(), { ...signIn(9), sessionKey: 'account-1-refresh-0' });
  expect(await settled(answer)).toBe('answer');
  expect(backend).not.toHaveBeenCalled();
});

test('when a fresh token is rejected too, the sign-in is over until the next one', async () => {
  await store.write(signIn());
  const sent: string[] = [];
  expect(await settled(request([], sent))).toMatchObject({ error: { code: 'ACCESS_TOKEN_INVALID' } });
  expect(sent).toHaveLength(2);
  expect(await settled(accessTokens.getAccessToken())).toBeInstanceOf(SessionExpiredException);
  await store.write(signIn(0, 3600, 'account-2'));
  expect(await settled(accessTokens.getAccessToken())).toBe('account-2-access-0');
});

test.each([
  { failure: refused('SESSION_INVALID'), endsSignIn: true },
  { failure: refused('PASSWORD_WRONG'), endsSignIn: false },
  { failure: refused('SESSION_INVALID', 403), endsSignIn: false },
  { failure: new ApiConnectionException(), endsSignIn: false },
])('other failures pass without a second try: $failure.message', async ({ failure, endsSignIn }) => {
  await store.write(signIn());
  const action = vi.fn(() => Promise.reject(failure));
  expect(await settled(accessTokens.authorized(action))).toBe(failure);
  expect(action).toHaveBeenCalledOnce();
  const next = await settled(accessTokens.getAccessToken());
  expect(next instanceof SessionExpiredException).toBe(endsSignIn);
});

test('a result for somebody who is gone is not delivered, and nobody takes it for never sent', async () => {
  await store.write(signIn());
  const signedOut = accessTokens.authorized(() => after(20, 'secret'));
  await vi.advanceTimersByTimeAsync(10);
  await store.replaceIfCurrent(signIn());
  expect(await settled(signedOut)).toMatchObject({ name: 'SessionExpiredException', effect: 'unknown' });

  await store.write(signIn());
  const failed = accessTokens.authorized(() =>
    after(20, refused('BAD_GATEWAY', 502)).then((error) => Promise.reject(error)),
  );
  await vi.advanceTimersByTimeAsync(10);
  await store.replaceIfCurrent(signIn());
  expect(await settled(failed)).toMatchObject({ name: 'SessionExpiredException', effect: 'unknown' });

  await store.write(signIn());
  const replaced = accessTokens.authorized(() => after(20, 'secret'));
  await vi.advanceTimersByTimeAsync(10);
  await store.write(signIn(0, 3600, 'account-2'));
  expect(await settled(replaced)).toMatchObject({ name: 'SessionChangedException', effect: 'unknown' });
});

test('what somebody has written is not sent in the name of the next person', async () => {
  const signedInId = async () => (await store.read())?.accountId;
  const asFirst = authorizedAs('account-1', accessTokens.authorized, signedInId);
  const send = vi.fn(async () => 'sent');
  await store.write(signIn());
  expect(await settled(asFirst(send))).toBe('sent');
  await store.write(signIn(0, 3600, 'account-2'));
  expect(await settled(asFirst(send))).toBeInstanceOf(SessionChangedException);
  expect(send).toHaveBeenCalledOnce();
});

test('a refresh that ends after the sign-out brings nobody back', async () => {
  await store.write(signIn(0, 0));
  const token = accessTokens.getAccessToken();
  await vi.advanceTimersByTimeAsync(50);
  await store.replaceIfCurrent(signIn());
  expect(await settled(token)).toBeInstanceOf(SessionExpiredException);
  expect(await store.read()).toBeUndefined();
});

test('a refresh that answers for another account is refused', async () => {
  await store.write(signIn(0, 0));
  backend.mockResolvedValueOnce(signIn(1, 3600, 'account-2'));
  expect(await settled(accessTokens.getAccessToken())).toBeInstanceOf(SessionExpiredException);
  expect(await store.read()).toMatchObject({ accessToken: 'account-1-access-0' });
});

test('after a restart in the middle of a refresh the same request is made again', async () => {
  await store.write(signIn(0, 0));
  backend.mockReturnValueOnce(new Promise(() => {}));
  void accessTokens.getAccessToken();
  await vi.advanceTimersByTimeAsync(50);
  restart();
  expect(await settled(accessTokens.getAccessToken())).toBe('account-1-access-1');
  const [first, second] = backend.mock.calls;
  expect(first).toEqual(['account-1-refresh-0', expect.stringMatching(/^[\da-f]{8}-[\da-f]{4}-4/)]);
  expect(second).toEqual(first);
  expect(await store.read()).not.toHaveProperty('refreshRequestId');
});

test('tokens that could not be stored are kept for the next attempt', async () => {
  await store.write(signIn(0, 0));
  const write = vi.spyOn(storage, 'write');
  backend.mockImplementationOnce(async () => {
    write.mockRejectedValueOnce(new Error('disk full'));
    return signIn(1);
  });
  expect(await settled(accessTokens.getAccessToken())).toMatchObject({ message: 'disk full' });
  expect(await settled(accessTokens.getAccessToken())).toBe('account-1-access-1');
  expect(backend).toHaveBeenCalledOnce();
  expect(await store.read()).toMatchObject({ refreshToken: 'account-1-refresh-1' });
});

test('a storage that hangs fails the call after 8 s, and the next one reads anew', async () => {
  await store.write(signIn());
  vi.spyOn(storage, 'read').mockReturnValueOnce(new Promise(() => {}));
  const token = accessTokens.getAccessToken();
  const failed = expect(token).rejects.toThrow(OperationTimeoutException);
  await vi.advanceTimersByTimeAsync(8_000);
  await failed;
  expect(await settled(accessTokens.getAccessToken())).toBe('account-1-access-0');
});

test('a token object in a log shows no token', async () => {
  await store.write(signIn());
  await accessTokens.authorized(async (token) => {
    expect(inspect(token) + JSON.stringify(token)).not.toContain(token.value);
  });
});
