/*
 * Plays a person who uses the kit's lists, tabs, date wheels and text fields on the demo page. The
 * list tests drag with a `Hand`, then compare row places and texts before and after, so that a
 * jump, a gap or a lost scroll position shows. The text tests talk to the browser's input method
 * instead, because composing pinyin can't be imitated with plain key presses. Since rows and
 * panels move for a while, most results are polled, and some steps wait for rest before they tap.
 */
import type { Page } from '@playwright/test';
import { expect, test, withMotion } from './fixtures.ts';
import { Hand } from './hand.ts';

test.use(withMotion);

test('a person reads a long list to its end, though a page fails and the list moves on', async ({ page }) => {
  await page.goto('/lab/kit.html?only=lists');
  const hand = await Hand.on(page);
  const list = page.getByTestId('posts');
  const posts = list.getByText(/动态/);
  // Playwright would scroll the whole page while it waits for a button that still moves.
  const read = new Set<string>();
  // Collects the texts that are in the document now. A set keeps the order in which its entries
  // first came, so the comparison at the end also proves that the posts appeared in sequence.
  const note = async () => {
    for (const post of await posts.allTextContents()) read.add(post);
  };
  // Notes before it moves, so that rows which the movement takes out of the document have been
  // counted.
  const readOn = async () => {
    await note();
    await hand.place({ x: 180, y: 600 }, { x: 4, y: -400 });
  };

  await expect(posts.first()).toBeInViewport();
  // Where the first post rests at the top; the way back to the top has ended when it is there
  // again.
  const top = await posts.first().boundingBox();
  const retry = list.getByRole('button', { name: '加载失败，点击重试' });
  // Repeats the drag until the button shows. The short timeout inside makes a failed look cost 300
  // milliseconds and not the full waiting time.
  await expect(async () => {
    await readOn();
    await expect(retry).toBeInViewport({ timeout: 300 });
  }).toPass();
  // The failed page must leave the posts before it in place: 20 are there, and the retry brings
  // the list on to 45.
  await expect(posts.last()).toHaveText('动态 20');
  await retry.tap();
  await expect(async () => {
    await readOn();
    await expect(posts.last()).toHaveText('动态 45', { timeout: 300 });
  }).toPass();
  await note();
  // A post that was skipped or came out of order breaks this. One drawn twice doesn't, because the
  // set holds each text once.
  expect([...read]).toEqual(Array.from({ length: 45 }, (_, index) => `动态 ${index + 1}`));

  await page.getByRole('button', { name: '回到顶部' }).tap();
  // Only a list that rests at its top can be pulled.
  await expect.poll(() => posts.first().boundingBox()).toEqual(top);
  await hand.down({ x: 180, y: 200 });
  // The finger stays down for the next check, since the sign for refreshing has to show during the
  // pull; letting go then starts the refresh.
  await hand.move({ x: 4, y: 240 });
  await expect(list.getByRole('img', { name: '下拉刷新' })).toBeInViewport();
  await hand.up();
  await expect(posts.first()).toHaveText('刚刚发布的动态');
  await expect(list.getByRole('img')).toHaveCount(0);
});

test('whoever reads further down sees nothing of what comes in at the top when the list is loaded again', async ({
  page,
}) => {
  await page.goto('/lab/kit.html?only=lists');
  const hand = await Hand.on(page);
  const view = page.getByTestId('postsView');
  await expect(view.getByText('动态 1', { exact: true })).toBeInViewport();
  await hand.place({ x: 180, y: 600 }, { x: 4, y: -400 });
  const post = view.getByText('动态 10', { exact: true });
  const place = await post.boundingBox();
  const scrolled = () => view.evaluate(({ scrollTop }) => scrollTop);
  const before = await scrolled();
  await page.getByRole('button', { name: '重新加载' }).first().tap();
  // What comes in above makes the content higher, so the scroll position has to grow by as much
  // for the post to stay where it was. More than 40 pixels shows that something did come in.
  await expect.poll(scrolled).toBeGreaterThan(before + 40);
  expect(await post.boundingBox()).toEqual(place);
});

test('a person swipes between lists; each keeps its place, and only those that were seen load', async ({
  page,
}) => {
  await page.goto('/lab/kit.html?only=tabs');
  const hand = await Hand.on(page);
  // The same page also holds the pinned tabs, which have a 全部 of their own, hence the first match.
  const tab = (name: string) => page.getByRole('tab', { name, exact: true }).first();
  const loads = page.locator('output');

  const first = page.getByText('全部的订单 1', { exact: true });
  await expect(first).toBeInViewport();
  // Where a row's left edge rests. The row in the cancelled list is tapped only when it has
  // reached the same x, that is when its panel has stopped sliding.
  const left = (await first.boundingBox())?.x;
  await hand.place({ x: 180, y: 600 }, { x: 4, y: -350 });
  const place = page.getByText('全部的订单 8', { exact: true });
  await expect(place).toBeInViewport();
  await expect(page.getByText('全部的订单 1', { exact: true })).not.toBeInViewport();

  await hand.drag({ x: 300, y: 400 }, { x: -220, y: 4 });
  await expect(tab('待付款')).toHaveAttribute('aria-selected', 'true');
  await expect(page.getByText('待付款的订单 1', { exact: true })).toBeInViewport({ ratio: 1 });
  await tab('已取消').tap();
  await expect(page.getByText('已取消的订单 1', { exact: true })).toBeInViewport({ ratio: 1 });
  // The tap went from the second tab straight to the last, and the lists between them must not
  // have loaded on the way.
  await expect(loads).not.toContainText(/待接单|进行中|已完成|售后/);
  const row = page.getByText('已取消的订单 2', { exact: true });
  // Playwright scrolls the whole page while it waits for a row that still moves.
  await expect.poll(async () => (await row.boundingBox())?.x).toBe(left);
  await row.tap();
  await expect(page.getByRole('heading', { name: '已取消的订单 2' })).toBeInViewport({ ratio: 1 });
  // Coming back from the order's page must show the tab that was left, not the first one.
  await page.goBack();
  await expect(page.getByText('已取消的订单 1', { exact: true })).toBeInViewport({ ratio: 1 });

  await tab('全部').tap();
  // The first list still stands where the drag left it, at its eighth order, after two other tabs
  // and a page were visited.
  await expect(place).toBeInViewport({ ratio: 1 });
  await expect(page.getByText('全部的订单 1', { exact: true })).not.toBeInViewport();
});

test('the selected tab is still in sight when the phone was turned and turned back', async ({ page }) => {
  await page.goto('/lab/kit.html?only=tabs');
  const tab = (name: string) => page.getByRole('tab', { name, exact: true }).first();
  await tab('售后').tap();
  // Choosing the last tab has scrolled the bar, so the first tab is at least partly cut off. The
  // wide screen shows it whole, and the narrow one then has to bring the selected tab back into
  // sight.
  await expect(tab('全部')).not.toBeInViewport({ ratio: 1 });
  await page.setViewportSize({ width: 800, height: 360 });
  await expect(tab('全部')).toBeInViewport({ ratio: 1 });
  await page.setViewportSize({ width: 360, height: 800 });
  await expect(tab('售后')).toBeInViewport({ ratio: 1 });
});

for (const reducedMotion of ['no-preference', 'reduce'] as const) {
  test(`a header scrolls away with the list below it; each tab finds its place again (motion: ${reducedMotion})`, async ({
    page,
  }) => {
    // Set before the page opens, so that the app starts with this preference.
    await page.emulateMedia({ reducedMotion });
    await page.goto('/lab/kit.html?only=tabs');
    const hand = await Hand.on(page);
    const view = page.getByTestId('pinnedTabs');
    const header = view.getByText('综合评分');
    const tab = (name: string) => view.getByRole('tab', { name });
    const row = (name: string) => view.getByText(name, { exact: true });
    await view.scrollIntoViewIfNeeded();
    // The gestures are counted from the top of the scroller, because the demo page may show it
    // anywhere on the screen.
    const top = (await view.boundingBox())?.y ?? 0;

    // Several screens down.
    for (let times = 0; times < 4; times += 1) {
      await hand.place({ x: 180, y: top + 500 }, { x: 4, y: -450 });
    }
    await expect(header).not.toBeInViewport();
    await expect(row('全部的评价 1')).not.toBeInViewport();
    await expect(tab('全部')).toBeInViewport({ ratio: 1 });
    const rowsInView = () =>
      view.evaluate((scroller) => {
        const { top: above, bottom: below, left } = scroller.getBoundingClientRect();
        // The panels of the other tabs are inert and don't count. Of the rest only rows that are
        // whole in view do, starting 48 pixels below the top edge.
        const rows = [...scroller.querySelectorAll('[role=tabpanel]:not([inert]) button')];
        const seen = rows.filter((each) => {
          const place = each.getBoundingClientRect();
          return place.top >= above + 48 && place.bottom <= below && place.left >= left;
        });
        return seen.map((each) => each.textContent).join();
      });
    // After a movement the rows come one by one.
    await expect.poll(async () => (await rowsInView()).split(',').length).toBeGreaterThanOrEqual(8);
    // Taken only when eight rows or more are there, since an earlier reading would lack some and
    // never match again. An empty reading splits into one part, so it can't pass for rows.
    const place = await rowsInView();

    await hand.drag({ x: 300, y: top + 400 }, { x: -220, y: 4 });
    await expect(row('好评的评价 1')).toBeInViewport({ ratio: 1 });
    // Pulling the second list down brings the header back, which puts the shared scroller in
    // another place than the first tab left it in.
    await hand.place({ x: 180, y: top + 200 }, { x: 4, y: 250 });
    await expect(header).toBeInViewport();
    await tab('全部').tap();
    await expect.poll(rowsInView).toBe(place);
    await expect(header).not.toBeInViewport();
  });
}

test('a person chooses the leap day and turns the year', async ({ page }) => {
  await page.goto('/lab/kit.html?only=pickers');
  const hand = await Hand.on(page);
  const wheel = (name: string) => page.getByRole('dialog').getByRole('spinbutton', { name });
  /** Turns a wheel by so many rows. */
  const turn = async (name: string, rows: number) => {
    // It waits until the sheet has come up.
    await wheel(name).scrollIntoViewIfNeeded();
    const box = await wheel(name).boundingBox();
    const middle = { x: (box?.x ?? 0) + 40, y: (box?.y ?? 0) + (box?.height ?? 0) / 2 };
    await hand.down(middle);
    // A row is 52 pixels high, and a finger that goes up turns to later values: one row is −52,
    // from January to February.
    await hand.move({ x: 0, y: -52 * rows });
    await hand.pause();
    await hand.up();
  };
  const expectDate = async (...texts: string[]) => {
    for (const text of texts) {
      // The last character of a text is the name of its wheel: 2024年 belongs to 年.
      await expect(wheel(text.slice(-1))).toHaveAttribute('aria-valuetext', text);
    }
  };

  await page.getByRole('button', { name: '2024/1/31' }).tap();
  // February 2024 has no 31st, so the day falls back to the 29th. A year later there is no 29th
  // either, and it becomes the 28th.
  await turn('月', 1);
  await expectDate('2024年', '2月', '29日');
  await turn('年', 1);
  await expectDate('2025年', '2月', '28日');
  await page.getByRole('button', { name: '确认' }).tap();
  await page.getByRole('button', { name: '2025/2/28' }).tap();
  // Closing the sheet without confirming leaves the date as it was.
  await page.getByRole('button', { name: '关闭', exact: true }).last().tap();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page.getByRole('button', { name: '2025/2/28' })).toBeVisible();
});

/** Writes in pinyin, and chooses the characters from what the keyboard offers. */
async function keyboardOf(page: Page) {
  // The DevTools protocol, which only Chromium offers, can keep a composition open as a phone's
  // keyboard does.
  const devtools = await page.context().newCDPSession(page);
  const compose = (text: string) =>
    devtools.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  // Puts the chosen characters in the place of the open composition.
  const choose = (text: string) => devtools.send('Input.insertText', { text });
  return { compose, choose };
}

test('a person writes Chinese into a field that takes five characters', async ({ page }) => {
  await page.goto('/lab/kit.html?only=forms');
  const { compose, choose } = await keyboardOf(page);
  const name = page.getByLabel('昵称').first();

  await name.tap();
  await compose('yaoyaoyangsheng');
  // Fifteen letters stand in a field for five characters: cutting during the composition would
  // take away the pinyin that the person still needs.
  await expect(name).toHaveValue('yaoyaoyangsheng');
  await choose('瑶瑶养生');
  await compose('guanzhu');
  await expect(name).toHaveValue('瑶瑶养生guanzhu');
  await choose('馆主');
  // Four characters and two more make six, so the limit cuts the last one once the composition is
  // over.
  await expect(name).toHaveValue('瑶瑶养生馆');
});

test('a search hears of words, not of the pinyin that they are written in', async ({ page }) => {
  await page.goto('/lab/kit.html?only=bars');
  const { compose, choose } = await keyboardOf(page);
  const search = page.getByPlaceholder('搜索服务或技师');
  const heard = page.locator('output').first();
  await search.tap();
  await compose('tuina');
  await expect(search).toHaveValue('肩颈tuina');
  // The field shows the pinyin behind the 肩颈 it began with, but the listener has not been told
  // yet. The choice then reports the whole text at once.
  await expect(heard).toHaveText('–');
  await choose('推拿');
  await expect(search).toHaveValue('肩颈推拿');
  await expect(heard).toHaveText('肩颈推拿');
});
