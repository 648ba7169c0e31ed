import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';

/** Moves a finger by the given way and leaves it there; returns the function that lifts it. */
async function drag(page: Page, from: { x: number; y: number }, way: { x: number; y: number }) {
  const devtools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', share?: number) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: share === undefined ? [] : [{ x: from.x + way.x * share, y: from.y + way.y * share }],
    });
  await touch('touchStart', 0);
  for (let step = 1; step <= 10; step += 1) await touch('touchMove', step / 10);
  return () => touch('touchEnd');
}

test('a row follows a finger that moves sideways, springs back, and leaves the rest to the list', async ({
  open,
}) => {
  const page = await open('/lab/gestures.html');
  const row = page.getByRole('button', { name: '第 3 行' });
  const left = () => row.evaluate((element) => element.getBoundingClientRect().left);
  const scrolled = () => page.getByRole('main').evaluate((list) => list.scrollTop);
  const rest = await left();

  const lift = await drag(page, { x: 40, y: 170 }, { x: 160, y: 12 });
  expect(await left()).toBeGreaterThan(rest + 130);
  await lift();
  await expect.poll(left).toBe(rest);
  expect(await scrolled()).toBe(0);

  await (await drag(page, { x: 40, y: 300 }, { x: 12, y: -160 }))();
  await expect.poll(scrolled).toBeGreaterThan(100);
  expect(await left()).toBe(rest);

  await page.getByRole('main').evaluate((list) => list.scrollTo(0, 0));
  await page.mouse.move(40, 170);
  await page.mouse.down();
  await page.mouse.move(90, 172, { steps: 5 });
  await page.mouse.up();
  await expect.poll(left).toBe(rest);
  await row.tap();
  await expect(row).toHaveText('第 3 行，点了 1 次');
});
