// @vitest-environment happy-dom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { workerOrderRepositoryProvider } from '#features/orders/domain/worker-order-repository.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { InnerRoute, type RouteStack, routeStackProvider } from '#runtime/navigation/index.ts';
import { press, showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { CorvaneToast, shownToast } from '#shared/ui/toast/corvane-toast.ts';
import { useWorkerOrderActions } from './use-worker-order-actions.ts';

/**
 * The status matters: departing from `ACCEPTED` takes the technician through the location
 * permission before the step is sent.
 */
const order = sampleOrder({ status: 'ACCEPTED' });
function Order() {
  const { run } = useWorkerOrderActions(order);
  return (
    <button type="button" onClick={() => run('depart')}>
      确认出发
    </button>
  );
}

/**
 * The phone's answer is held open as a promise, so a row can change the route stack between the
 * technician's answer and the phone's.
 */
type Permission = ReturnType<typeof pendingAnswer<void>>;
const allow = ({ resolve }: Permission) => resolve();
const fail = ({ reject }: Permission) => reject(new Error('no answer'));
/**
 * Carries the permission code, unlike the plain error of `fail`, which ends in the text for a
 * state that couldn't be read.
 */
const deny = ({ reject }: Permission) =>
  reject(new DeviceLocationException('LOCATION_PERMISSION_DENIED', '请先允许定位'));
const stay = () => {};
const goOn = (routes: RouteStack) => void routes.push('a chat');
const leave = (routes: RouteStack) => routes.top.close();

const transition = vi.fn(async () => sampleOrder({ status: 'EN_ROUTE' }));
// The mock is shared by the tests here. Without clearing, the one call of the first row would
// break the rows that expect none.
beforeEach(() => void transition.mockClear());
const phoneThat = (prepareLiveTracking: () => Promise<void>) =>
  new Container([
    override(deviceLocationServiceProvider, {
      prepareLiveTracking,
      // Settings that don't open, which the fourth row needs for its text.
      openAppSettings: async () => false,
    } as never),
    override(workerOrderRepositoryProvider, { transition } as never),
  ]);

test.each([
  ['allows it', allow, stay, '确认出发成功'],
  ['allows it to somebody who has left the order', allow, leave, undefined],
  ['doesn’t say whether it may be located', fail, stay, '权限状态读取失败，请稍后重试'],
  ['can’t open its settings', deny, stay, '无法打开系统设置，请手动开启相关权限后重试'],
  ['doesn’t allow it to somebody who is in a chat by then', deny, goOn, '请先允许定位'],
])('a technician sets off if the phone %s', async (_, answer, during, told) => {
  // The toast lives outside the container and the page, so one left by an earlier row could pass
  // for this row's answer.
  CorvaneToast.dismiss();
  const permission: Permission = pendingAnswer();
  const providers = phoneThat(() => permission.promise);
  const routes = providers.notifier(routeStackProvider);
  const root = await showPages(providers);
  await act(async () => void routes.push(<Order />));
  await act(async () => document.querySelector('button')?.click());
  // Agrees to the question about setting off. From here the action waits on `permission`.
  await act(async () => void routes.top.close(true));
  // Runs while the phone is still undecided: the technician stays, opens a chat or closes the
  // order.
  await act(async () => void during(routes));
  await act(async () => answer(permission));
  // A refusal on the order's own page raises a second dialog, and agreeing to it tries the
  // settings. The chat row expects the bare refusal text instead.
  if (routes.top.kind === 'dialog') await act(async () => void routes.top.close(true));
  await vi.waitFor(() => expect(shownToast.get()?.message).toBe(told));
  expect(transition).toHaveBeenCalledTimes(told === '确认出发成功' ? 1 : 0);
  act(() => root.unmount());
});

test('a technician sets off from a question whose tab has gone', async () => {
  const providers = phoneThat(async () => {});
  const orders = (
    <InnerRoute>
      <Order />
    </InnerRoute>
  );
  const root = await showPages(providers, orders);
  await press('确认出发');
  // Unmounts the order while its question still lies on the stack. The answer below must still
  // send the step, once.
  await act(async () => root.render(null));
  await act(async () => void providers.notifier(routeStackProvider).top.close(true));
  expect(transition).toHaveBeenCalledOnce();
  act(() => root.unmount());
});
