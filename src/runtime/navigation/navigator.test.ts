import { beforeEach, expect, test } from 'vitest';
import { Container } from '#runtime/providers/index.ts';
import { type Navigator, navigatorProvider } from './navigator.ts';

let navigator: Navigator;

beforeEach(() => {
  navigator = new Container().notifier(navigatorProvider);
});

function open(name: string, kind: 'page' | 'dialog' = 'page') {
  const result = navigator.push<string>(name, { name, kind });
  return { route: navigator.top, result };
}

function openAndEnter(name: string) {
  const { route } = open(name);
  navigator.markEntered(route);
  return route;
}

const drawn = () => navigator.state.map(({ route, phase }) => `${route.name} ${phase}`).join(', ');

test('a route closes itself wherever it lies, and its result is there at once', async () => {
  const below = open('below');
  const above = open('above', 'dialog');
  below.route.close('chosen');
  below.route.close('too late');
  expect(await below.result).toBe('chosen');
  expect([below.route.isOpen(), above.route.isTop()]).toEqual([false, true]);

  navigator.popToFirst();
  expect(await above.result).toBeUndefined();
  await above.route.entered;
  navigator.first.close();
  expect(navigator.top).toBe(navigator.first);
});

test('a page is not opened again above itself, only above others', async () => {
  const openOrder = (subject: string) => navigator.push<string>('order', { name: 'order', subject });
  const opened = [openOrder('1'), openOrder('1')];
  expect(navigator.routes).toHaveLength(2);
  navigator.top.close('paid');
  expect(await Promise.all(opened)).toEqual(['paid', 'paid']);

  for (const subject of ['1', '2', '1']) void openOrder(subject);
  navigator.replace(navigator.top, 'order', { name: 'order', subject: '1' });
  expect(navigator.routes).toHaveLength(4);
});

test('a page that is replaced beneath another one leaves that alone', () => {
  const form = openAndEnter('form');
  const order = openAndEnter('order');
  for (const _ of ['covered', 'closed']) navigator.replace(form, 'next');
  expect(navigator.routes).toEqual([navigator.first, order]);
});

test('going back asks the guards, once for an impatient person, and never leaves the first route', async () => {
  const below = open('below').route;
  const { route } = open('guarded');
  let answer: (may: boolean) => void = () => {};
  let questions = 0;
  const removeGuard = route.guard(() => {
    questions += 1;
    return new Promise((resolve) => {
      answer = resolve;
    });
  });

  const refused = [navigator.back(), navigator.back()];
  answer(false);
  await Promise.all(refused);
  expect([questions, route.isTop()]).toEqual([1, true]);

  const allowed = [navigator.back(), navigator.back()];
  answer(true);
  await Promise.all(allowed);
  expect([route.isOpen(), below.isTop()]).toEqual([false, true]);

  removeGuard();
  await navigator.back();
  let exits = 0;
  await navigator.back(async () => {
    exits += 1;
  });
  expect([exits, navigator.routes]).toEqual([1, [navigator.first]]);
});

test('what has left the stack is drawn for as long as it can be seen', () => {
  const first = open('a').route;
  first.close();
  open('b');
  expect(drawn()).toBe('first shown, a leaving, b entering');
  navigator.markLeft(first);
  navigator.markEntered(navigator.top);
  expect(drawn()).toBe('first shown, b shown');

  navigator.replace(navigator.top, 'c', { name: 'c' });
  expect(drawn()).toBe('first shown, b replaced, c entering');
  navigator.markEntered(navigator.top);
  expect(drawn()).toBe('first shown, c shown');

  openAndEnter('d');
  open('e', 'dialog');
  navigator.popToFirst();
  expect(drawn()).toBe('first shown, d leaving, e leaving');
});
