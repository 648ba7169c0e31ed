/*
 * Drives the kit's demo page with touch, mouse and keyboard and checks what the gallery, the
 * draggable media, the swipe rows and the cached pictures do. Gestures go through a `Hand` made
 * for the opened page, and results are read back as accessible names, visible texts and rounded
 * boxes. Within a test the steps build on each other: the zoom, page or open row that one step
 * leaves is where the next begins. Movements are polled until they come to rest, since a box read
 * too early belongs to the animation.
 */
import { expect, test, withMotion } from './fixtures.ts';
import { Hand } from './hand.ts';

test.use(withMotion);

test('a person leafs through photos, looks closely, and throws them away', async ({ page }) => {
  await page.goto('/lab/kit.html?only=gallery');
  const hand = await Hand.on(page);
  const photo = (number: number) => page.getByRole('img', { name: `第 ${number} 张图片，共 3 张` });
  const current = page.getByTestId('corvaneImageGalleryIndex');
  // Rounding hides fractions of a pixel. A photo without a box gives null, which equals no
  // expected place, so a poll goes on waiting.
  const box = async (number: number) => {
    const found = await photo(number).boundingBox();
    return found && { left: Math.round(found.x), width: Math.round(found.width) };
  };
  const middle = { x: 180, y: 400 };

  await page.getByRole('button', { name: '三张图片' }).tap();
  await expect(current).toHaveAccessibleName('图片位置：第 1 张，共 3 张');
  await page.keyboard.press('ArrowRight');
  await expect(current).toHaveAccessibleName('图片位置：第 2 张，共 3 张');
  await page.keyboard.press('ArrowLeft');
  // Waits until the photo rests at the edge, so that the drag doesn't start during the slide back.
  await expect.poll(() => box(1)).toEqual({ left: 0, width: 360 });
  await hand.drag({ x: 300, y: 400 }, { x: -240, y: 6 });
  await expect(current).toHaveAccessibleName('图片位置：第 2 张，共 3 张');
  await expect.poll(() => box(2)).toEqual({ left: 0, width: 360 });

  await test.step('a pinch zooms around the fingers', async () => {
    await hand.down({ x: 150, y: 400 }, { x: 210, y: 400 });
    // The fingers go from 60 to 180 pixels apart, which is a zoom of 3: 360 becomes 1080. Their
    // middle, 180, keeps its place, so the left edge lands at 180 − 180 × 3 = −360.
    await hand.move({ x: -60, y: 0 }, { x: 60, y: 0 });
    await hand.up();
    await expect.poll(() => box(2)).toEqual({ left: -360, width: 1080 });
  });

  await test.step('past the photo’s edge the drag turns the page, and back again moves the photo', async () => {
    await hand.down({ x: 340, y: 400 });
    // From −360 the photo goes 320 to −680. Its right edge meets the screen's at 360 − 1080 =
    // −720, so 40 pixels are left for the next drag.
    await hand.move({ x: -320, y: 4 });
    await hand.pause();
    await hand.up();
    await expect.poll(() => box(2)).toEqual({ left: -680, width: 1080 });

    await hand.down({ x: 300, y: 400 });
    // The first 40 pixels use up the photo, the other 100 go past its edge: −680 − 140 = −820. The
    // way back of 180 ends at −640, so nothing of the path is lost at the edge.
    await hand.move({ x: -140, y: 4 });
    await expect.poll(() => box(2)).toEqual({ left: -820, width: 1080 });
    await hand.move({ x: 180, y: -4 });
    await expect.poll(() => box(2)).toEqual({ left: -640, width: 1080 });
    await hand.move({ x: -300, y: 4 });
    await hand.up();
    await expect.poll(async () => (await box(3))?.left).toBe(0);
  });

  await test.step('who comes back finds the photo whole, and zooms with a double tap', async () => {
    await hand.drag({ x: 60, y: 400 }, { x: 240, y: 6 });
    await expect.poll(() => box(2)).toEqual({ left: 0, width: 360 });
    await page.touchscreen.tap(middle.x, middle.y);
    await page.touchscreen.tap(middle.x, middle.y);
    // The double tap zooms to 900 / 360 = 2.5 around the tapped middle: 180 − 180 × 2.5 = −270.
    await expect.poll(() => box(2)).toEqual({ left: -270, width: 900 });
    // One tap too many doesn't stop it half-way.
    for (const { x, y } of [middle, middle, middle]) await page.touchscreen.tap(x, y);
    await expect.poll(() => box(2)).toEqual({ left: 0, width: 360 });
  });

  await test.step('a finger that stays offers more', async () => {
    await hand.down(middle);
    await expect(page.getByText('长按了第 2 张')).toBeVisible();
    await hand.up();
  });

  await test.step('dragged down a little it comes back, thrown it closes', async () => {
    await hand.down(middle);
    await hand.move({ x: 10, y: 100 });
    // Under the finger the photo shrinks from its 360 pixels. The move after this leaves it only
    // 20 pixels lower, too little to close.
    await expect.poll(async () => (await box(2))?.width).toBeLessThan(345);
    await hand.move({ x: -10, y: -80 });
    await hand.up();
    await expect.poll(() => box(2)).toEqual({ left: 0, width: 360 });
    await hand.drag(middle, { x: 10, y: 200 });
    await expect(page.getByText('关闭了')).toBeVisible();
    await expect(current).toHaveCount(0);
  });
});

test('other media that fills the screen goes down, not sideways', async ({ page }) => {
  await page.goto('/lab/kit.html?only=gallery');
  const hand = await Hand.on(page);
  const media = page.getByTestId('corvaneMediaDrag');
  await page.getByRole('button', { name: '可以拖走的媒体' }).tap();
  await hand.down({ x: 100, y: 400 });
  await hand.move({ x: 150, y: 60 });
  // Read once while the finger is still down: 150 pixels sideways against 60 down must not shift
  // the media.
  expect((await media.boundingBox())?.x).toBe(0);
  await hand.up();
  await hand.drag({ x: 180, y: 400 }, { x: 10, y: 200 });
  await expect(page.getByText('关闭了')).toBeVisible();
});

test('a row opens with a swipe, alone in its list, and its action runs once', async ({ page }) => {
  await page.goto('/lab/kit.html?only=swipe');
  const hand = await Hand.on(page);
  const row = (name: string) => page.getByRole('button', { name });
  // A row without a box gives NaN, which no expected pixel matches.
  const left = async (name: string) => Math.round((await row(name).boundingBox())?.x ?? Number.NaN);
  const swipe = async (name: string, way: number) => {
    const { x = 0, y = 0 } = (await row(name).boundingBox()) ?? {};
    await hand.drag({ x: x + 200, y: y + 20 }, { x: way, y: 5 });
  };
  const rest = await left('林小兰');

  await swipe('林小兰', 90);
  expect(await left('林小兰')).toBe(rest);
  await swipe('林小兰', -90);
  // The row opens by 80 pixels, not by the 90 that the finger went.
  await expect.poll(() => left('林小兰')).toBe(rest - 80);
  await row('林小兰').tap();
  await expect.poll(() => left('林小兰')).toBe(rest);
  // The tap on an open row only closed it; its own action must not have run.
  await expect(page.getByText('打开了')).toHaveCount(0);

  await swipe('林小兰', -90);
  await swipe('周明', -90);
  await expect.poll(() => left('周明')).toBe(rest - 80);
  await expect.poll(() => left('林小兰')).toBe(rest);
  // The index counts from zero, so this is the delete button of the second row.
  await page.getByRole('button', { name: '删除' }).nth(1).tap();
  await expect(row('周明')).toHaveCount(0);

  // Measured after the deletion, because the rows may have moved up.
  const { x = 0, y = 0 } = (await row('陈晓雨').boundingBox()) ?? {};
  await page.mouse.move(x + 200, y + 20);
  await page.mouse.down();
  await page.mouse.move(x + 110, y + 22, { steps: 5 });
  await page.mouse.up();
  await expect.poll(() => left('陈晓雨')).toBe(rest - 80);
  await row('陈晓雨').tap();
  await expect.poll(() => left('陈晓雨')).toBe(rest);

  // The finger of a person in a hurry trembles.
  await hand.drag({ x: x + 200, y: y + 20 }, { x: -5, y: 3 });
  // Five pixels sideways and three down still count as a tap.
  await expect(page.getByText('打开了陈晓雨')).toBeVisible();
});

test('a picture kept under a key needs no network, and one that failed comes by itself', async ({
  page,
  expectedErrors,
}) => {
  expectedErrors.push(/missing\.png/, /moon/, /ERR_FAILED/, /Failed to fetch/);
  // A picture that is still loading or broken has a natural width of 0.
  const isShown = (testId: string) =>
    page
      .getByTestId(testId)
      .locator('img')
      .evaluate((picture: HTMLImageElement) => picture.naturalWidth > 0);
  await page.goto('/lab/kit.html?only=images');
  await expect.poll(() => isShown('kept-image')).toBe(true);

  await expect(page.getByTestId('failing-image').locator('svg')).toBeVisible();
  // From here on the address answers. Nothing reloads the page, so the picture has to ask again by
  // itself.
  await page.route('**/missing.png', (route) =>
    route.fulfill({ contentType: 'image/svg+xml', body: '<svg xmlns="http://www.w3.org/2000/svg"/>' }),
  );
  await expect.poll(() => isShown('failing-image')).toBe(true);

  // The first visit has already shown the picture, so after the reload it can do without this
  // request.
  await page.route('**/moon*', (route) => route.abort());
  await page.reload();
  await expect.poll(() => isShown('kept-image')).toBe(true);
});
