import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type WechatOpenSdk, wechatOpenSdkProvider } from '#core/wechat/wechat-open-sdk.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { oneClickLoginServiceProvider } from '../data/one-click-login-service.ts';
import { type AuthRepository, authRepositoryProvider } from '../domain/auth-repository.ts';
import {
  type NativeLoginController,
  nativeLoginMethodsProvider,
  nativeLoginProvider,
} from './native-login-controller.ts';

const session = { accountId: 'account-1', cancellationBlocked: false, cancellationRevoked: false };
const repository = {
  restoreSession: async () => undefined,
  recoverAccountCancellation: async () => undefined,
  loginWithCarrierToken: vi.fn(async () => session),
  bindSocialLoginCarrierPhone: vi.fn(async () => session),
  loginWithWechat: vi.fn(async () => ({ kind: 'authenticated', session })),
};
const oneClick = {
  isAvailable: vi.fn(async () => true),
  getLoginToken: vi.fn(async (): Promise<string | undefined> => 'token-1'),
};
const wechat = {
  isWechatInstalled: vi.fn(async () => true),
  authorize: vi.fn(async () => ({ code: 'code-1' })),
};
let container: Container;
let native: NativeLoginController;
let leavePage: () => void;

beforeEach(() => {
  container = new Container([
    override(authRepositoryProvider, repository as unknown as AuthRepository),
    override(oneClickLoginServiceProvider, oneClick),
    override(wechatOpenSdkProvider, wechat as unknown as WechatOpenSdk),
  ]);
  leavePage = container.listen(nativeLoginProvider, () => {});
  native = container.notifier(nativeLoginProvider);
});
afterEach(() => {
  container.dispose();
  vi.clearAllMocks();
  vi.useRealTimers();
});

test('the carrier signs in, or gives its number to the sign-in with WeChat', async () => {
  expect(await native.carrier()).toBe(true);
  expect(repository.loginWithCarrierToken).toHaveBeenCalledWith('token-1', undefined);
  const binding = { kind: 'phoneBindingRequired', provider: 'wechat', bindingTicket: 'ticket-1' } as const;
  expect(await native.carrier(binding)).toBe(true);
  expect(repository.bindSocialLoginCarrierPhone).toHaveBeenCalledWith('ticket-1', 'token-1', '');
});

test('one of them runs at a time', async () => {
  const token = pendingAnswer<string | undefined>();
  oneClick.getLoginToken.mockReturnValueOnce(token.promise);
  const first = native.carrier();
  expect(native.state).toBe('carrier');
  expect(await native.social('wechat')).toBeUndefined();
  token.resolve(undefined);
  expect(await first).toBeUndefined();
  expect(native.state).toBeUndefined();
  expect(await native.social('wechat')).toEqual({ outcome: { kind: 'authenticated', session } });
});

test('nobody is signed in from a page that has gone', async () => {
  const token = pendingAnswer<string>();
  oneClick.getLoginToken.mockReturnValueOnce(token.promise);
  const login = native.carrier();
  leavePage();
  await vi.waitFor(() => expect(container.exists(nativeLoginProvider)).toBe(false));
  token.resolve('token-1');
  expect(await login).toBeUndefined();
  expect(repository.loginWithCarrierToken).not.toHaveBeenCalled();
});

test('a failure reaches the page, and the next try may begin', async () => {
  oneClick.isAvailable.mockResolvedValueOnce(false);
  await expect(native.carrier()).rejects.toMatchObject({
    message: '请检查 SIM 卡和移动数据。\n如使用 VPN/代理，请关闭后重试。',
    code: undefined,
  });
  await expect(native.social('apple')).rejects.toMatchObject({ code: 'APPLE_UNSUPPORTED_PLATFORM' });
  expect(native.state).toBeUndefined();
});

test('the other ways to sign in don’t wait for a phone that is slow to find WeChat', async () => {
  vi.useFakeTimers();
  wechat.isWechatInstalled.mockReturnValueOnce(new Promise((resolve) => setTimeout(resolve, 2_600, true)));
  container.listen(nativeLoginMethodsProvider, () => {});
  const found = container.outcome(nativeLoginMethodsProvider);
  await vi.advanceTimersByTimeAsync(2_000);
  expect(await found).toEqual({ apple: false, wechat: false });
  await vi.advanceTimersByTimeAsync(600);
  expect(await container.outcome(nativeLoginMethodsProvider)).toEqual({ apple: false, wechat: true });
});
