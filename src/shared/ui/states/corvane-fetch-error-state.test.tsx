// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException, SessionExpiredException } from '#api/client/errors.ts';
import { StateError } from '#core/errors/state-error.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { signInAgainProvider } from '#core/session/sign-out.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { Container, override, ProviderScope } from '#runtime/providers/index.ts';
import { CorvaneFetchErrorState, explain } from './corvane-fetch-error-state.tsx';

const refusal = (status: number) =>
  new ApiException(status, { code: 'X', message: '服务的话', requestId: '' });

test.each([
  [new ApiConnectionException('请求超时，请稍后重试'), '请求超时，请稍后重试', 'network'],
  [refusal(503), '服务的话', 'busy'],
  [refusal(429), '服务的话', 'busy'],
  [refusal(404), '服务的话', 'network'],
  [new StateError('还不行'), '请稍后重试', 'network'],
])('explains %s', (error, message, type) => {
  expect(explain(error)).toEqual({ message, type });
});

test('an expired session offers to sign in again, once', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const signOut = vi.fn(() => new Promise<void>(() => {}));
  const root = createRoot(document.body);
  await act(async () =>
    root.render(
      <ProviderScope container={new Container([override(signInAgainProvider, signOut)])}>
        <CorvaneFetchErrorState
          compact
          error={new SessionExpiredException()}
          title="加载失败"
          onRetry={() => {}}
        />
      </ProviderScope>,
    ),
  );
  expect(document.body.textContent).toContain('登录已失效');
  const button = document.querySelector('button');
  await act(async () => button?.click());
  await act(async () => button?.click());
  expect(signOut).toHaveBeenCalledTimes(1);
  await act(async () => root.unmount());
});

test('when the network is back, it tries again by itself', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const network = new Broadcast();
  const retry = vi.fn();
  const root = createRoot(document.body);
  await act(async () =>
    root.render(
      <ProviderScope container={new Container([override(networkRecoveryEventsProvider, network.listen)])}>
        <CorvaneFetchErrorState error={new ApiConnectionException()} title="加载失败" onRetry={retry} />
      </ProviderScope>,
    ),
  );
  expect(retry).not.toHaveBeenCalled();
  network.emit();
  expect(retry).toHaveBeenCalledOnce();
  await act(async () => root.unmount());
});
