/*
 * Checks the sign-in state machine of the auth controller against a mocked repository. Each test
 * gets a fresh container, lets `start` finish the restore that the controller begins by itself,
 * and then compares the whole state or the arguments the repository received. Answers that are
 * held back let a test place one action in the middle of another. The mocks are shared by all
 * tests and are therefore reset before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AccountCancellationResult } from '#api/auth-models.ts';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import type { CustomerSession } from '../domain/auth-repository.ts';
import {
  type AuthRepository,
  authRepositoryProvider,
  StillSignedInError,
} from '../domain/auth-repository.ts';
import { authProvider } from './auth-controller.ts';
import { loginInviterCodeProvider } from './login-invitation-controller.ts';

/**
 * Builds a new object on every call, so two sessions can be equal without being identical. The
 * test of the session's identity relies on that.
 */
const session = (accountId: string, news: Partial<CustomerSession> = {}): CustomerSession => ({
  accountId,
  cancellationBlocked: false,
  cancellationRevoked: false,
  ...news,
});
const cancellation = { status: 'PENDING' } as AccountCancellationResult;
const refusal = new ApiException(400, { code: 'OTP_INVALID', message: '验证码错误', requestId: '' });

/**
 * Holds only the operations these tests reach, hence the cast where it is injected. A test that
 * uses another one has to add it here first.
 */
const repository = {
  restoreSession: vi.fn<AuthRepository['restoreSession']>(),
  recoverAccountCancellation: vi.fn<AuthRepository['recoverAccountCancellation']>(),
  login: vi.fn<AuthRepository['login']>(),
  loginWithWechat: vi.fn<AuthRepository['loginWithWechat']>(),
  bindSocialLoginPhone: vi.fn<AuthRepository['bindSocialLoginPhone']>(),
  logout: vi.fn<AuthRepository['logout']>(),
  changePassword: vi.fn<AuthRepository['changePassword']>(),
  requestAccountCancellation: vi.fn<AuthRepository['requestAccountCancellation']>(),
};
let container: Container;

/** Starts the app and waits until the stored session is restored. */
async function start(restored?: CustomerSession) {
  repository.restoreSession.mockResolvedValue(restored);
  const auth = container.notifier(authProvider);
  // The restore is queued as a microtask when the controller is built, so the state is still
  // `initializing` at this point. Without the wait, a test's own action would overtake the
  // restore.
  await vi.waitFor(() => expect(auth.state.status).not.toBe('initializing'));
  return auth;
}

beforeEach(() => {
  // Drops answers as well as recorded calls; otherwise a rejection set by one test would reach the
  // next, and call counts would add up.
  for (const operation of Object.values(repository)) operation.mockReset();
  repository.login.mockResolvedValue(session('account-1'));
  repository.recoverAccountCancellation.mockResolvedValue(undefined);
  // The state lives in the container, so a new one is what makes each test begin signed out of the
  // previous one.
  container = new Container([override(authRepositoryProvider, repository as unknown as AuthRepository)]);
});
afterEach(() => {
  container.dispose();
  vi.restoreAllMocks();
});

test('a start ends with whoever was signed in, or with the cancelled account', async () => {
  const auth = await start(session('account-1'));
  expect(auth.state).toEqual({ status: 'authenticated', isBusy: false, session: session('account-1') });
  repository.restoreSession.mockResolvedValue(undefined);
  repository.recoverAccountCancellation.mockResolvedValue(cancellation);
  // Both calls share one running restore. With the one from `start` that makes two repository
  // calls, not three.
  await Promise.all([auth.restoreSession(), auth.restoreSession()]);
  expect(auth.state).toEqual({ status: 'unauthenticated', isBusy: false, cancellationStatus: cancellation });
  expect(repository.restoreSession).toHaveBeenCalledTimes(2);
});

test('a start that fails can be repeated', async () => {
  // Fails once only, so the repeated restore falls back to the default answer of `beforeEach` and
  // ends unauthenticated.
  repository.recoverAccountCancellation.mockRejectedValueOnce(new ApiConnectionException());
  const auth = await start();
  expect(auth.state).toMatchObject({ status: 'recoveryFailed', error: { code: 'NETWORK_ERROR' } });
  await auth.restoreSession();
  expect(auth.state).toEqual({ status: 'unauthenticated', isBusy: false });
});

test('whoever signs in during a restore stays signed in', async () => {
  const auth = await start();
  const late = pendingAnswer<CustomerSession>();
  repository.restoreSession.mockReturnValue(late.promise);
  const restore = auth.restoreSession();
  await auth.login('13800138000', '123456');
  // The stored session arrives after the login has begun a newer session change, so the restore
  // finds itself outdated and publishes nothing: account-1 stays.
  late.resolve(session('account-2'));
  await restore;
  expect(auth.state.session?.accountId).toBe('account-1');
});

test('one action runs at a time, and the refused one changes nothing', async () => {
  const auth = await start();
  const answer = pendingAnswer<CustomerSession>();
  repository.login.mockReturnValue(answer.promise);
  const first = auth.login('13800138000', '123456');
  // Keeps the state object of the running login. The later `toBe` compares identity, so it fails
  // even if a refused action writes an equal state.
  const { state } = auth;
  expect(state.isBusy).toBe(true);
  expect(await auth.login('13900139000', '123456')).toBe(false);
  expect(await auth.loginWithWechat('code')).toBeUndefined();
  await auth.logout();
  expect(auth.state).toBe(state);
  answer.resolve(session('account-1'));
  expect(await first).toBe(true);
  expect(auth.state).toMatchObject({ status: 'authenticated', isBusy: false });
});

// One case for each branch of the error code: the backend's own code, a failed connection, and
// anything else. The last must not show its technical message to the person.
test.each([
  [refusal, { code: 'OTP_INVALID', message: '验证码错误' }],
  [new ApiConnectionException('请求超时'), { code: 'NETWORK_ERROR', message: '请求超时' }],
  [new TypeError('x is not a function'), { code: 'UNKNOWN_ERROR', message: '操作失败，请稍后重试' }],
])('a failure is kept for one screen to tell: %s', async (failure, error) => {
  const auth = await start();
  repository.login.mockRejectedValue(failure);
  expect(await auth.login('13800138000', '000000')).toBe(false);
  expect(auth.state).toMatchObject({ status: 'unauthenticated', isBusy: false });
  expect(auth.takeError()).toEqual(error);
  expect(auth.takeError()).toBeUndefined();
});

test('the inviter code goes with one sign-in, whose news is told once', async () => {
  const auth = await start();
  // The code is trimmed and put in upper case when it is set, which is why the repository is later
  // expected to receive 'AB12'.
  expect(container.notifier(loginInviterCodeProvider).setCode(' ab12 ')).toBe('AB12');
  repository.login.mockResolvedValue(
    session('account-1', { invitationBindingStatus: 'BOUND', cancellationRevoked: true }),
  );
  await auth.login('13800138000', '123456');
  expect(repository.login).toHaveBeenLastCalledWith('13800138000', '123456', 'AB12');
  // Array elements are evaluated from left to right, so the first entry is the first take and the
  // second shows that the notice is gone.
  expect([auth.takeInvitationNotice(), auth.takeInvitationNotice()]).toEqual(['邀请人已绑定', undefined]);
  expect([auth.takeLoginCancellationRevoked(), auth.takeLoginCancellationRevoked()]).toEqual([true, false]);
  expect(auth.takeLoginCancellationBlocked()).toBe(false);

  await auth.login('13800138000', '123456');
  // The first sign-in cleared the stored code, so the second sends none.
  expect(repository.login).toHaveBeenLastCalledWith('13800138000', '123456', undefined);
});

test('WeChat may ask for a phone number before anybody is signed in', async () => {
  const auth = await start();
  const outcome = { kind: 'phoneBindingRequired', provider: 'wechat', bindingTicket: 'ticket-1' } as const;
  repository.loginWithWechat.mockResolvedValue(outcome);
  expect(await auth.loginWithWechat('code')).toBe(outcome);
  expect(auth.state).toMatchObject({ status: 'unauthenticated', isBusy: false, error: undefined });
  repository.bindSocialLoginPhone.mockResolvedValue(session('account-1'));
  expect(await auth.bindSocialLoginPhone('ticket-1', '123456', '13800138000')).toBe(true);
  // The controller takes the verification code before the phone number, while the repository
  // expects the phone number first. Both are strings, so the compiler wouldn't notice a swap.
  expect(repository.bindSocialLoginPhone).toHaveBeenCalledWith('ticket-1', '13800138000', '123456', '');
  expect(auth.state.status).toBe('authenticated');
});

test('the session stays the same object until the person signs in or out', async () => {
  const auth = await start(session('account-1'));
  const { session: first } = auth.state;
  // An equal session in a new object: the restore must keep the one already held, because the
  // account is the same.
  repository.restoreSession.mockResolvedValue(session('account-1'));
  await auth.restoreSession();
  // A password change signs out only after it succeeds, so this refusal must leave the session
  // alone.
  repository.changePassword.mockRejectedValue(refusal);
  await auth.changePassword('PHONE', '000000', 'secret');
  expect(auth.state.session).toBe(first);
  await auth.login('13800138000', '123456');
  expect(auth.state.session).not.toBe(first);
});

test('a sign-out ends signed out, whatever it leaves behind', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const auth = await start(session('account-1'));
  // An error other than `StillSignedInError` is only logged, and the sign-out goes on. The spy
  // above keeps that warning out of the test output.
  repository.logout.mockRejectedValue(new ApiConnectionException());
  await auth.logout();
  expect(auth.state).toEqual({ status: 'unauthenticated', isBusy: false });
});

test('whoever could not be signed out stays signed in and hears why', async () => {
  const auth = await start(session('account-1'));
  // The message shown comes from the cause, not from the wrapping error. Rejecting once lets the
  // second sign-out below succeed.
  repository.logout.mockRejectedValueOnce(new StillSignedInError('', { cause: new Error('locked') }));
  await auth.logout();
  expect(auth.state).toMatchObject({
    status: 'authenticated',
    session: { accountId: 'account-1' },
    isBusy: false,
    logoutError: { message: '操作失败，请稍后重试' },
  });
  await auth.logout();
  expect(auth.state).toEqual({ status: 'unauthenticated', isBusy: false });
});

test('a cancelled account is left once its person has read the result', async () => {
  const auth = await start(session('account-1'));
  repository.requestAccountCancellation.mockResolvedValue(cancellation);
  expect(await auth.requestAccountCancellation()).toBe(cancellation);
  // The result is published while the session is still there; only the explicit completion removes
  // it, and the cancellation outlasts it.
  expect(auth.state).toMatchObject({ status: 'authenticated', cancellationStatus: cancellation });
  auth.completeAccountCancellationLogout();
  expect(auth.state).toEqual({ status: 'unauthenticated', isBusy: false, cancellationStatus: cancellation });
});

test('whoever signs out after a cancellation without an answer learns of it before they sign in again', async () => {
  const auth = await start(session('account-1'));
  repository.recoverAccountCancellation.mockResolvedValue(cancellation);
  await auth.logout();
  // The sign-out doesn't wait for the lookup of a cancellation, so the result turns up some time
  // after `logout` has resolved.
  await vi.waitFor(() => expect(auth.state.cancellationStatus).toBe(cancellation));
  expect(auth.state.status).toBe('unauthenticated');
});
