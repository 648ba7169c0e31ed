// @vitest-environment happy-dom
import { act } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type WechatOpenSdk, wechatOpenSdkProvider } from '#core/wechat/wechat-open-sdk.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { type AuthRepository, authRepositoryProvider } from '../domain/auth-repository.ts';
import { LoginMethods } from './login-methods.tsx';

const repository = {
  restoreSession: async () => undefined,
  recoverAccountCancellation: async () => undefined,
  loginProviders: async () => ({ carrier: true, sms: true, wechat: true, apple: true }),
  loginWithWechat: vi.fn(async () => ({ kind: 'authenticated', session: { accountId: 'a' } })),
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  [100, ['手机号一键登录', '微信登录', '密码登录', '短信登录']],
  [5_000, ['手机号一键登录', '密码登录', '短信登录', '微信登录']],
])(
  'a phone that tells after %i ms that it has WeChat moves no button away',
  async (milliseconds, expected) => {
    const isWechatInstalled = () => new Promise((resolve) => setTimeout(resolve, milliseconds, true));
    const container = new Container([
      override(authRepositoryProvider, repository as unknown as AuthRepository),
      override(wechatOpenSdkProvider, { isWechatInstalled } as unknown as WechatOpenSdk),
    ]);
    const root = await showPages(container, <LoginMethods onBindingRequired={() => {}} />);
    await act(() => vi.advanceTimersByTimeAsync(milliseconds));
    expect([...document.querySelectorAll('button')].map(({ textContent }) => textContent)).toEqual(expected);
    act(() => root.unmount());
  },
);

test('a tap while the page still shows signs nobody in again, and leads nowhere', async () => {
  const wechat = { isWechatInstalled: async () => true, authorize: async () => ({ code: '1' }) };
  const container = new Container([
    override(authRepositoryProvider, repository as unknown as AuthRepository),
    override(wechatOpenSdkProvider, wechat as unknown as WechatOpenSdk),
  ]);
  const root = await showPages(container, <LoginMethods onBindingRequired={() => {}} />);
  for (const name of ['微信登录', '同意并登录', '微信登录', '密码登录']) {
    await act(() => vi.advanceTimersByTimeAsync(1_000));
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name)?.click();
  }
  await act(() => vi.advanceTimersByTimeAsync(1_000));
  expect(repository.loginWithWechat).toHaveBeenCalledOnce();
  expect(container.notifier(routeStackProvider).routes).toHaveLength(1);
  act(() => root.unmount());
});
