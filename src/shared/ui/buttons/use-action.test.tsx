// @vitest-environment happy-dom
import { act } from 'react';
import type { Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StateError } from '#core/errors/state-error.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { type RouteStack, routeStackProvider } from '#runtime/navigation/index.ts';
import { showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, LaneTaken } from '#runtime/providers/index.ts';
import { CorvaneToast, shownToast } from '../toast/corvane-toast.ts';
import { useAction } from './use-action.ts';

const save = vi.fn<() => Promise<unknown>>();
let container: Container;
let root: Root;
let routes: RouteStack;

function Page() {
  const { run, isBusy } = useAction(save, undefined, { tellsElsewhere: '可能未保存，请返回查看' });
  return (
    <button type="button" onClick={() => void run()}>
      {isBusy ? '保存中' : '保存'}
    </button>
  );
}

beforeEach(async () => {
  save.mockReset();
  container = new Container();
  routes = container.notifier(routeStackProvider);
  root = await showPages(container);
  await act(async () => void routes.push(<Page />, { name: 'form' }));
});
afterEach(() => {
  act(() => root.unmount());
  container.dispose();
});

const button = () => document.querySelector('button') as HTMLButtonElement;

test('two quick taps run once; the failure is shown, and the button works again', async () => {
  const answer = pendingAnswer<void>();
  save.mockReturnValueOnce(answer.promise);
  await act(async () => {
    button().click();
    button().click();
  });
  expect(save).toHaveBeenCalledOnce();
  expect(button().textContent).toBe('保存中');
  await act(async () => answer.reject(new StateError('地址已失效')));
  expect(shownToast.get()).toMatchObject({ type: 'error', message: '地址已失效' });
  expect(button().textContent).toBe('保存');
});

test('whoever changes what is still being changed is asked to wait', async () => {
  save.mockRejectedValueOnce(new LaneTaken());
  await act(async () => button().click());
  expect(shownToast.get()).toMatchObject({ type: 'info', message: '上一步操作还在处理，请稍候' });
});

const leave = () => void routes.top.close();
const goOn = () => void routes.push(<p>订单详情</p>);
test.each([
  [leave, new LaneTaken()],
  [leave, new StateError('地址已失效')],
  [goOn, new StateError('地址已失效')],
])('whoever is elsewhere hears that it may not be done: %o, %s', async (go, error) => {
  const answer = pendingAnswer<void>();
  save.mockReturnValueOnce(answer.promise);
  await act(async () => button().click());
  await act(async () => go());
  await act(async () => answer.reject(error));
  expect(shownToast.get()).toMatchObject({ type: 'error', message: '可能未保存，请返回查看' });
});

test('a word of success reaches whoever has the page open, and a reason why nothing opens only whoever is there', async () => {
  const tell = async (outcome: unknown, go: () => void) => {
    CorvaneToast.dismiss();
    const answer = pendingAnswer<unknown>();
    save.mockReturnValueOnce(answer.promise);
    await act(async () => button().click());
    await act(async () => go());
    await act(async () => answer.resolve(outcome));
    return shownToast.get()?.message;
  };
  const stay = () => {};
  expect(await tell({ success: '已保存' }, stay)).toBe('已保存');
  expect(await tell({ notice: '没有可用的优惠券' }, stay)).toBe('没有可用的优惠券');
  expect(await tell({ success: '已保存' }, goOn)).toBe('已保存');
  await act(async () => leave());
  expect(await tell({ notice: '没有可用的优惠券' }, goOn)).toBeUndefined();
  await act(async () => leave());
  expect(await tell({ success: '已保存' }, leave)).toBeUndefined();
});
