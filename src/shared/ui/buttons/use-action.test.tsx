// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StateError } from '#core/errors/state-error.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { NavigationView, navigatorProvider } from '#runtime/navigation/index.ts';
import { Container, LaneTaken, ProviderScope } from '#runtime/providers/index.ts';
import { shownToast } from '../toast/corvane-toast.ts';
import { useAction } from './use-action.ts';

const save = vi.fn<() => Promise<unknown>>();
let container: Container;
let root: Root;

function Page() {
  const { run, isBusy } = useAction(save, undefined, { tellsElsewhere: '可能未保存，请返回查看' });
  return (
    <button type="button" onClick={() => void run()}>
      {isBusy ? '保存中' : '保存'}
    </button>
  );
}

beforeEach(async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  save.mockReset();
  container = new Container();
  root = createRoot(document.body.appendChild(document.createElement('div')));
  await act(async () =>
    root.render(
      <ProviderScope container={container}>
        <NavigationView root={<Page />} />
      </ProviderScope>,
    ),
  );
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

const leave = () => root.render(null);
const goOn = () => void container.notifier(navigatorProvider).push(<p>订单详情</p>);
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

test('a word of success reaches whoever is still there', async () => {
  save.mockResolvedValueOnce({ success: '已保存' });
  await act(async () => button().click());
  expect(shownToast.get()).toMatchObject({ type: 'success', message: '已保存' });

  const answer = pendingAnswer<unknown>();
  save.mockReturnValueOnce(answer.promise);
  await act(async () => button().click());
  act(() => root.render(null));
  await act(async () => answer.resolve({ success: '又保存了一次' }));
  expect(shownToast.get()?.message).toBe('已保存');
});
