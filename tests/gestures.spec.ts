/*
 * Tries the gestures on pages of the lab, without backend data or a sign-in: a row that moves
 * sideways in a list, and a sheet whose height follows the finger. `Hand` sends the touches, and
 * the tests compare positions on the screen before, during and after them.
 */
import { expect, test, withMotion } from './fixtures.ts';
import { Hand } from './hand.ts';
import { on } from './steps.ts';

// Springing back and being thrown are motions, and with reduced motion there would be no way
// between start and end to look at.
test.use(withMotion);

test('a row follows a finger that moves sideways, springs back, and leaves the rest to the list', async ({
  open,
}) => {
  const page = await open('/lab/gestures.html');
  const hand = await Hand.on(page);
  const row = page.getByRole('button', { name: '第 3 行' });
  const left = () => row.evaluate((element) => element.getBoundingClientRect().left);
  const scrolled = () => page.getByRole('main').evaluate((list) => list.scrollTop);
  const rest = await left();

  await hand.down({ x: 40, y: 170 });
  await hand.move({ x: 160, y: 12 });
  // The finger is still down, so this sees the row while it is held: of the 160 pixels more than
  // 130 must have reached it.
  expect(await left()).toBeGreaterThan(rest + 130);
  await hand.up();
  await expect.poll(left).toBe(rest);
  expect(await scrolled()).toBe(0);

  // Mostly upwards, with 12 pixels to the side: this belongs to the list, and the row must not
  // move at all.
  await hand.drag({ x: 40, y: 300 }, { x: 12, y: -160 });
  await expect.poll(scrolled).toBeGreaterThan(100);
  expect(await left()).toBe(rest);

  await page.getByRole('main').evaluate((list) => list.scrollTo(0, 0));
  await page.mouse.move(40, 170);
  await page.mouse.down();
  await page.mouse.move(90, 172, { steps: 5 });
  await page.mouse.up();
  await expect.poll(left).toBe(rest);
  await row.tap();
  // One tap in all: neither the finger's sideways drag nor the one with the mouse was counted as a
  // tap.
  await expect(row).toHaveText('第 3 行，点了 1 次');
});

test('a sheet grows with the finger, then its list scrolls, and a finger that pulls it down closes it', async ({
  open,
}) => {
  const page = await open('/lab/kit.html?only=dialogs');
  const hand = await Hand.on(page);
  const sheet = on(page, 'draggableSheet').getByRole('dialog');
  // The height as a part of the screen's 800 pixels. The sheet opens with its top at 320, which
  // leaves 480, or 0.6.
  const share = async () => ((await sheet.boundingBox())?.height ?? 0) / 800;
  const row = sheet.getByText('第 1 条', { exact: true });
  await page.getByRole('button', { name: '可拖动的面板' }).tap();
  await expect.poll(async () => (await sheet.boundingBox())?.y).toBe(320);

  // Thrown up or down, it changes its height, and its lower edge stays where it is.
  const lowerEdges = sheet.evaluate(async ({ firstElementChild: drawn }) => {
    const seen = new Set<number>();
    for (const end = performance.now() + 1500; performance.now() < end; ) {
      await new Promise(requestAnimationFrame);
      seen.add(Math.round(drawn?.getBoundingClientRect().bottom ?? 0));
    }
    return [...seen];
  });
  await hand.drag({ x: 180, y: 500 }, { x: 0, y: -150 });
  await hand.drag({ x: 180, y: 400 }, { x: 0, y: 100 });
  expect(await lowerEdges).toEqual([800]);

  await hand.place({ x: 180, y: 500 }, { x: 0, y: -400 });
  expect(await share()).toBeCloseTo(0.9);
  await expect(row).toBeInViewport();
  // The sheet is at its full 0.9 by now, so this way goes to the list and carries the first row
  // out of view. The pull back down then returns the list without lowering the sheet.
  await hand.place({ x: 180, y: 500 }, { x: 0, y: -300 });
  await expect(row).not.toBeInViewport();
  await hand.place({ x: 180, y: 300 }, { x: 0, y: 420 });
  await expect(row).toBeInViewport();
  expect(await share()).toBeCloseTo(0.9);

  // Past its lowest height it follows the finger, and comes back unless that means it.
  await hand.place({ x: 180, y: 200 }, { x: 0, y: 450 });
  await expect.poll(async () => (await sheet.boundingBox())?.y).toBe(440);
  // Let go of in motion, and from the lowest height, the pull does close it; the one before was
  // held still first and left it open.
  await hand.drag({ x: 180, y: 560 }, { x: 0, y: 230 });
  await expect(sheet).toBeHidden();
});
