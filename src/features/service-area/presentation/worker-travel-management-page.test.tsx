// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import {
  workerCommercialPolicyRepositoryProvider,
  workerServiceAreaRepositoryProvider,
} from '#api/endpoints.ts';
import { StateError } from '#core/errors/state-error.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { press, showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { CorvaneToast, shownToast } from '#shared/ui/toast/corvane-toast.ts';
import { workerCommercialPolicyProvider } from '../application/commercial-policy.ts';
import { workerServiceAreaProvider } from '../application/service-area.ts';
import { WorkerTravelManagementPage } from './worker-travel-management-page.tsx';

/**
 * The coordinates matter here: without them the travel card can't be edited, and the checks for an
 * enabled box would fail.
 */
const area = { latitude: 30, longitude: 120, locationName: '黄龙', radiusMeters: 5000 };
/**
 * Only one mode is supported, so ticking TRANSIT in the second test adds a mode and leads to a
 * request.
 */
const policy = { supportedTravelModes: ['TAXI'], distanceOptionsKilometers: [5], freeTravelEnabled: false };

test('settings that can’t be loaded say so, and can’t be changed before they have', async () => {
  // The first answer is held back until the test resolves it, so that the progress text can be
  // seen before any area is there.
  const first = pendingAnswer<typeof area>();
  const areas = { get: vi.fn(() => first.promise) };
  const policies = { get: vi.fn(async () => policy) };
  const container = new Container([
    override(workerServiceAreaRepositoryProvider, areas as never),
    override(workerCommercialPolicyRepositoryProvider, policies as never),
  ]);
  const root = await showPages(container);
  const text = () => document.body.textContent;
  const taxi = () => document.querySelector<HTMLInputElement>('[data-testid=workerTravelModeTAXI]');
  await act(async () => void container.notifier(routeStackProvider).push(<WorkerTravelManagementPage />));
  expect(text()).toContain('正在加载服务范围');
  await act(async () => first.resolve(area));
  expect(taxi()?.disabled).toBe(false);

  // The rejection is swallowed because the failure is expected on the page, not in the test. `act`
  // lets the page render the outcome before the next check.
  const refresh = (provider: typeof workerServiceAreaProvider | typeof workerCommercialPolicyProvider) =>
    act(async () => void (await container.refresh<unknown>(provider).catch(() => {})));
  // Only the next request fails. Later ones get `first.promise` again, which is resolved by now,
  // so pressing the reload button succeeds.
  areas.get.mockRejectedValueOnce(new ApiConnectionException('请求超时，请稍后重试'));
  await refresh(workerServiceAreaProvider);
  expect(text()).toContain('请求超时，请稍后重试');
  // The box is still there, as the area loaded earlier is kept, but it is disabled until a reload
  // succeeds.
  expect(taxi()?.disabled).toBe(true);
  await press('重新加载');
  expect(text()).not.toContain('请求超时');
  expect(taxi()?.disabled).toBe(false);

  // The same for the policy, whose failure shows the page's own text.
  policies.get.mockRejectedValueOnce(new ApiConnectionException());
  await refresh(workerCommercialPolicyProvider);
  expect(text()).toContain('出行设置刷新失败，请重试');
  expect(taxi()?.disabled).toBe(true);
  await act(() => root.unmount());
});

test('a change that fails shows on its page, and whoever is on another one by then is told to look there', async () => {
  // Both saves get this one promise. Once it is rejected, the second save fails without any
  // further answer from the test.
  const answer = pendingAnswer<never>();
  const updateTravel = vi.fn(() => answer.promise);
  const container = new Container([
    override(workerServiceAreaRepositoryProvider, { get: async () => area } as never),
    override(workerCommercialPolicyRepositoryProvider, { get: async () => policy, updateTravel } as never),
  ]);
  const stack = container.notifier(routeStackProvider);
  const root = await showPages(container);
  await act(async () => void stack.push(<WorkerTravelManagementPage />));
  const transit = () => document.querySelector<HTMLInputElement>('[data-testid=workerTravelModeTRANSIT]');
  await act(async () => transit()?.click());
  // Another entry covers the page while the save is still running, so its failure arrives when the
  // notice can't be seen.
  await act(async () => void stack.push('a chat'));
  await act(async () => answer.reject(new StateError('平台正在调整出行规则')));
  expect(shownToast.get()?.message).toBe('出行设置可能未保存，请返回查看');
  // The toast has to go first, or the last check couldn't tell whether the second failure brought
  // up a new one.
  CorvaneToast.dismiss();
  await act(async () => stack.top.close());
  expect(document.body.textContent).toContain('未保存，已恢复原设置。平台正在调整出行规则');

  // This click sends the change once more, because the box went back to unticked after the
  // failure. With the page on top, the notice is enough and no toast appears.
  await act(async () => transit()?.click());
  expect(updateTravel).toHaveBeenCalledTimes(2);
  expect(document.body.textContent).toContain('未保存，已恢复原设置');
  expect(shownToast.get()).toBeUndefined();
  await act(() => root.unmount());
});
