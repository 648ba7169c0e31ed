// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { Container } from '#runtime/providers/index.ts';
import { InnerRoute, routeStackProvider, useRoute } from './index.ts';
import { press, showPages } from './testing/show-pages.tsx';

const answered = vi.fn();
function Tab() {
  const route = useRoute();
  return (
    <button type="button" onClick={async () => answered(await route.push('接单？'))}>
      接单
    </button>
  );
}

test('what a tab has asked can be answered once another role’s tabs have taken its place', async () => {
  const providers = new Container();
  const orders = (
    <InnerRoute>
      <Tab />
    </InnerRoute>
  );
  const root = await showPages(providers, orders);
  await press('接单');
  await act(async () => root.render(null));
  await act(async () => void providers.notifier(routeStackProvider).top.close(true));
  expect(answered).toHaveBeenCalledWith(true);
  act(() => root.unmount());
});
