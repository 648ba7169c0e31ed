/*
 * Checks the route stack without a screen: how routes open, close, go back and hand their results
 * to whoever opened them. Each test gets a fresh container, so no route carries over. Nothing
 * draws the layers here, so tests that follow a route's phases call `markEntered` and `markLeft`
 * in place of the view.
 */
import { beforeEach, expect, test } from 'vitest';
import { Container } from '#runtime/providers/index.ts';
import { type RouteStack, routeStackProvider } from './route-stack.ts';

let routes: RouteStack;

beforeEach(() => {
  routes = new Container().notifier(routeStackProvider);
});

/**
 * The route is read back from `top`, which is the new one only while nothing opened by itself lies
 * above it.
 */
function open(name: string, kind: 'page' | 'dialog' = 'page') {
  const result = routes.push<string>(name, { name, kind });
  return { route: routes.top, result };
}

function openAndEnter(name: string) {
  const { route } = open(name);
  routes.markEntered(route);
  return route;
}

const drawn = () => routes.state.map(({ route, phase }) => `${route.name} ${phase}`).join(', ');

test('a route closes itself wherever it lies, and its result is there at once', async () => {
  const below = open('below');
  const above = open('above', 'dialog');
  below.route.close('chosen');
  // The route is off the stack by now, so this returns false before it settles anything.
  below.route.close('too late');
  expect(await below.result).toBe('chosen');
  expect([below.route.isOpen(), above.route.isCurrent()]).toEqual([false, true]);

  routes.popToFirst();
  expect(await above.result).toBeUndefined();
  // Nobody has marked this route as entered: closing it settles `entered` too, or this would wait
  // forever.
  await above.route.entered;
  routes.first.close();
  expect(routes.top).toBe(routes.first);
});

test('a page is not opened again above itself, only above others', async () => {
  const openOrder = (subject: string) => routes.push<string>('order', { name: 'order', subject });
  const opened = [openOrder('1'), openOrder('1')];
  expect(routes.routes).toHaveLength(2);
  routes.top.close('paid');
  expect(await Promise.all(opened)).toEqual(['paid', 'paid']);

  // Only the current page is compared: the last '1' finds '2' there and opens, which makes three
  // orders above the first route.
  for (const subject of ['1', '2', '1']) void openOrder(subject);
  expect(routes.routes).toHaveLength(4);
});

test('a page opens something only while the person is there', async () => {
  const chat = open('chat').route;
  const choice = chat.push<string>('coupons', { name: 'coupons' });
  expect(await chat.push('a second tap')).toBeUndefined();
  const coupons = routes.top;
  expect(coupons.name).toBe('coupons');

  // The page beneath closes meanwhile, and nobody waits for the choice any more.
  expect(chat.close()).toBe(true);
  expect(chat.close()).toBe(false);
  // This value settles the route's own result, but `chat` is closed when it arrives, so the `push`
  // of `chat` gives undefined.
  coupons.close('the best one');
  expect(await choice).toBeUndefined();
  expect(await chat.push('too late')).toBeUndefined();
  expect(routes.routes).toEqual([routes.first]);
});

test('what the app opens by itself leads nobody away, and stays above what they open', async () => {
  const post = open('post').route;
  const offer = routes.byItself.push<boolean>('a new version', { name: 'offer', kind: 'dialog' });
  const { top } = routes;
  expect([post.isCurrent(), top.isCurrent(), top.name]).toEqual([true, true, 'offer']);

  const choice = post.push<string>('pictures', { name: 'pictures' });
  await post.back();
  expect(routes.routes.map(({ name }) => name)).toEqual(['first', 'post', 'pictures', 'offer']);
  expect(post.isCurrent()).toBe(false);
  routes.routes[2]?.close('chosen');
  expect(await choice).toBe('chosen');
  // The new route takes `byItself` over from the offer, so it doesn't count as a page to which the
  // person has gone on from `post`.
  void top.push('what is new in it', { name: 'news' });
  expect([routes.top.name, post.isCurrent()]).toEqual(['news', true]);
  await routes.back();
  await routes.back();
  expect([await offer, routes.top]).toEqual([undefined, post]);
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

  // The guard runs before the first `back()` returns its promise, so `answer` can already settle
  // this question; the second call shares it.
  const refused = [routes.back(), routes.back()];
  answer(false);
  await Promise.all(refused);
  expect([questions, route.isCurrent()]).toEqual([1, true]);

  // A settled answer isn't kept, so the guard is asked afresh. Both calls get true, but the second
  // finds another route on top and stops, or `below` would close as well.
  const allowed = [routes.back(), routes.back()];
  answer(true);
  await Promise.all(allowed);
  expect([route.isOpen(), below.isCurrent()]).toEqual([false, true]);

  removeGuard();
  await routes.back();
  let exits = 0;
  await routes.back(async () => {
    exits += 1;
  });
  expect([exits, routes.routes]).toEqual([1, [routes.first]]);
});

test('what has left the stack is drawn for as long as it can be seen', () => {
  const first = open('a').route;
  first.close();
  open('b');
  expect(drawn()).toBe('first shown, a leaving, b entering');
  routes.markLeft(first);
  routes.markEntered(routes.top);
  expect(drawn()).toBe('first shown, b shown');

  const replaced = routes.top;
  void replaced.push('c', { name: 'c' });
  // `c` is still moving in above it, so `b` stays drawn until `c` has entered, and goes without
  // `markLeft`.
  replaced.close();
  expect(drawn()).toBe('first shown, b replaced, c entering');
  routes.markEntered(routes.top);
  expect(drawn()).toBe('first shown, c shown');

  openAndEnter('d');
  open('e', 'dialog');
  // `c` closes too, but the page `d` hides it, so it isn't drawn leaving.
  routes.popToFirst();
  expect(drawn()).toBe('first shown, d leaving, e leaving');
});
