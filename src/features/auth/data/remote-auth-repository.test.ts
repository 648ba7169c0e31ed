/*
 * Drives a RemoteAuthRepository, wired to an actual API client, token refresh and stores, against
 * in-memory storage and a stubbed fetch. A test fills `backend` by path, calls the repository and
 * then compares its result, the stored session and `log`, where requests and sign-out steps stand
 * in the order in which they began. `startApp` rebuilds the repository but keeps `storage`, so
 * what a second start knows has to come from there. All of this is shared module state that
 * `beforeEach` resets, and the clock is faked, so a time limit passes when a test moves the time.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { AuthApi } from '#api/auth-api.ts';
import { ApiClient } from '#api/client/api-client.ts';
import { ApiConnectionException } from '#api/client/errors.ts';
import { DeviceIdProvider } from '#core/device/device-id-provider.ts';
import { RefreshingAccessTokenProvider } from '#core/session/refreshing-access-token-provider.ts';
import { SecureAccountCancellationReceiptStore } from '#core/session/secure-account-cancellation-receipt-store.ts';
import { grantedSession, SecureSessionStore } from '#core/session/secure-session-store.ts';
import type { RefreshSession } from '#core/session/session-refresh.ts';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { UnclearOutcome } from '#runtime/providers/index.ts';
import { StillSignedInError } from '../domain/auth-repository.ts';
import { RemoteAuthRepository } from './remote-auth-repository.ts';

/** As the backend sends it. */
const granted = (accountId = 'account-1') => ({
  tokenType: 'Bearer',
  accessToken: `${accountId}-access`,
  expiresIn: 3600,
  refreshToken: `${accountId}-refresh`,
  account: { id: accountId, roles: ['CUSTOMER'] },
});
/**
 * The dates and the countdown agree: from 1 to 8 January are 7 days, and 7 × 86,400 s = 604,800 s.
 */
const cancellation = {
  requestId: 'request-1',
  status: 'PENDING',
  requestedAt: '2027-01-01T00:00:00Z',
  scheduledFor: '2027-01-08T00:00:00Z',
  remainingSeconds: 604_800,
};
const success = (data: unknown) => Response.json({ success: true, data });
/**
 * The code doubles as the message, so a test can recognise a refusal by `toThrow('OTP_INVALID')`.
 */
const refusal = (status: number, code: string) => Response.json({ code, message: code }, { status });
/**
 * Fetch rejects with a TypeError when no connection comes about, and the client turns that into
 * its connection error. It is also the answer for a path that a test has not set, so leaving a
 * path out means being offline.
 */
const noNetwork = () => Promise.reject(new TypeError('Failed to fetch'));

/** What the backend answers by path; `log` keeps the order of all that happens. */
let backend: Record<string, () => Response | Promise<Response>> = {};
let log: string[] = [];
/**
 * The parsed body of the latest request, or undefined if that one had none. An assertion on it has
 * to come before the next request.
 */
let lastBody: unknown;
let storage = memorySecureStorage();
let sessions = new SecureSessionStore(storage);
let receipts = new SecureAccountCancellationReceiptStore(storage);
let repository: RemoteAuthRepository;
/**
 * The listener that was registered last. After a second `startApp` a call therefore reaches the
 * new repository and not the earlier one.
 */
let networkReturns = () => {};
/**
 * Names of the steps that throw. A name that no step has, such as 'backend', has no effect here.
 */
const failing = new Set<string>();
/**
 * Promises that a step returns instead of finishing at once, by step name. The key 'code' is read
 * by `loadCode` and belongs to no step.
 */
const hanging = new Map<string, Promise<void>>();

/**
 * The entry is logged before the failure, so an attempt that fails still counts in `log`. The
 * argument is the access token for 'push' and the account id for the clean-up steps.
 */
const step = (name: string) => (argument: string) => {
  log.push(`${name} ${argument}`);
  if (failing.has(name)) throw new Error(name);
  return hanging.get(name);
};

// The order matters towards the end: both stores wrap the new `storage`, and `startApp` reads all
// three variables, so it has to come last. With the clock fixed at midnight UTC, a lifetime of
// 3600 s ends at exactly 01:00:00Z.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2027-01-01T00:00:00Z') });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubGlobal('fetch', async (uri: string, { body }: RequestInit) => {
    const path = uri.replace('https://api.test', '');
    // Logged before the answer is looked up, so a request that fails or never gets an answer is
    // seen too.
    log.push(path);
    lastBody = body && JSON.parse(String(body));
    return (backend[path] ?? noNetwork)();
  });
  backend = {};
  log = [];
  failing.clear();
  hanging.clear();
  storage = memorySecureStorage();
  sessions = new SecureSessionStore(storage);
  receipts = new SecureAccountCancellationReceiptStore(storage);
  networkReturns = () => {};
  startApp();
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** Another start of the app finds what the earlier one has stored. */
function startApp() {
  const readVersion = async () => ({ versionName: '2.3.0', buildNumber: 57 });
  const client = new ApiClient({ readVersion, readDeviceGroup: async () => undefined });
  const api = new AuthApi(client, 'https://api.test');
  // Client and token provider need each other: the refresh goes through the API and its client,
  // while the client needs the provider for its tokens. So the client is built first and receives
  // `accessTokens` afterwards.
  const refreshSession: RefreshSession = async (token, id) => grantedSession(await api.refresh(token, id));
  const accessTokens = new RefreshingAccessTokenProvider(sessions, refreshSession);
  client.accessTokens = accessTokens;
  repository = new RemoteAuthRepository({
    api,
    accessTokens,
    refreshSession,
    networkRecovery: (listener) => {
      networkReturns = listener;
      return () => {};
    },
    sessions,
    deviceIds: new DeviceIdProvider(storage),
    readVersion,
    receipts,
    storage,
    signOutSteps: [
      { beforeLogout: step('push'), closeAccount: step('close') },
      // The next one doesn't wait for its code.
      { loadCode: () => hanging.get('code'), clearAccount: step('messages') },
      { clearAccount: step('media') },
    ],
  });
}

/** Somebody has signed in, and the access token lives for so long. */
const signedIn = (secondsLeft = 3600, accountId = 'account-1') =>
  sessions.write({
    accessToken: `${accountId}-access`,
    refreshToken: `${accountId}-refresh`,
    accessTokenExpiresAt: new Date(Date.now() + secondsLeft * 1000),
    accountId,
    roles: ['CUSTOMER'],
  });

test('a sign-in is stored until its tokens expire, and ends an earlier cancellation', async () => {
  // There has to be a receipt beforehand, or its absence at the end would prove nothing.
  await receipts.getOrCreate();
  backend['/public/auth/phone/login'] = () =>
    success({ ...granted(), cancellationRevoked: true, invitationBinding: { status: 'BOUND' } });
  expect(await repository.login('13800138000', '123456', 'ABC')).toEqual({
    accountId: 'account-1',
    cancellationBlocked: false,
    cancellationRevoked: true,
    invitationBindingStatus: 'BOUND',
  });
  expect(lastBody).toEqual({
    phone: '13800138000',
    code: '123456',
    clientType: 'CUSTOMER_APP',
    deviceId: expect.any(String),
    appVersion: '2.3.0',
    buildNumber: 57,
    inviterCode: 'ABC',
  });
  expect(await sessions.read()).toMatchObject({
    accessToken: 'account-1-access',
    accessTokenExpiresAt: new Date('2027-01-01T01:00:00Z'),
  });
  expect(await receipts.read()).toBeUndefined();
});

test('a receipt that can not be deleted keeps nobody out', async () => {
  // Each delete fails here. `#save` writes the session before it clears the receipt and turns a
  // failure of the latter into a warning, so the sign-in still returns its account.
  vi.spyOn(storage, 'delete').mockRejectedValue(new Error('locked'));
  backend['/public/auth/password/login'] = () => success(granted());
  expect(await repository.loginWithPassword('13800138000', 'secret')).toMatchObject({
    accountId: 'account-1',
  });
});

test('WeChat signs in, or asks for a phone number first', async () => {
  backend['/public/auth/wechat/login'] = () =>
    success({ status: 'PHONE_BIND_REQUIRED', bindingTicket: 'ticket-1', expiresIn: 600 });
  expect(await repository.loginWithWechat('code')).toEqual({
    kind: 'phoneBindingRequired',
    provider: 'wechat',
    bindingTicket: 'ticket-1',
  });
  // An answer that asks for a phone number carries no session, so `#save` is not reached and
  // nothing may be stored yet.
  expect(await sessions.read()).toBeUndefined();
  backend['/public/auth/wechat/login'] = () => success({ status: 'AUTHENTICATED', session: granted() });
  expect(await repository.loginWithWechat('code')).toMatchObject({ kind: 'authenticated' });
  expect(await sessions.read()).toMatchObject({ accountId: 'account-1' });
});

const restored = { accountId: 'account-1', cancellationBlocked: false, cancellationRevoked: false };

// With 3600 s left no request is made, while 30 s are few enough to try a refresh. If that finds
// no backend, `#restoreOffline` compares the expiry with the clock: at 30 s the session still
// counts, at 0 s the failure is thrown. A 403 is an answer and not an outage, so it is thrown even
// with 30 s left.
test.each([
  { secondsLeft: 3600, answer: undefined, outcome: restored },
  { secondsLeft: 30, answer: noNetwork, outcome: restored },
  { secondsLeft: 30, answer: () => refusal(503, 'BUSY'), outcome: restored },
  { secondsLeft: 0, answer: noNetwork, outcome: { name: 'ApiConnectionException' } },
  { secondsLeft: 0, answer: () => refusal(503, 'BUSY'), outcome: { statusCode: 503 } },
  { secondsLeft: 30, answer: () => refusal(403, 'FORBIDDEN'), outcome: { statusCode: 403 } },
])('a start with $secondsLeft s left on the token: $outcome', async ({ secondsLeft, answer, outcome }) => {
  await signedIn(secondsLeft);
  if (answer) backend['/public/auth/refresh'] = answer;
  // A thrown error becomes the result, so one matcher serves both the rows that restore and the
  // rows that fail.
  const result = await repository.restoreSession().catch((error: unknown) => error);
  expect(result).toMatchObject(outcome);
  expect(log).toHaveLength(answer ? 1 : 0);
  // None of these failures says that the sign-in has ended, so the session has to survive them for
  // a later try.
  expect(await sessions.read()).toBeDefined();
});

const accepted = () => new Response(null, { status: 204 });

/** What is done for an account whose data goes. */
const removal = (accountId = 'account-1') =>
  ['close', 'media', 'messages'].map((name) => `${name} ${accountId}`);

/**
 * Leaves out the request paths and 'push', which belong to the talk with the backend and not to
 * the removal of data.
 */
const cleanUps = () => log.filter((entry) => /^(close|media|messages) /.test(entry));

/**
 * Goes through the repository, so the clean-up and the pending sign-outs in `#save` run as well.
 * `signedIn` writes to the store directly and triggers none of that.
 */
async function signsInAs(accountId: string) {
  backend['/public/auth/password/login'] = () => success(granted(accountId));
  await repository.loginWithPassword('13800138000', 'secret');
}

// Both endings leave with 'toSignInAgain': the account is closed at once, but its media and
// messages wait until it is clear who comes next. They stay for the same person and go for
// somebody else. A new start removes them too, while a repeated restore within the same start does
// not.
describe.each([
  {
    ending: 'the backend has ended the session before a start',
    async end() {
      await signedIn(30);
      backend['/public/auth/refresh'] = () => refusal(401, 'REFRESH_TOKEN_INVALID');
      expect(await repository.restoreSession()).toBeUndefined();
    },
  },
  {
    ending: 'the backend has ended the session in the middle',
    async end() {
      await signedIn();
      // The refusal counts as a finished sign-out, since `logout` resolves here.
      backend['/account/logout'] = () => refusal(401, 'SESSION_INVALID');
      await repository.logout('toSignInAgain');
    },
  },
])('$ending', ({ end }) => {
  test.each([
    { next: 'the same person signs in', follow: () => signsInAs('account-1'), removed: [] },
    {
      next: 'somebody else signs in',
      follow: () => signsInAs('account-2'),
      removed: removal(),
    },
    {
      next: 'the start is tried again, and then the same person signs in',
      async follow() {
        await repository.restoreSession();
        await signsInAs('account-1');
      },
      removed: [],
    },
    {
      next: 'the app is started anew',
      async follow() {
        startApp();
        await repository.restoreSession();
      },
      removed: removal(),
    },
  ])('and $next', async ({ follow, removed }) => {
    await end();
    expect(await sessions.read()).toBeUndefined();
    expect(cleanUps()).toEqual(['close account-1']);
    // Drops the 'close' entry of the ending itself, so that what follows is compared alone. In the
    // rows that remove data, 'close' runs a second time.
    log = [];
    await follow();
    expect(cleanUps()).toEqual(removed);
  });

  test('and a full phone can not note down whose data has to go', async () => {
    // Taken before the spy replaces it; calling `storage.write` inside the mock would call the
    // mock again without end.
    const { write } = storage;
    vi.spyOn(storage, 'write').mockImplementation(async (key, value) => {
      if (key === 'auth.leavingAccount') throw new Error('full');
      await write(key, value);
    });
    await end();
    // A removal that can't be noted down could be forgotten, so it is carried out in full at once,
    // even for a departure that would otherwise keep the data.
    expect(cleanUps()).toEqual(removal());
  });
});

test('what could not be removed goes later, of everybody who has left', async () => {
  failing.add('media');
  // Each round leaves one more account with media behind, so two removals are waiting when the app
  // starts again.
  for (const accountId of ['account-1', 'account-2']) {
    await signedIn(3600, accountId);
    await expect(repository.logout()).rejects.toThrow();
  }
  failing.clear();
  log = [];
  startApp();
  await signedIn();
  await repository.restoreSession();
  // Account-1 is signed in again, so its data is spared and account-2 alone is cleaned. Steps that
  // had succeeded before are repeated, not just the one that failed.
  expect(cleanUps()).toEqual(removal('account-2'));
  await signsInAs('account-3');
  await repository.restoreSession();
  // Once account-3 has taken over, account-1 is no longer spared and its turn comes as well.
  expect(cleanUps()).toEqual([...removal('account-2'), ...removal()]);
});

test.each([
  {
    what: 'a device that hangs over the removal at a start',
    async hang(answer: Promise<void>) {
      await repository.logout('toSignInAgain');
      hanging.set('media', answer);
      startApp();
      return repository.restoreSession();
    },
  },
  {
    what: 'a network that doesn’t bring the code for the removal at a sign-out',
    hang(answer: Promise<void>) {
      hanging.set('code', answer);
      return repository.logout().catch(() => {});
    },
  },
])('$what keeps nobody in or out, and takes nothing from who returns', async ({ hang }) => {
  await signedIn();
  backend['/account/logout'] = accepted;
  const answer = pendingAnswer<void>();
  // Not awaited yet: on a faked clock the time limit would never pass, and the test would wait for
  // good. The 5 s have to be advanced first.
  const hung = hang(answer.promise);
  await vi.advanceTimersByTimeAsync(5_000);
  await hung;
  log = [];
  await signsInAs('account-1');
  // The late answer arrives when the account is back in use. A removal that simply went on from
  // here would delete the data of the person who has just returned.
  answer.resolve();
  // The note disappears when the delayed removal has come to its end, so the empty list below is
  // not merely checked too early.
  await vi.waitFor(async () => expect(await storage.read('auth.leavingAccount')).toBeUndefined());
  expect(cleanUps()).toEqual([]);
});

test('somebody who signs in during the restore is not overruled', async () => {
  await signedIn(30);
  // The other sign-in lands while the refresh is under way. Its answer belongs to account-1 and
  // must neither be stored over account-2 nor be reported as the restored session.
  backend['/public/auth/refresh'] = async () => {
    await signedIn(3600, 'account-2');
    return success(granted());
  };
  expect(await repository.restoreSession()).toBeUndefined();
  expect(await sessions.read()).toMatchObject({ accountId: 'account-2' });
});

/**
 * The push step needs an access token that still works, so it precedes the logout request. The
 * clean-up steps receive the account id and need no token.
 */
const wholeSignOut = ['push account-1-access', '/account/logout', ...removal()];

test.each([
  { name: 'nothing', failure: undefined },
  { name: 'push', failure: 'push' },
  { name: 'backend', failure: '网络连接失败，请检查网络后重试' },
  { name: 'media', failure: 'media' },
  { name: 'messages', failure: 'messages' },
])('a sign-out tries every step when this one fails: $name', async ({ name, failure }) => {
  await signedIn();
  // For 'nothing' and 'backend' this matches no step. The backend row fails because its path stays
  // unset below, which means no connection, hence the connection message as its failure.
  failing.add(name);
  if (name !== 'backend') backend['/account/logout'] = () => new Response(null, { status: 204 });
  const signOut = repository.logout();
  await (failure ? expect(signOut).rejects.toThrow(failure) : signOut);
  expect(log).toEqual(wholeSignOut);
  expect(await sessions.read()).toBeUndefined();
});

// With 0 s left a new token is needed first, so the refresh is what hangs, and neither 'push' nor
// the logout request is reached. The removal on the device happens in both rows.
test.each([
  { request: '/account/logout', secondsLeft: 3600, sent: wholeSignOut },
  {
    request: '/public/auth/refresh',
    secondsLeft: 0,
    sent: ['/public/auth/refresh', ...removal()],
  },
])(
  'a backend that never answers keeps nobody from signing out within a second: $request',
  async ({ request, secondsLeft, sent }) => {
    await signedIn(secondsLeft);
    backend[request] = () => new Promise(() => {});
    // The expectation is attached before the clock moves, so the rejection after 1,000 ms already
    // has a handler.
    const signOut = expect(repository.logout()).rejects.toThrow();
    await vi.advanceTimersByTimeAsync(1_000);
    await signOut;
    expect(log).toEqual(sent);
  },
);

test('what the app did not live to remove at a sign-out is removed at its next start', async () => {
  await signedIn();
  backend['/account/logout'] = () => new Promise(() => {});
  void repository.logout();
  // By the time this request goes out the session is gone from storage and the removal is noted
  // down, but the hanging `logout` has not reached its clean-up.
  await vi.waitFor(() => expect(log).toContain('/account/logout'));
  log = [];
  failing.add('media');
  // Media fails in this first round, yet the restore must not throw. The second round repeats the
  // whole removal, and the third finds nothing to do, which makes two removals in all.
  await repository.restoreSession();
  failing.clear();
  await repository.restoreSession();
  await repository.restoreSession();
  expect(log).toEqual([...removal(), ...removal()]);
});

test.each([
  { when: 'when the network returns', retry: () => networkReturns() },
  {
    when: 'at the next start',
    retry: () => {
      startApp();
      void repository.restoreSession();
    },
  },
])('a sign-out without network reaches the backend $when, with a renewed token', async ({ retry }) => {
  await signedIn();
  await expect(repository.logout()).rejects.toThrow('网络连接失败');
  // The token was given 3,600 s and the clock moves by 3,600,000 ms, so it has just expired and
  // the sign-out can't go on without a refresh.
  vi.setSystemTime(Date.now() + 3_600_000);
  log = [];
  retry();
  // Still offline, so the attempt ends at the refresh and the sign-out has to stay in storage for
  // the next one.
  await vi.waitFor(() => expect(log).toEqual(['/public/auth/refresh']));

  backend['/public/auth/refresh'] = () => success({ ...granted(), accessToken: 'renewed' });
  backend['/account/logout'] = accepted;
  networkReturns();
  await vi.waitFor(async () => expect(await storage.read('auth.endedSession0')).toBeUndefined());
  // The first entry is the refresh that failed. The renewed token then serves both the push step
  // and the logout.
  expect(log.slice(1)).toEqual(['/public/auth/refresh', 'push renewed', '/account/logout']);

  networkReturns();
  await repository.restoreSession();
  // One failed refresh and three successful entries make 4; further triggers must not send a
  // finished sign-out again.
  expect(log).toHaveLength(4);
});

test('sign-outs of several people without network wait side by side', async () => {
  for (const accountId of ['account-1', 'account-2']) {
    await signedIn(3600, accountId);
    await expect(repository.logout()).rejects.toThrow('网络连接失败');
  }
  log = [];
  backend['/account/logout'] = accepted;
  networkReturns();
  await vi.waitFor(() => expect(log.filter((entry) => entry === '/account/logout')).toHaveLength(2));
  // Each sign-out uses the token of its own account. The order between the two people is left
  // open, so the entries are compared without regard to it.
  expect(log).toEqual(expect.arrayContaining(['push account-1-access', 'push account-2-access']));
});

test.each([
  { request: '/account/logout', secondsLeft: 3600, answer: () => refusal(403, 'FORBIDDEN') },
  { request: '/public/auth/refresh', secondsLeft: 0, answer: () => refusal(401, 'REFRESH_TOKEN_INVALID') },
])(
  'what the backend refuses at a sign-out is not sent again: $request',
  async ({ request, secondsLeft, answer }) => {
    await signedIn(secondsLeft);
    backend[request] = answer;
    // Resolves although the backend refused: a definite answer settles the sign-out, and its
    // stored entry goes. A lost connection, by contrast, keeps the entry for later.
    await repository.logout();
    expect(log).toContain(request);
    expect(await storage.read('auth.endedSession0')).toBeUndefined();
  },
);

test('a token that the backend rejects before its time is renewed for the sign-out', async () => {
  await signedIn();
  let isRenewed = false;
  backend['/public/auth/refresh'] = () => {
    isRenewed = true;
    return success({ ...granted(), accessToken: 'renewed' });
  };
  backend['/account/logout'] = () => (isRenewed ? accepted() : refusal(401, 'ACCESS_TOKEN_INVALID'));
  await repository.logout();
  // The first two entries are 'push' with the old token and the rejected logout. After the refresh
  // both are repeated, because the push step ran with a token that the backend no longer took.
  expect(log.slice(2, 5)).toEqual(['/public/auth/refresh', 'push renewed', '/account/logout']);
});

test('whoever can not be signed out on this device stays signed in altogether', async () => {
  await signedIn();
  // The one failing delete strikes the removal of the session, after the clean-up and the backend
  // request have been prepared. `logout` throws before it runs either of them.
  vi.spyOn(storage, 'delete').mockRejectedValueOnce(new Error('locked'));
  await expect(repository.logout()).rejects.toThrow(StillSignedInError);
  await repository.restoreSession();
  // What was planned for the backend is given up.
  await vi.waitFor(async () => expect(await storage.read('auth.endedSession0')).toBeUndefined());
  // Neither a request nor a clean-up step may have run, or a person who is still signed in would
  // lose the session at the backend or data on the device.
  expect(log).toEqual([]);
  expect(await sessions.read()).toBeDefined();
});

test('a changed password is a success, whatever stays behind on the device', async () => {
  await signedIn();
  failing.add('media');
  backend['/account/password/change'] = () => success({});
  await repository.changePassword('PHONE', '123456', 'new secret');
  expect(await sessions.read()).toBeUndefined();
  expect(cleanUps()).toEqual(removal());

  await signedIn();
  // Now the session itself can't be removed. `#endAcceptedSession` logs that, and the call has to
  // resolve all the same, because the backend has already taken the password.
  vi.spyOn(storage, 'delete').mockRejectedValueOnce(new Error('locked'));
  await repository.changePassword('PHONE', '123456', 'new secret');
});

test.each([
  {
    what: 'a new password',
    request: '/account/password/change',
    send: () => repository.changePassword('PHONE', '123456', 'new secret'),
  },
  {
    what: 'a cancellation',
    request: '/account/cancellation/request',
    send: () => repository.requestAccountCancellation(),
  },
])(
  '$what was taken, though another request learns first that the sign-in has ended',
  async ({ request, send }) => {
    await signedIn();
    backend['/account/cancellation/eligibility'] = () => refusal(401, 'SESSION_INVALID');
    // The second request runs inside the answer to the first, which fixes the order: the end of
    // the session is known before the success arrives. `#askToEnd` keeps that answer, so a failure
    // around it no longer counts.
    backend[request] = async () => {
      await expect(repository.accountCancellationEligibility()).rejects.toThrow();
      return success(cancellation);
    };
    await send();
    expect(await sessions.read()).toBeUndefined();
    expect(cleanUps()).toEqual(removal());
  },
);

// An ended sign-in proves that a password was set if exactly one is in doubt and it is the one
// sent now. One lost 'new secret' qualifies; a lost 'first secret' does not match, and two lost
// ones leave open which of them was taken. A refusal from a living sign-in empties the set, since
// a password that had been taken would have ended it.
describe('a sign-in has ended by the time at which a new password is sent', () => {
  test.each([
    { what: 'again, after an answer that got lost', lost: ['new secret'], isSet: true },
    { what: 'in place of another one', lost: ['first secret'] },
    { what: 'again, as another one was', lost: ['first secret', 'new secret'] },
    { what: 'again, though it was refused meanwhile', lost: ['new secret'], isRefused: true },
    { what: 'for the first time', lost: [] },
  ])('$what', async ({ lost, isRefused = false, isSet = false }) => {
    const change = (password: string) => repository.changePassword('PHONE', '123456', password);
    await signedIn();
    // The question whether the sign-in still exists finds no connection either, so the outcome
    // stays unclear and the password stays in doubt.
    for (const password of lost) await expect(change(password)).rejects.toThrow(UnclearOutcome);
    if (isRefused) {
      backend['/account/password/change'] = () => refusal(400, 'OTP_INVALID');
      await expect(change('new secret')).rejects.toThrow('OTP_INVALID');
    }
    backend['/account/cancellation/eligibility'] = () => refusal(401, 'SESSION_INVALID');
    // The sign-in is now known to have ended, but this call leaves the stored session in place, so
    // `change` below still finds one to work with.
    await expect(repository.accountCancellationEligibility()).rejects.toThrow();

    if (isSet) await change('new secret');
    else await expect(change('new secret')).rejects.toThrow('登录状态已失效');
    // The session is removed exactly when the change counts as a success; otherwise it stays
    // stored.
    expect((await sessions.read()) === undefined).toBe(isSet);
  });
});

test('a cancellation whose answer got lost is found by its receipt', async () => {
  await signedIn();
  // The request itself has no connection, but the status can be asked. A receipt unknown to the
  // backend means that the request never arrived, so the receipt is cleared and the original
  // connection error is thrown.
  backend['/public/account/cancellation/status'] = () =>
    refusal(404, 'ACCOUNT_CANCELLATION_RECEIPT_NOT_FOUND');
  await expect(repository.requestAccountCancellation()).rejects.toThrow(ApiConnectionException);
  expect(await sessions.read()).toBeDefined();
  expect(await receipts.read()).toBeUndefined();

  backend['/public/account/cancellation/status'] = () => success(cancellation);
  expect(await repository.requestAccountCancellation()).toMatchObject({ status: 'PENDING' });
  // The receipt that was looked up is still stored after the session has gone.
  // `recoverAccountCancellation` depends on it, as it works without a sign-in.
  expect(lastBody).toEqual({ receiptToken: await receipts.read() });
  expect(await sessions.read()).toBeUndefined();
  expect(await repository.recoverAccountCancellation()).toMatchObject({ status: 'PENDING' });
});

test.each([
  { second: 'the session has ended with the account', answer: () => refusal(401, 'REFRESH_TOKEN_INVALID') },
  { second: 'a gateway has no answer either', answer: () => refusal(504, 'GATEWAY_TIMEOUT') },
])('a cancellation of unknown outcome is found by the second try, where $second', async ({ answer }) => {
  await signedIn();
  // Neither the request nor the status gets through. The receipt has to be kept then, because it
  // alone can show later what became of the request.
  await expect(repository.requestAccountCancellation()).rejects.toThrow(UnclearOutcome);
  backend['/account/cancellation/request'] = answer;
  await expect(repository.requestAccountCancellation()).rejects.toThrow(UnclearOutcome);
  backend['/public/account/cancellation/status'] = () => success(cancellation);
  // The request still gets the same failing answer. The result comes from the status alone, and it
  // is enough to end the session on the device.
  expect(await repository.requestAccountCancellation()).toMatchObject({ status: 'PENDING' });
  expect(await sessions.read()).toBeUndefined();
});
