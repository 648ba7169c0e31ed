// @vitest-environment happy-dom
import { act } from 'react';
import type { Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type RouteStack, routeStackProvider } from '#runtime/navigation/index.ts';
import { showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container } from '#runtime/providers/index.ts';
import { showCorvaneConfirmDialog } from './show-corvane-confirm-dialog.tsx';
import { showCorvaneConsentDialog } from './show-corvane-consent-dialog.tsx';
import { showCorvaneCupertinoActionSheet } from './show-corvane-cupertino-action-sheet.tsx';

let root: Root;
let navigator: RouteStack;

beforeEach(async () => {
  const container = new Container();
  navigator = container.notifier(routeStackProvider);
  root = await showPages(container);
});

afterEach(() => act(() => root.unmount()));

const nameOf = (button: Element) => button.getAttribute('aria-label') ?? button.textContent;

/** Opens something, presses what carries one of these names, in this order and at once, and returns the answer. */
async function answer<T>(open: () => Promise<T>, ...presses: string[]) {
  let answering: Promise<T> | undefined;
  await act(async () => {
    answering = open();
  });
  await act(async () => {
    const buttons = [...document.querySelectorAll('button')];
    for (const name of presses) buttons.find((button) => nameOf(button) === name)?.click();
  });
  return answering;
}

const barrier = '关闭';

test.each([
  ['删除', true],
  ['取消', false],
  [barrier, false],
])('a confirm dialog closed by "%s" gives %s', async (button, confirmed) => {
  const ask = () => showCorvaneConfirmDialog(navigator, '删除', '删除这条动态？', { message: '不能恢复' });
  expect(await answer(ask, button)).toBe(confirmed);
});

test('two quick presses close the dialog only, never the page beneath', async () => {
  await act(async () => void navigator.push(<p>订单</p>));
  const ask = () => showCorvaneConfirmDialog(navigator, '删除', '删除？', { message: '不能恢复' });
  expect(await answer(ask, '删除', '取消', '删除')).toBe(true);
  expect(navigator.routes).toHaveLength(2);
});

test('the consent dialog ignores taps outside and takes the way back for a no', async () => {
  let agreed: boolean | undefined;
  await act(async () => void showCorvaneConsentDialog(navigator, '协议').then((answer) => (agreed = answer)));
  expect([...document.querySelectorAll('button')].map(nameOf)).toEqual(['同意并登录', '暂不同意']);
  await act(async () => void (await navigator.back()));
  expect(agreed).toBe(false);
});

test.each([
  ['转发', 'forward'],
  ['取消', undefined],
  [barrier, undefined],
])('an action sheet closed by "%s" gives %s', async (button, value) => {
  const choose = () =>
    showCorvaneCupertinoActionSheet(navigator, [
      { value: 'save', label: '保存' },
      { value: 'forward', label: '转发' },
    ]);
  expect(await answer(choose, button)).toBe(value);
});
