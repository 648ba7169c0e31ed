/*
 * Follows a customer who looks for technicians: searching and filtering, following, reading
 * reviews, the history of views, and pulling pages down. Each test starts signed in on the tab 技师,
 * with the phone placed in Hangzhou. Gestures go through `Hand`, while `demo.control` slows
 * answers down and tells which requests were made, so that a test can check what was asked as well
 * as what is shown.
 */
import type { Page } from '@playwright/test';
import { people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import { Hand } from './hand.ts';
import { confirm, inHangzhou, on, openTab, playPhone, press, signIn } from './steps.ts';

const [customer] = people;

const cards = (page: Page) => page.getByTestId(/^workerCard_/);

test.beforeEach(async ({ page, open }) => {
  await playPhone(page, inHangzhou);
  await open();
  await signIn(page, customer);
  await openTab(page, '技师');
});

test('a customer narrows the search, follows somebody far down the list, finds the place again and shares', async ({
  page,
  demo,
}) => {
  await expect(cards(page).first()).toContainText('距您');
  const hand = await Hand.on(page);
  // A little sideways movement goes with the long one, as with a real thumb. `place` rather than
  // `drag` keeps the list from running on after the finger has left it.
  const readOn = () => hand.place({ x: 180, y: 650 }, { x: 4, y: -400 });
  await readOn();
  await readOn();
  // The list was read down twice before this, so the first card in view below shows that a new
  // search begins at the top.
  await page.getByPlaceholder('搜索技师或服务').fill('推拿');
  await expect(cards(page).first()).toBeInViewport();
  await press(page, '综合排序');
  // The keyboard passes over the technicians beneath the menu.
  for (const _ of ['服务项目', '全部筛选', '关闭筛选', '综合推荐', '距离最近'])
    await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: '距离最近' })).toBeFocused();
  await page.keyboard.press('Enter');
  await press(page, '全部筛选');
  // The phone's own back closes the filters and leaves the page where it is, so they can be opened
  // again right after.
  await page.evaluate(() => window.__host?.back());
  await expect(page.getByRole('button', { name: '确定' })).toBeHidden();
  await press(page, '全部筛选');
  await press(page, '4.0以上');
  await press(page, '50km');
  await press(page, '确定');
  // One request has to carry everything chosen so far: the word, the order and both filters, with
  // 50km sent as 50000 metres. It is polled because the request follows the press in its own time.
  await expect
    .poll(() => demo.control.requests('GET /customer/workers/nearby').at(-1)?.query)
    .toMatchObject({ keyword: '推拿', sort: 'DISTANCE', minRating: '4.0', maxDistanceMeters: '50000' });
  await expect(page.getByRole('button', { name: '全部筛选' })).toHaveAttribute('aria-expanded', 'false');

  // The second page comes by itself when its time has come.
  const pages = () => demo.control.requests('GET /customer/workers/nearby').map(({ query }) => query.page);
  while (pages().at(-1) !== '2') await readOn();
  await readOn();
  // Picks a card that lies wholly between 200 and 700 pixels. A click on one that is partly hidden
  // could scroll the list first, and the place measured below would no longer be the one to return
  // to.
  const inView = await cards(page).evaluateAll(
    (all) =>
      all.find((card) => card.getBoundingClientRect().top > 200 && card.getBoundingClientRect().bottom < 700)
        ?.dataset.testid,
  );
  const row = page.getByTestId(inView ?? '');
  const name = (await row.getByRole('heading').textContent()) ?? '';
  // Measured before the page of the technician opens, and compared at the very end with where the
  // row stands on the way back.
  const place = await row.boundingBox();
  await row.getByRole('button', { name }).click();

  const detail = on(page, 'workerDetail');
  await expect(detail.getByRole('heading', { name })).toBeVisible();
  const more = detail.getByTestId('workerDetailMoreButton');
  // The slow answer leaves time to open the menu again while the change is under way: 取消关注 is
  // there at once but disabled, and becomes enabled when the answer has come.
  demo.control.disturb('PUT /account/profiles/*/follow', { delayMs: 1500 });
  await more.click();
  await page.getByRole('menuitem', { name: '关注', exact: true }).click();
  await expect(page.getByRole('menu')).toBeHidden();
  await more.click();
  const unfollow = page.getByRole('menuitem', { name: '取消关注' });
  await expect(unfollow).toBeDisabled();
  await expect(unfollow).toBeEnabled();

  await page.getByRole('menuitem', { name: '分享' }).click();
  await expect(page.getByRole('img', { name: `${name}的技师名片` })).toBeVisible();
  // The answer of the phone's side has to be ready before the press below, which calls for it.
  await page.evaluate(() =>
    window.__host?.answer('cn.kestrafe.corvane/wechat_open_sdk/methods', 'shareImage', { accepted: true }),
  );
  await press(page, '微信好友');
  await expect(page.getByRole('dialog')).toBeHidden();

  await page.goBack();
  await expect(detail).toBeHidden();
  // The same box to the pixel: the list has neither been loaded anew nor moved while the other
  // page lay above it.
  expect(await row.boundingBox()).toEqual(place);
});

test('a customer stops following somebody, and a review that helped stays marked', async ({ page }) => {
  await openTab(page, '我的');
  await press(page, '我的关注');
  const followed = page.getByTestId(/^following_/);
  await expect(followed).toHaveCount(4);
  const row = followed.filter({ hasText: '沈知夏' });
  // The page has moved in once a tap would reach the row.
  await row.getByRole('button').first().click({ trial: true });
  // The box is measured after the trial click, as numbers taken while the page was still moving in
  // would send the finger to the wrong spot.
  const { x = 0, y = 0 } = (await row.boundingBox()) ?? {};
  const hand = await Hand.on(page);
  // Starts well to the right in the row and moves 120 pixels to the left, which brings out the
  // button for 取消关注.
  await hand.place({ x: x + 250, y: y + 40 }, { x: -120, y: 0 });
  await row.getByRole('button', { name: '取消关注' }).click();
  await confirm(page, '取消关注');
  await expect(page.getByText('已取消关注')).toBeVisible();
  await expect(followed).toHaveCount(3);

  await followed.first().getByRole('button').first().click();
  const detail = on(page, 'workerDetail');
  await detail.getByRole('region', { name: /的照片$/ }).press('ArrowRight');
  await expect(detail.getByText(/^2\/\d$/)).toBeVisible();
  await detail.getByRole('button', { name: /条$/ }).click();
  const reviews = page.getByTestId('workerReviewScroll');
  // The pattern holds the beginning of the name alone, so the button is still found if what
  // follows changes with the click.
  const useful = reviews.getByRole('button', { name: /^有用/ }).first();
  await useful.click();
  await expect(useful).toHaveAttribute('aria-pressed', 'true');
  // Reads to the end of the reviews and back. A mark kept only in the row itself could be gone if
  // the row were built again on the way.
  await reviews.getByText('到底了~').first().scrollIntoViewIfNeeded();
  await useful.scrollIntoViewIfNeeded();
  await expect(useful).toHaveAttribute('aria-pressed', 'true');
});

test('whom a customer has looked at is dated anew when the day changes', async ({ page, demo }) => {
  await page.clock.install();
  // What is open already waits for midnight by the real clock.
  await page.reload();
  await openTab(page, '技师');
  await cards(page).first().getByRole('button').first().click();
  // The history is made from these requests, so the view must have reached the backend before the
  // history is opened.
  await expect.poll(() => demo.control.requests('POST /customer/workers/*/view').length).toBe(1);
  await page.goBack();
  await openTab(page, '我的');
  await page.getByRole('button', { name: '浏览记录' }).click();
  await expect(page.getByRole('heading', { name: '今天' })).toBeVisible();
  // A whole day passes with the page open and without a reload: the heading has to change by
  // itself from 今天 to 昨天.
  await page.clock.fastForward('24:00:00');
  await expect(page.getByRole('heading', { name: '今天' })).toHaveCount(0);
  await expect(page.getByRole('heading', { name: '昨天' })).toBeVisible();
});

test('whoever has pulled the technicians down and reads on at once sees that more will come', async ({
  page,
  demo,
}) => {
  await expect(cards(page).first()).toBeInViewport();
  const hand = await Hand.on(page);
  // Eleven seconds keep the refresh under way while the finger is already reading on towards the
  // end of the list.
  demo.control.disturb('GET /customer/workers/nearby', { delayMs: 11_000 });
  await hand.drag({ x: 180, y: 250 }, { x: 4, y: 240 });
  await expect(page.getByRole('img', { name: '正在刷新' })).toBeInViewport();
  // One drag may not reach the end, so each try drags once more and looks for a tenth of a second.
  await expect(async () => {
    await hand.drag({ x: 180, y: 650 }, { x: 4, y: -400 });
    await expect(page.getByRole('progressbar')).toBeInViewport({ timeout: 100 });
  }).toPass({ timeout: 10_000 });
});

test('what is known of a technician grows and shrinks with the finger, and is pulled down to load again', async ({
  page,
  demo,
}) => {
  await cards(page).first().getByRole('button').first().click();
  await press(page, '技师简介');
  const sheet = page.getByRole('dialog');
  const top = async () => (await sheet.boundingBox())?.y;
  await expect.poll(top).toBe(160);
  const hand = await Hand.on(page);
  // The sheet needs 120 of these 300 pixels to get from 160 to 40. What is left of the way goes to
  // the list inside, which is why the first heading is no longer wholly in view.
  await hand.place({ x: 180, y: 600 }, { x: 0, y: -300 });
  await expect.poll(top).toBe(40);
  // The same finger goes on through the list.
  await expect(sheet.getByText('个人简介')).not.toBeInViewport({ ratio: 1 });
  await hand.place({ x: 180, y: 300 }, { x: 0, y: 400 });
  // The second pull goes on where the first left off: once the list is back at its top, the sheet
  // itself comes down and rests at 440.
  await hand.place({ x: 180, y: 300 }, { x: 0, y: 480 });
  await expect.poll(top).toBe(440);
  const loads = () => demo.control.requests('GET /account/profiles/*/homepage').length;
  const before = loads();
  // From the lowest height the length of the pull decides: 230 pixels load once more and leave the
  // sheet open, while the 320 further down close it.
  await hand.drag({ x: 180, y: 560 }, { x: 0, y: 230 });
  await expect.poll(loads).toBe(before + 1);
  await hand.drag({ x: 180, y: 470 }, { x: 0, y: 320 });
  await expect(sheet).toBeHidden();
});
