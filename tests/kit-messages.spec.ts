/*
 * Checks that a chat's message list keeps its rows still while messages arrive above, below and in
 * between, and that it stays quick during fast scrolling. Each test opens the list at its newest
 * message, then scrolls by hand or by setting `scrollTop`. Places are either compared before and
 * after, or followed by a watcher that runs inside the page from picture to picture, because a
 * jump that corrects itself would be missed from outside.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, test, withMotion } from './fixtures.ts';
import { Hand } from './hand.ts';

test.use(withMotion);

const openMessages = async (page: Page) => {
  await page.goto('/lab/kit.html?only=messages');
  const list = page.getByTestId('messages');
  const message = (number: number) => list.getByText(`消息 ${number}`, { exact: true });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).tap();
  // The tests start from the end of the list, so the newest message has to be whole in view before
  // any of them goes on.
  await expect(message(1049)).toBeInViewport({ ratio: 1 });
  return { list, message, press, hand: await Hand.on(page) };
};

/**
 * From now on, returns the furthest that a row has gone against the finger, from one picture to the next, and which rows
 * were in view all the time.
 */
const watchRows = (list: Locator) =>
  list.evaluateHandle((view) => {
    let furthest = 0;
    let before = new Map<string | null, number>();
    let lasting: (string | null)[] | undefined;
    const look = () => {
      const { top, bottom } = view.getBoundingClientRect();
      const rows = [...view.querySelectorAll('b')]
        .map((row) => [row.textContent, row.getBoundingClientRect().top] as const)
        .filter(([, place]) => place > top && place < bottom);
      for (const [text, place] of rows) {
        // A row that goes from 300 up to 290 counts as 10; one that moves down gives a negative
        // number and changes nothing. A row that was not there before is compared with itself and
        // gives 0.
        furthest = Math.max(furthest, (before.get(text) ?? place) - place);
      }
      before = new Map(rows);
      // Starts with all rows of the first picture and only loses some: a row that was missing once
      // doesn't return.
      lasting = (lasting ?? [...before.keys()]).filter((text) => before.has(text));
      requestAnimationFrame(lookAtPicture);
    };
    // New rows are measured and put into their places last of all.
    const lookAtPicture = () => {
      // An observer reports once soon after it begins to watch, when the layout is done but before
      // the picture is painted. It disconnects at once, so each picture gets one look.
      const last = new ResizeObserver(() => {
        last.disconnect();
        look();
      });
      last.observe(view);
    };
    lookAtPicture();
    // Functions and not values, so that whoever asks later gets the state of that moment.
    return { furthest: () => furthest, lasting: () => lasting };
  });

test('older messages come in above while somebody reads, and nothing jumps', async ({ page }) => {
  const { list, hand } = await openMessages(page);
  const rows = await watchRows(list);
  // The output names the rows in view as a range, and the first number is the oldest. Without a
  // number this gives 0, which ends the loop.
  const oldestInView = async () => Number(/\d+/.exec((await page.locator('output').textContent()) ?? ''));
  while ((await oldestInView()) > 940) await hand.drag({ x: 180, y: 240 }, { x: 4, y: 300 });
  // On a busy machine the list lands from flights, and the first message then may turn out two lines higher.
  expect(await rows.evaluate(({ furthest }) => furthest())).toBeLessThan(60);
  // More than a hundred messages went by, so rows out of view must have left the document.
  expect(await list.locator('b').count()).toBeLessThan(30);
});

test('the newest message stays in sight for whoever is near it, and only for them', async ({ page }) => {
  const { list, message, press, hand } = await openMessages(page);
  await press('来了一条');
  await expect(message(1050)).toBeInViewport({ ratio: 1 });
  await press('键盘');
  await expect(message(1050)).toBeInViewport({ ratio: 1 });
  // The second press puts the keyboard away again.
  await press('键盘');
  const rows = await watchRows(list);
  await press('之前的后到');
  await expect(message(2004)).toBeInViewport();
  expect(await rows.evaluate(({ lasting }) => lasting())).toContain('消息 1050');
  while (!(await message(1010).isVisible())) await hand.place({ x: 180, y: 240 }, { x: 4, y: 300 });
  // Both ends are in the thousands from 1000, so none of the late messages, from 2000 on, is in
  // view and the reader is away from the end.
  await expect(page.locator('output')).toHaveText(/^消息 10\d\d–消息 10\d\d$/);
  const place = await message(1010).boundingBox();
  await press('来了一条');
  await hand.pause();
  expect(await message(1010).boundingBox()).toEqual(place);
  await press('最新');
  await expect(message(1051)).toBeInViewport({ ratio: 1 });
});

test('messages that come late leave those above them as high as they were', async ({ page }) => {
  const { list, message, press } = await openMessages(page);
  const placeOf = async (number: number) => (await message(number).boundingBox())?.y ?? 0;
  /** Goes so far up from the newest message. */
  const goTo = async (way: number) => {
    await list.evaluate((view, up) => {
      view.scrollTop = view.scrollHeight - view.clientHeight - up;
    }, way);
    // The list may mark itself as flying only a little after the scroll; without this wait the
    // next check could pass too early.
    await page.waitForTimeout(100);
    await expect(list).not.toHaveAttribute('data-flying');
  };
  // Visits the whole stretch once in steps of 250, so that its rows have been drawn before their
  // places are compared.
  for (let way = 0; way <= 2_500; way += 250) await goTo(way);
  await goTo(2_000);
  const before = await placeOf(1025);
  await goTo(0);
  await press('之前的后到');
  await expect(message(2004)).toBeInViewport();
  // From the top of 2000 to the top of 1049 is the height that the late messages added. Going up
  // by that much more must show 1025 where it was.
  await goTo(2_000 + (await placeOf(1049)) - (await placeOf(2000)));
  expect(await placeOf(1025)).toBe(before);
});

test('a slow phone draws no rows while the list flies, and those that are in view where it lands', async ({
  page,
}) => {
  const { list } = await openMessages(page);
  const flight = await list.evaluate(async (view: HTMLElement) => {
    const rows = () => [...view.querySelectorAll('b')].map((row) => row.textContent).join();
    const drawn = new Set<string>();
    // Each picture takes too long.
    for (let step = 0; drawn.size < 20 && step < 200; step += 1) {
      // Five steps up and five down, so the list keeps moving fast without getting far.
      view.scrollTop += step % 10 < 5 ? -300 : 300;
      const end = performance.now() + 30;
      // Blocks the page for 30 milliseconds, longer than a picture may take at 60 per second.
      while (performance.now() < end);
      await new Promise(requestAnimationFrame);
      // The step number keeps pictures with the same rows apart in the set; it is cut off again
      // before they are compared.
      if (view.dataset.flying === '') drawn.add(`${step}: ${rows()}`);
    }
    return [...drawn].map((each) => each.split(': ')[1]);
  });
  expect(flight).toHaveLength(20);
  // Older messages that come in meanwhile are reason enough to draw some.
  expect(new Set(flight).size).toBeLessThan(15);

  await expect(list).not.toHaveAttribute('data-flying');
  const { y = 0, height = 0 } = (await list.boundingBox()) ?? {};
  const places = () =>
    list.locator('b').evaluateAll((rows) => rows.map((row) => row.getBoundingClientRect().y));
  // The highest message has five lines.
  const isNear = (edge: number) => async () => (await places()).some((place) => Math.abs(place - edge) < 140);
  // A row near the upper edge and one near the lower show that the view is filled after landing.
  await expect.poll(isNear(y)).toBe(true);
  await expect.poll(isNear(y + height)).toBe(true);
});
