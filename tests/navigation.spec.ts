import type { Locator, Page } from '@playwright/test';
import { expect, test, withMotion } from './fixtures.ts';
import { doubleTap, on } from './steps.ts';

test.use(withMotion);

const lab = '/lab/navigation.html';
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

test('a page opens once, covers the one beneath, and gives back its result, the place and the focus', async ({
  open,
}) => {
  const page = await open(lab);
  await button(page, '打开详情').scrollIntoViewIfNeeded();
  const scrolled = await page.getByRole('main').evaluate((home) => home.scrollTop);
  expect(scrolled).toBeGreaterThan(0);

  const box = await button(page, '打开详情').boundingBox();
  const tap = () => page.touchscreen.tap((box?.x ?? 0) + 20, (box?.y ?? 0) + 10);
  await Promise.all([tap(), tap()]);
  await expect(page.getByRole('main', { name: '详情' })).toHaveCount(1);
  await expect(page.getByText('第 20 行')).toBeHidden();
  expect(
    await page
      .locator('main')
      .first()
      .evaluate((home) => home.scrollTop),
  ).toBe(scrolled);

  await button(page, '带结果返回').tap();
  await expect(page.getByLabel('结果')).toHaveText('详情的结果');
  await expect(page.getByLabel('位置')).toHaveText('在最上面');
  await expect(button(page, '打开详情')).toBeFocused();
  await expect(page.getByRole('main')).toHaveCount(1);
  expect(await page.getByRole('main').evaluate((home) => home.scrollTop)).toBe(scrolled);
});

test('every way back asks the guard of the top route', async ({ open }) => {
  const page = await open(lab);
  await button(page, '打开详情').tap();
  await page.getByLabel('不许返回').check();
  await page.keyboard.press('Escape');
  await page.goBack();
  await page.getByLabel('不许返回').uncheck();
  await button(page, '再开一页').tap();
  await expect(on(page, 'detail')).toHaveCount(2);
  await page.keyboard.press('Escape');
  await expect(on(page, 'detail')).toHaveCount(1);
  await page.goBack();
  await expect(page.getByLabel('结果')).toHaveText('没有选择');
});

test('the browser goes back one page, also for somebody who has touched nothing but keys', async ({
  open,
}) => {
  const page = await open(lab);
  await button(page, '打开详情').press('Enter');
  await expect(on(page, 'detail')).toHaveCount(1);
  await page.goBack();
  await expect(page.getByLabel('结果')).toHaveText('没有选择');
});

test('dialogs, sheets and menus are named, hold the focus, and close at a tap beside them', async ({
  open,
}) => {
  const page = await open(lab);
  await button(page, '打开对话框').tap();
  await expect(page.getByRole('dialog', { name: '确定取消订单吗？' })).toBeFocused();
  for (let press = 0; press < 3; press += 1) await page.keyboard.press('Tab');
  await expect(page.locator('main :focus')).toHaveCount(0);
  await button(page, '确定').tap();
  await expect(page.getByLabel('结果')).toHaveText('确定');

  await button(page, '打开底部面板').tap();
  await page.evaluate(() => document.documentElement.style.setProperty('--keyboard-inset', '300px'));
  const sheet = page.getByRole('dialog', { name: '选择日期' });
  await expect
    .poll(async () => sheet.evaluate((element) => element.getBoundingClientRect().bottom))
    .toBe(500);
  await page.touchscreen.tap(180, 100);
  await expect(page.getByLabel('结果')).toHaveText('没有选择');

  await button(page, '打开菜单').tap();
  await page.getByRole('menuitem', { name: '分享' }).tap();
  await expect(page.getByLabel('结果')).toHaveText('分享');
});

/** Long enough for the focus to be lost, and for the page to notice that it could have it again. */
const restForAMoment = (locator: Locator, by: 'disabled' | 'inert') =>
  locator.evaluate(async (element: HTMLInputElement, property) => {
    for (const isResting of [true, false]) {
      element[property] = isResting;
      for (let pictures = 0; pictures < 3; pictures += 1) await new Promise(requestAnimationFrame);
    }
  }, by);

test('what was pressed has the focus again after its work, or leaves it to the page when it has gone', async ({
  open,
}) => {
  const page = await open(lab);
  const opener = button(page, '打开详情');
  await opener.evaluate((element: HTMLButtonElement) => {
    element.focus();
    element.disabled = true;
  });
  await expect(page.locator(':focus')).toHaveCount(0);
  await opener.evaluate((element: HTMLButtonElement) => {
    element.disabled = false;
  });
  await expect(opener).toBeFocused();
  // As a banner does that turns by itself after it was pressed, while whoever listens is further down.
  await opener.evaluate(async (element) => {
    element.parentElement?.click();
    await new Promise(requestAnimationFrame);
  });
  await restForAMoment(opener, 'inert');
  await expect(page.locator(':focus')).toHaveCount(0);
  await opener.focus();
  await opener.evaluate((element) => element.remove());
  await expect(page.getByRole('group', { name: '首页' })).toBeFocused();
});

test('no keyboard opens by itself: not when a field rests for a moment, nor when a page above it has gone', async ({
  open,
}) => {
  const page = await open(lab);
  await button(page, '打开详情').tap();
  const field = page.getByRole('textbox', { name: '备注' });
  await field.tap();
  await restForAMoment(field, 'disabled');
  await expect(page.locator(':focus')).toHaveCount(0);

  await field.tap();
  await button(page, '再开一页').evaluate((opener: HTMLButtonElement) => opener.click());
  await expect(on(page, 'detail')).toHaveCount(2);
  await button(page, '带结果返回').last().tap();
  await expect(on(page, 'detail')).toHaveCount(1);
  await expect(page.getByRole('group', { name: '详情' })).toBeFocused();
});

test('a field that draws its mistake when it is left doesn’t keep the focus from the next one', async ({
  open,
}) => {
  const page = await open(lab);
  await button(page, '打开详情').tap();
  const field = page.getByRole('textbox', { name: '备注' });
  await field.evaluate((element) => element.addEventListener('blur', () => element.after('太短')));
  await field.tap();
  await page.getByLabel('不许返回').tap();
  await expect(page.getByText('太短')).toBeVisible();
  await expect(page.getByLabel('不许返回')).toBeFocused();
});

test('a double tap presses nothing of what it has opened or uncovered', async ({ open }) => {
  const page = await open(lab);
  const opener = button(page, '打开对话框');
  const question = page.getByRole('dialog', { name: '确定取消订单吗？' });
  await opener.tap();
  const confirm = await button(page, '确定').boundingBox();
  await button(page, '确定').tap();

  for (const { x, y } of [confirm ?? { x: 0, y: 0 }, { x: 20, y: 60 }]) {
    await expect(question).toHaveCount(0);
    await opener.evaluate(
      (element, place) => element.setAttribute('style', place),
      `position: fixed; left: ${x}px; top: ${y}px`,
    );
    await opener.dblclick({ delay: 60 });
    await page.waitForFunction(() => document.getAnimations().length === 0);
    await expect(question).toBeVisible();
    // The opener lies beneath one of them.
    await button(page, '确定').dblclick();
    await page.waitForFunction(() => document.getAnimations().length === 0);
  }

  // Some phones report each tap of a finger as the first one. People in a hurry take their time between two.
  await expect(question).toHaveCount(0);
  await doubleTap(opener);
  await page.waitForFunction(() => document.getAnimations().length === 0);
  await expect(question).toBeVisible();
});

test('two taps in a row go back twice, but a choice that closes its page presses nothing beneath', async ({
  open,
}) => {
  const page = await open(lab);
  await button(page, '打开详情').tap();
  const details = on(page, 'detail');
  for (const [way, left] of [
    ['带结果返回', 1],
    ['返回', 0],
  ] as const) {
    await button(page, '再开一页').tap();
    await expect(details).toHaveCount(2);
    await page.waitForFunction(() => document.getAnimations().length === 0);
    const back = await button(page, way).last().boundingBox();
    const tap = () => page.touchscreen.tap((back?.x ?? 0) + 20, (back?.y ?? 0) + 10);
    await tap();
    await page.waitForTimeout(350);
    await tap();
    await page.waitForFunction(() => document.getAnimations().length === 0);
    await expect(details).toHaveCount(left);
  }
});

test('a tick that has just appeared can be set, and a double tap moves no focus on what it opens', async ({
  open,
}) => {
  const page = await open(lab);
  await button(page, '打开详情').tap();
  const tick = page.getByLabel('不许返回');
  await page.getByText('不许返回').tap();
  await expect(tick).toBeChecked();
  await tick.uncheck();

  const note = await page.getByLabel('备注').boundingBox();
  await button(page, '返回').tap();
  // The next tap isn't the second of two.
  await page.waitForTimeout(600);
  const opener = button(page, '打开详情');
  await opener.evaluate(
    (element, { x, y }) => element.setAttribute('style', `position: fixed; left: ${x}px; top: ${y}px`),
    note ?? { x: 0, y: 0 },
  );
  const tap = () => page.touchscreen.tap((note?.x ?? 0) + 20, (note?.y ?? 0) + 10);
  await tap();
  await page.waitForTimeout(200);
  await tap();
  await page.waitForFunction(() => document.getAnimations().length === 0);
  await expect(page.getByLabel('备注')).not.toBeFocused();
});

test('the first page changes beneath others, and going back to it passes them all', async ({ open }) => {
  const page = await open(lab);
  await button(page, '打开详情').tap();
  await page.getByLabel('备注').fill('写在旧的一页上');
  await button(page, '换成另一页').tap();
  await expect(page.getByLabel('备注').last()).toHaveValue('');
  await expect(on(page, 'detail')).toHaveCount(1);
  await button(page, '再开一页').tap();
  await expect(on(page, 'detail')).toHaveCount(2);
  await button(page, '更换首页').last().tap();
  await button(page, '回到首页').tap();
  await expect(page.getByRole('main')).toHaveCount(1);
  await expect(page.getByRole('main', { name: '工作台' })).toBeVisible();
});

test('a page whose code could not be fetched is tried again', async ({ open, page, expectedErrors }) => {
  expectedErrors.push(/ERR_FAILED/, /PageLoadError/);
  await open(lab);
  await page.route(/late-page/, (route) => route.abort());
  await button(page, '打开后加载的页面').tap();
  await expect(page.getByRole('alert')).toContainText('页面加载失败');
  await page.unroute(/late-page/);
  await button(page, '重试').tap();
  await expect(page.getByText('你好，小兰')).toBeVisible();
});
