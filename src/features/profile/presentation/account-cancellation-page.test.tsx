// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test } from 'vitest';
import { authProvider, authRepositoryProvider } from '#features/auth/providers.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { press, showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { AccountCancellationPage } from './account-cancellation-page.tsx';

test('whoever is elsewhere by the time that the account is closed is signed out all the same', async () => {
  let close = (_result: object) => {};
  const repository = {
    restoreSession: async () => ({ accountId: 'a' }),
    accountCancellationEligibility: async () => ({ eligible: true, blockers: [] }),
    requestAccountCancellation: () =>
      new Promise((resolve) => {
        close = resolve;
      }),
  };
  const container = new Container([override(authRepositoryProvider, repository as never)]);
  const navigator = container.notifier(routeStackProvider);
  const root = await showPages(container);
  await act(async () => void container.read(authProvider));
  await act(async () => void navigator.push(<AccountCancellationPage />));
  await press('申请注销账号');
  await press('确认注销');
  await act(async () => navigator.back());
  expect(navigator.routes).toHaveLength(1);

  await act(async () => close({ scheduledFor: new Date() }));
  expect(container.read(authProvider).status).toBe('unauthenticated');
  await act(async () => root.unmount());
});
