/*
 * Plays both ends of a chat in real browser pages: the customer on a played phone and, where the
 * other side matters, the technician in a browser context of her own. Tests act through the screen
 * and then look at the other screen, or at the demo's own conversations, which messagesOf reads
 * without going through the app. Trouble comes from several places: demo.control delays answers at
 * the server, page.route and setOffline hold them up in the browser, and window.__host changes the
 * phone's lifecycle and keyboard. Listeners, routes and counts taken before an action have to stay
 * before it, or what they are meant to catch has passed.
 */
import { readFileSync } from 'node:fs';
import type { Browser, Page, Route } from '@playwright/test';
import { conversations } from '#demo/areas/conversations.ts';
import { orderStories } from '#demo/areas/order-stories.ts';
import { orders } from '#demo/areas/orders.ts';
import { realtime } from '#demo/areas/realtime.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { technicians } from '#demo/world/technicians.ts';
import { expect, test } from './fixtures.ts';
import { Hand } from './hand.ts';
import {
  countFiles,
  doubleTap,
  farthestMove,
  inHangzhou,
  letWorkHang,
  noteRows,
  on,
  openSettings,
  openTab,
  openWorkbench,
  playPhone,
  sendFiles,
  signIn,
  signOut,
  tabs,
  write,
} from './steps.ts';

test.use({ permissions: ['microphone'] });

const [customer, , technician] = people;
/**
 * map gives a string[] of unknown length, so the cast states that two went in and two come out.
 * The names on the left must keep the order of the array on the right.
 */
const [customerId, technicianId] = [customer, technician].map(accountIdOf) as [string, string];
/**
 * The phone that is played has a microphone permission of its own, beside the one which the
 * browser is given above.
 */
const scene = { ...inHangzhou, permissions: { ...inHangzhou.permissions, microphone: 'granted' } } as const;

// What is said here is said by the two of them alone.
test.beforeEach(({ demo }) => demo.control.takeOver());

const chat = (page: Page) => page.getByTestId('chatMessages');
/**
 * The exact name keeps '相册' from also matching '保存到相册'. With several matches a click would fail,
 * so the last one in the document is taken.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();
/**
 * Returns once the list is visible, which says nothing about the messages in it. A test that needs
 * a certain message has to wait for it.
 */
const openChat = async (page: Page, name: string) => {
  await openTab(page, '消息');
  const row = page.getByTestId('messagesInbox').getByText(name, { exact: true });
  // The first time, a database is made for the chats.
  await row.click({ timeout: 30_000 });
  await expect(chat(page)).toBeVisible();
};
/**
 * The entries are in a panel of the composer, so that is opened first. A chat has to be open on
 * the page already.
 */
const attach = async (page: Page, label: string) => {
  await page.getByTestId('chatComposerMore').click();
  await press(page, label);
};

/**
 * The phone is set up before the page loads, so that the app finds it from its first code on. A
 * test that needs routes or a clock from the start installs them before calling this.
 */
async function openCustomerApp(page: Page) {
  await playPhone(page, scene);
  await page.goto('/');
  await signIn(page, customer);
}

/** The technician at the workbench, with a browser of her own. */
async function technicianAtWork(browser: Browser, baseURL: string) {
  // A context has its own storage and network state. So two people can be signed in at once, and
  // setOffline on the customer's context leaves her connected.
  const context = await browser.newContext({ baseURL, permissions: ['microphone'] });
  const page = await context.newPage();
  await openWorkbench(page, technician);
  return page;
}

test('what is written arrives, also without a network and after the app was killed, and counts as read once it was seen', async ({
  page,
  context,
  browser,
  demo,
}) => {
  const atWork = await technicianAtWork(browser, demo.url);
  await openCustomerApp(page);
  await openChat(page, technician.name);
  await write(page, '今晚能早半小时吗？');
  await openTab(atWork, '消息');
  const row = atWork.getByTestId('messagesInbox').getByRole('button').filter({ hasText: customer.name });
  // Has to be looked at before the chat is opened, because opening it is what makes the message
  // count as read.
  await expect(row.getByLabel('1 条未读消息')).toBeVisible();
  await openChat(atWork, customer.name);
  await expect(chat(atWork).getByText('今晚能早半小时吗？')).toBeInViewport();
  await write(atWork, '可以的');
  await expect(chat(page).getByText('可以的', { exact: true })).toBeInViewport();
  await test.step('whoever listens hears what arrives, and who wrote what', async () => {
    await expect(page.getByRole('status').filter({ hasText: '新消息：可以的' })).toHaveCount(1);
    // Both messages are looked for as one string. That checks the speaker of each and also that
    // the question stands directly before the answer.
    expect(await chat(atWork).ariaSnapshot()).toContain('对方：今晚能早半小时吗？ 我：可以的');
  });

  await test.step('an order above the chat hides what arrives', async () => {
    // Collects how far the customer's app reports having read, from here on. Reports from before
    // this listener aren't in it.
    const readThrough: number[] = [];
    page.on('request', (request) => {
      if (request.url().endsWith('/read')) readThrough.push(request.postDataJSON().afterSequence);
    });
    // The second of delay keeps the button busy long enough for aria-busy to be seen.
    demo.control.disturb('GET /account/conversations/*/orders/*/access', { delayMs: 1000 });
    await chat(page).getByText('头部舒压').last().click();
    await expect(chat(page).getByRole('button', { name: '立即查看' }).last()).toHaveAttribute(
      'aria-busy',
      'true',
    );
    await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible();
    await write(atWork, '我到楼下了');
    await expect(chat(atWork).getByText('我到楼下了')).toBeVisible();
    // The sequence by which the server knows the message. It is undefined until the message has
    // arrived, hence the poll before it is compared with anything.
    const written = () => {
      const all = demo.use(conversations).actions.messagesOf(customerId, technicianId);
      return all.find(({ content }) => content === '我到楼下了')?.sequence;
    };
    await expect.poll(written).toBeDefined();
    // That something doesn't happen can't be polled for. Half a second gives a wrong read report
    // the time to show up.
    await page.waitForTimeout(500);
    expect(readThrough).not.toContain(written());
    await page.goBack();
    await expect(chat(page).getByText('我到楼下了')).toBeInViewport();
    // The counterpart of the check above: with the order gone and the message in view, its
    // sequence has to be reported after all.
    await expect.poll(() => readThrough).toContain(written());
  });

  await test.step('nothing that was written gets lost, unless somebody signs out all the same', async () => {
    // From then on its code is there, also without a network.
    await page.goBack();
    await openSettings(page);
    await page.goBack();
    await openChat(page, technician.name);
    // Holds for the whole context, and so for pages opened in it later, until it is switched back.
    await context.setOffline(true);
    await write(page, '电梯在右手边');
    await expect(chat(page).getByText('电梯在右手边')).toBeInViewport();
    // It shows a moment before it is stored; the inbox only shows what is.
    await page.goBack();
    await expect(page.getByTestId('messagesInbox').getByText('电梯在右手边')).toBeVisible();
    await openSettings(page);
    await press(page, '退出登录');
    await expect(page.getByRole('dialog')).toContainText('还有没发出的消息，现在退出就会丢失。');
    // The dialog is left unanswered, so nobody has signed out. Closing the page stands for killing
    // the app, while the context keeps what it had stored.
    await page.close();
    await context.setOffline(false);
    // The network is back before this page opens, since the app itself has to load from the
    // server.
    const restarted = await context.newPage();
    await playPhone(restarted, scene);
    await restarted.goto('/');
    // There is no signIn here: the tabs can only appear if the session outlived the closed page.
    await expect(tabs(restarted)).toBeVisible();
    // Checked before the customer opens the chat again, so the start alone must have sent what was
    // waiting.
    await expect(chat(atWork).getByText('电梯在右手边')).toBeInViewport();
    await openChat(restarted, technician.name);
    // The stored message and the one that comes back from the server have to be shown as one.
    await expect(chat(restarted).getByText('电梯在右手边')).toHaveCount(1);
  });
});

test('a chat whose messages come late shows the newest, and doesn’t fetch all before them', async ({
  page,
  context,
  demo,
}) => {
  const { fill } = demo.use(conversations).actions;
  // fill returns the text of the last message it writes, which is what the screen is searched for.
  const newest = fill(technicianId, customerId, 1000);
  // Three seconds without events: the newest message has to appear although they are late.
  demo.control.disturb('GET /account/conversations/*/events', { delayMs: 3000 });
  await openCustomerApp(page);
  await openChat(page, technician.name);
  await expect(chat(page).getByText(newest, { exact: true })).toBeInViewport();
  // Time in which older pages would be fetched, if the list did that. Then it has to be lower than
  // 50 × 80 = 4000 pixels, which 1000 messages would exceed at little more than 4 pixels each.
  await page.waitForTimeout(500);
  // A page has 50 messages.
  expect(await chat(page).evaluate(({ scrollHeight }) => scrollHeight)).toBeLessThan(50 * 80);

  // The same after an absence, though something has waited below them all the time.
  await context.setOffline(true);
  // Without a network this stays at the lower end of the list as a message still to be sent, and
  // must not keep the list from moving on to newer ones.
  await write(page, '我先写一句');
  await expect(chat(page).getByText('我先写一句')).toBeInViewport();
  // Written while the customer is away: 300 messages are six pages of 50, so one page can't close
  // the gap.
  const next = fill(technicianId, customerId, 300);
  await context.setOffline(false);
  await expect(chat(page).getByText(next, { exact: true })).toBeInViewport();
});

test('conversations stand where they belong from their first picture on', async ({ page, demo }) => {
  // Hides the imported step of the same name within this test. This one writes straight into the
  // demo's conversations, without a screen.
  const { write } = demo.use(conversations).actions;
  for (const { accountId } of technicians.slice(0, 12)) write(accountId, customerId, '你好');
  // Comes before the app is opened, so that the first picture of the rows is noted too.
  await noteRows(page);
  await openCustomerApp(page);
  await openTab(page, '消息');
  const inbox = page.getByTestId('messagesInbox');
  // Waits until the inbox is filled down to this row; measured earlier, rows that don't exist yet
  // couldn't have moved.
  await expect(inbox.locator('[data-place="6"]')).toBeInViewport();
  // Zero means that no noted row has changed its place, so not even a small shift is accepted.
  expect(await farthestMove(inbox)).toBe(0);
});

test('a coupon, a service and an order lead from the chat to a visit', async ({ page, browser, demo }) => {
  const atWork = await technicianAtWork(browser, demo.url);
  await openCustomerApp(page);
  await openChat(page, technician.name);
  await openChat(atWork, customer.name);

  await attach(atWork, '优惠券');
  const offers = chat(page).getByRole('button', { name: '立即领取' });
  // One offer is in the chat before anything is sent. Waiting for it first makes the step from one
  // to two the work of the coupon sent next.
  await expect(offers).toHaveCount(1);
  await atWork.getByTestId('sendCoupon:gift-20').click();
  await expect(offers).toHaveCount(2);
  // Found by its test id, because its text changes from '立即领取' to '去使用' with the first click. The
  // locator is resolved anew at each use and would lose the button if it went by the name.
  const coupon = chat(page).getByTestId('couponGrantAction').last();
  await coupon.click();
  await expect(coupon).toHaveText('去使用');
  await expect(chat(atWork).getByText('用户已领取').last()).toBeInViewport();
  // The same button again: the first click took the coupon, this one leads to where it can be
  // used.
  await coupon.click();
  await on(page, 'workerDetail').getByRole('button', { name: /预约/ }).first().click();
  await expect(page.getByTestId('bookingCouponValue')).toContainText('-¥20');
  await page.goBack();
  // One step back, the booking no longer carries the coupon that the page before it had taken off
  // the price.
  await expect(page.getByTestId('bookingCouponValue')).toHaveCount(0);
  await page.goBack();

  await attach(atWork, '服务项目');
  await atWork
    .getByTestId(/^sendService:/)
    .first()
    .click();
  await chat(page).getByRole('button', { name: '去预约' }).last().click();
  await expect(page.getByTestId('bookingWorkerSelector')).toContainText(technician.name);
  await page.goBack();

  // The order is made in the demo directly and goes as far as 'pay', so the test needn't walk
  // through a booking.
  const orderId = demo.use(orderStories).actions.create({ service: 'head', until: 'pay' });
  await attach(page, '订单');
  await page.getByTestId(`sendOrder:${orderId}`).click();
  await expect(chat(atWork).getByText('待接单').last()).toBeInViewport();
  // Nothing is sent again after this. The card that is in the chat already has to change from
  // '待接单' to '待出发' on both sides.
  demo.use(orders).actions.take(orderId, 'accept');
  for (const side of [page, atWork]) await expect(chat(side).getByText('待出发').last()).toBeInViewport();
  await chat(atWork).getByRole('button', { name: '立即查看' }).last().click();
  await expect(atWork.getByRole('button', { name: '确认出发' })).toBeVisible();
});

test('pictures, videos and what was said are seen and heard by the other side', async ({
  page,
  browser,
  demo,
}) => {
  const atWork = await technicianAtWork(browser, demo.url);
  await openCustomerApp(page);
  await openChat(page, technician.name);
  await openChat(atWork, customer.name);

  await sendFiles(page, [
    { name: 'cake.webp', mimeType: 'image/webp', buffer: readFileSync('demo/media/posts/cake.webp') },
    { name: 'clip.webm', mimeType: 'video/webm', buffer: readFileSync('demo/media/chats/foot-bath.webm') },
  ]);
  const video = chat(atWork).getByRole('button', { name: '播放视频' }).last();
  await expect(video).toBeInViewport();
  // The phone rings in the moment in which it begins.
  await atWork.evaluate(() => {
    // Replaces play for a single call. The original is put back first, so this.play() inside is
    // the real one and doesn't call itself. Pausing at once makes the browser reject the promise
    // that play returned, as it does when something interrupts a start.
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      HTMLMediaElement.prototype.play = play;
      const playing = this.play();
      this.pause();
      return playing;
    };
  });
  await video.click();
  const player = atWork.locator('video');
  // The interrupted start must leave a player that can still be started by hand.
  await atWork.getByTestId('conversationVideoPlayPause').click();
  await expect(player).toHaveJSProperty('paused', false);
  // An app in the background has to stop its video; without this the sound would go on behind
  // another app.
  await atWork.evaluate(() => window.__host?.set({ lifecycle: 'paused' }));
  await expect(player).toHaveJSProperty('paused', true);
  await atWork.evaluate(() => window.__host?.set({ lifecycle: 'resumed' }));
  await atWork.goBack();
  const picture = chat(atWork).getByTestId('chatImage').last();
  // 720 is the width of the whole picture. The test below gets 320 while the file itself can't be
  // fetched.
  await expect(picture.locator('img').last()).toHaveJSProperty('naturalWidth', 720);
  await picture.click();
  await expect(atWork.locator('[data-route="image-viewer"] img').first()).toBeVisible();
  const hand = await Hand.on(atWork);
  // Held down without letting go: the button has to appear during the long press, before hand.up.
  await hand.down({ x: 180, y: 400 });
  await expect(atWork.getByRole('button', { name: '保存到相册' })).toBeVisible();
  await hand.up();
  await press(atWork, '保存到相册');
  await expect(atWork.getByTestId('toast')).toHaveText('已保存到相册');
  await atWork.goBack();

  await page.getByTestId('chatComposerVoiceMode').click();
  // boundingBox gives null for an element that isn't visible, hence the zeros. The offset of 60
  // and 20 pixels puts the pointer inside the button.
  const button = await page.getByTestId('chatComposerHoldToTalk').boundingBox();
  await page.mouse.move((button?.x ?? 0) + 60, (button?.y ?? 0) + 20);
  await page.mouse.down();
  // The app leaves the foreground while the button is held. The recording has to end there, and
  // letting go afterwards must not send it.
  await page.evaluate(() => window.__host?.set({ lifecycle: 'paused' }));
  await page.mouse.up();
  await page.evaluate(() => window.__host?.set({ lifecycle: 'resumed' }));
  await expect(page.getByTestId('toast')).toHaveText('录音已中断，请重新录制');
  // The pointer hasn't moved since the first attempt, so it is still on the button.
  await page.mouse.down();
  // Leaves 0.4 seconds above the two that are expected below.
  await page.waitForTimeout(2_400);
  await page.mouse.up();
  const newest = () => demo.use(conversations).actions.messagesOf(customerId, technicianId).at(-1);
  await expect.poll(() => newest()?.type).toBe('AUDIO');
  const seconds = newest()?.payload?.durationSeconds;
  // A busy machine lets go of the button late.
  expect(seconds).toBeGreaterThanOrEqual(2);
  await chat(atWork).getByTestId('chatVoiceContent').last().click();
  // The label has to name the same seconds as the stored message, so the length is compared from
  // the recording to the other side's player.
  await expect(atWork.getByRole('button', { name: `正在播放，${seconds}秒语音` })).toBeVisible();
});

test('a phone without any room left shows a picture all the same, and says why nothing new appears', async ({
  page,
  browser,
  demo,
}) => {
  const atWork = await technicianAtWork(browser, demo.url);
  await openCustomerApp(page);
  await openChat(page, technician.name);
  await openChat(atWork, customer.name);
  const file = '**/messages/*/file*';
  // With the file out of reach she has the small version alone, which is 320 wide.
  await atWork.route(file, (route) => route.abort());
  await sendFiles(page, 'demo/media/posts/cake.webp');
  const picture = chat(atWork).getByTestId('chatImage').last();
  await expect(picture.locator('img').last()).toHaveJSProperty('naturalWidth', 320);
  // The quota can be set through the protocol of Chromium's developer tools, so this test needs
  // that browser.
  const phone = await atWork.context().newCDPSession(atWork);
  // A quota of one byte means that nothing more can be stored for this origin from here on.
  await phone.send('Storage.overrideQuotaForOrigin', { origin: demo.url, quotaSize: 1 });
  // The file can be fetched again but not kept. It still has to open at its full width of 720.
  await atWork.unroute(file);
  await picture.click();
  const opened = atWork.locator('[data-route="image-viewer"] img').first();
  await expect(opened).toHaveJSProperty('naturalWidth', 720);
  await atWork.goBack();
  // More than fits into what the database has taken already.
  demo.use(conversations).actions.fill(customerId, technicianId, 1000);
  // In the background the failure has to be held back; the notice comes once the app is in front
  // again.
  await atWork.evaluate(() => window.__host?.set({ lifecycle: 'paused' }));
  await write(page, '到楼下了');
  await atWork.waitForTimeout(1_000);
  await expect(atWork.getByTestId('toast'), 'nobody would read it').toHaveCount(0);
  await atWork.evaluate(() => window.__host?.set({ lifecycle: 'resumed' }));
  await expect(atWork.getByTestId('toast')).toHaveText('存储空间不足，请清理手机空间后重试');
  // The notice has to be gone before the next message, or the last check would find this one
  // instead of a second.
  await expect(atWork.getByTestId('toast')).toHaveCount(0);
  await write(page, '开一下门');
  await atWork.waitForTimeout(1_000);
  await expect(atWork.getByTestId('toast'), 'it was told once').toHaveCount(0);
});

test('what is still being made ready when the app is killed is sent by its next start', async ({
  page,
  demo,
}) => {
  await openCustomerApp(page);
  await openChat(page, technician.name);
  const { messagesOf } = demo.use(conversations).actions;
  const sent = () => messagesOf(customerId, technicianId).map(({ type }) => type);
  // The chat has messages from the start, so what this test sends is counted from here.
  const before = sent().length;
  // Comes before the files are chosen. Otherwise their preparation could finish, and nothing would
  // be left for the next start.
  await letWorkHang(page);
  await sendFiles(page, [
    'demo/media/posts/cake.webp',
    'demo/media/posts/cat.webp',
    'demo/media/chats/foot-bath.webm',
  ]);
  await page.getByTestId('chatComposerVoiceMode').click();
  await page.getByTestId('chatComposerHoldToTalk').hover();
  await page.mouse.down();
  await page.waitForTimeout(2_400);
  await page.mouse.up();
  // The video may have its cover already.
  await expect.poll(() => countFiles(page, /\/outgoing_(?!.*-cover)/)).toBe(4);
  // By now the two pictures, the video and the recording are stored as four files; covers aren't
  // counted. This switches the composer back from voice to text.
  await page.getByTestId('chatComposerVoiceMode').click();
  await write(page, '照片都在这里');
  await expect(chat(page).getByText('照片都在这里')).toBeInViewport();
  await page.goBack();
  await expect(page.getByTestId('messagesInbox').getByText('照片都在这里')).toBeVisible();
  // The text needs no preparation, yet it has to wait behind the files chosen before it.
  expect(sent()).toHaveLength(before);
  await page.reload();
  // Comparing the whole list checks the order of choosing and that nothing goes out twice. It
  // starts at before, so older messages don't count.
  await expect
    .poll(() => sent().slice(before), { timeout: 30_000 })
    .toEqual(['IMAGE', 'IMAGE', 'VIDEO', 'AUDIO', 'TEXT']);
});

test('pictures that wait for the network can be seen, and told apart', async ({ page, context }) => {
  await openCustomerApp(page);
  // No pictures have been sent there before.
  await openChat(page, '顾清和');
  const choose = async (...names: string[]) => {
    await sendFiles(
      page,
      names.map((name) => `demo/media/posts/${name}.webp`),
    );
  };
  const pictures = chat(page).getByTestId('chatImage');
  await choose('cake');
  await expect(pictures).toHaveCount(1);
  // The panel with the button has closed: whoever listens is in the chat again.
  await expect(page.getByRole('group', { name: '顾清和' })).toBeFocused();
  await context.setOffline(true);
  // Chosen offline, with one picture twice: 1 + 3 = 4. Neither the two cats nor the new cake and
  // the earlier one may be taken for the same message.
  await choose('cat', 'cake', 'cat');
  await expect(pictures).toHaveCount(4);
});

test('a picture that goes up slowly isn’t begun anew whenever the socket comes back', async ({
  page,
  demo,
}) => {
  // Installed before the page loads, so that the timers the app sets are ones this clock can move.
  await page.clock.install();
  await openCustomerApp(page);
  await openChat(page, technician.name);
  const uploads: string[] = [];
  // The handler notes the address and neither continues nor answers, so the upload hangs for the
  // rest of the test.
  await page.route(/\/messages\/image/, (route) => void uploads.push(route.request().url()));
  await sendFiles(page, 'demo/media/posts/cake.webp');
  await expect.poll(() => uploads).toHaveLength(1);
  // Listens before the connection is cut; a quick reconnect could otherwise be over before anybody
  // waits for it.
  const greeted = page.waitForEvent('websocket');
  demo.use(realtime).actions.loseConnections();
  await greeted;
  // Lets forty seconds of the page's timers pass at once. The real wait after it gives a second
  // upload time to leave the browser.
  await page.clock.runFor(40_000);
  await page.waitForTimeout(4_000);
  expect(uploads).toHaveLength(1);
});

test('what hangs on a dead connection holds up no text once there is a network again', async ({
  page,
  demo,
}) => {
  await openCustomerApp(page);
  await openChat(page, technician.name);
  const { messagesOf } = demo.use(conversations).actions;
  const video = readFileSync('demo/media/chats/foot-bath.webm');
  const uploads = [
    ['messages/image', 'cake.webp', readFileSync('demo/media/posts/cake.webp')],
    ['messages/video', 'short.webm', video],
    // So large that it goes up in parts.
    ['uploads/*/parts/1', 'long.webm', Buffer.concat([video, Buffer.alloc(5 * 1024 * 1024)])],
  ] as const;
  for (const [request, name, buffer] of uploads) {
    const pattern = `POST /account/conversations/*/${request}` as const;
    // Counted before sending, so that the poll below waits for this upload and no earlier one.
    const before = demo.control.requests(pattern).length;
    // Ten minutes, far longer than the polls below wait, so the text can't owe its arrival to the
    // upload ending.
    demo.control.disturb(pattern, { delayMs: 600_000 });
    const mimeType = name.endsWith('webp') ? 'image/webp' : 'video/webm';
    await sendFiles(page, { name, mimeType, buffer });
    // The upload has to be hanging at the server before the text is written; otherwise there would
    // be nothing for the text to overtake.
    await expect.poll(() => demo.control.requests(pattern).length).toBeGreaterThan(before);
    await write(page, `${name} 收到了吗`);
    await page.evaluate(() => window.__host?.event('cn.kestrafe.customer/network_recovery', null));
    // The last message at the server has to be the text while the file before it is still on its
    // way.
    await expect
      .poll(() => messagesOf(customerId, technicianId).at(-1)?.content, { timeout: 15_000 })
      .toBe(`${name} 收到了吗`);
  }
});

test('whoever deletes a chat ends what was still being made ready for it', async ({ page, demo }) => {
  await openCustomerApp(page);
  await openChat(page, technician.name);
  const { messagesOf } = demo.use(conversations).actions;
  const before = messagesOf(customerId, technicianId).length;
  await letWorkHang(page);
  await sendFiles(page, ['demo/media/posts/cake.webp', 'demo/media/chats/foot-bath.webm']);
  // Both states have to be there before the chat is deleted: a picture in preparation, and
  // something waiting for its turn.
  await expect(chat(page).getByLabel('正在准备图片')).toBeInViewport();
  await expect(chat(page).getByText('等待发送')).toBeInViewport();
  await page.goBack();
  const remove = page.getByRole('button', { name: `删除与${technician.name}的聊天` });
  // press focuses the button and sends the key, without the checks a click makes on whether the
  // pointer can reach it.
  await remove.press('Enter');
  await press(page, '确认删除');
  await expect(remove).toHaveCount(0);
  // The next start is when stored leftovers would be sent, so deleting has to hold beyond it.
  await page.reload();
  await openTab(page, '消息');
  await expect(page.getByTestId('messagesInbox')).toBeVisible();
  await page.waitForTimeout(4_000);
  expect(messagesOf(customerId, technicianId)).toHaveLength(before);
  await expect(remove).toHaveCount(0);
});

test('a video that is chosen too late is nobody else’s message', async ({ page, demo }) => {
  await openCustomerApp(page);
  await openChat(page, technician.name);
  const opening = page.waitForEvent('filechooser');
  await attach(page, '相册');
  // The chooser stays usable after the chat and the account have changed. That is how a choice can
  // arrive too late.
  const album = await opening;
  await page.goBack();
  await signOut(page);
  // She has the same chat, on the same phone.
  await signIn(page, technician);
  await openChat(page, customer.name);
  const { messagesOf } = demo.use(conversations).actions;
  const before = messagesOf(customerId, technicianId).length;
  // The file is given to the chooser that the customer opened, while the technician is signed in.
  await album.setFiles('demo/media/chats/foot-bath.webm');
  await write(page, '我到楼下了');
  // One new message is expected, the text. Had the video gone out as well, there would be two.
  await expect.poll(() => messagesOf(customerId, technicianId).slice(before)).toHaveLength(1);
  await expect(chat(page).getByRole('button', { name: '播放视频' })).toHaveCount(0);
});

test('nobody writes to somebody they have blocked, until they unblock them', async ({ page }) => {
  await openCustomerApp(page);
  const relationship = '**/relationship';
  // The promise's resolve serves as the handler, so the request is held and its route becomes the
  // value. Until continue is called, the app doesn't know whether the other is blocked.
  const asked = new Promise<Route>((hold) => page.route(relationship, hold));
  await openChat(page, technician.name);
  const more = page.getByTestId('chatMoreButton');
  const block = page.getByRole('menuitem', { name: '拉黑' });
  await more.click();
  await block.click();
  await expect(block).toBeHidden();
  // The first choice waits for the answer. Meanwhile the entry is disabled, so it can't be made a
  // second time.
  await more.click();
  await expect(block).toBeDisabled();
  await page.goBack();
  // With the answer the earlier choice goes on by itself: the confirmation appears without another
  // click in the menu.
  await (await asked).continue();
  await press(page, '确认拉黑');
  const notice = page.getByText('你已拉黑对方，无法发送普通消息');
  await expect(notice).toBeVisible();
  await expect(page.getByTestId('chatComposerInput')).toBeHidden();

  // Whether they are blocked can't be read at first. The menu asks again.
  await page.unroute(relationship);
  await page.route(relationship, (route) => route.abort());
  await page.reload();
  // Awaited from before the chat is opened, as the request may fail right away. Once it has, the
  // hidden notice is a result and not just early.
  const failure = page.waitForEvent('requestfailed', (request) => request.url().endsWith('/relationship'));
  await openChat(page, technician.name);
  await failure;
  await expect(notice).toBeHidden();
  await page.unroute(relationship);
  await more.click();
  await page.getByRole('menuitem', { name: '取消拉黑' }).click();
  // The menu's entry and the confirmation share this name; they are told apart by their roles,
  // menuitem and button.
  await press(page, '取消拉黑');
  await write(page, '明天见');
  await expect(chat(page).getByText('明天见')).toBeInViewport();
});

test('a double tap on the emoji sends nothing that is still being written', async ({ page }) => {
  await openCustomerApp(page);
  await openChat(page, technician.name);
  await page.getByTestId('chatComposerInput').fill('我想改到');
  await doubleTap(page.getByTestId('chatComposerEmoji'));
  await write(page, '我想改到周六');
  // getByText also matches parts of a text. Had the double tap sent the unfinished words, there
  // would be two matches, and the check would fail.
  await expect(chat(page).getByText('我想改到')).toHaveText('我想改到周六');
});

test('on a small phone with large letters the keyboard hides nothing that somebody reads', async ({
  page,
}) => {
  await page.setViewportSize({ width: 320, height: 640 });
  await playPhone(page, { ...scene, textScale: 2, safeArea: { top: 32, bottom: 24 } });
  await page.goto('/');
  await signIn(page, customer);
  await openChat(page, technician.name);
  const newest = chat(page).getByTestId('couponGrantAction').last();
  // A ratio of 1 asks for the whole button, where one visible pixel would do otherwise.
  await expect(newest).toBeInViewport({ ratio: 1 });
  await page.getByTestId('chatComposerInput').focus();
  await page.evaluate(() => window.__host?.set({ keyboardInset: 260 }));
  await expect(newest).toBeInViewport({ ratio: 1 });
  const field = await page.getByTestId('chatComposerInput').boundingBox();
  // The keyboard takes 260 of 640 pixels, so the lower edge of the field may be at 380 at most.
  expect((field?.y ?? 0) + (field?.height ?? 0)).toBeLessThanOrEqual(640 - 260);
  await write(page, '好的，我把客厅收拾一下，灯也打开');
  await expect(chat(page).getByText('灯也打开')).toBeInViewport({ ratio: 1 });
  await page.evaluate(() => window.__host?.set({ keyboardInset: 0 }));
  await page.getByTestId('chatComposerMore').click();
  await expect(page.getByRole('button', { name: '相册' })).toBeInViewport({ ratio: 1 });
  await expect(chat(page).getByText('灯也打开')).toBeInViewport({ ratio: 1 });

  // Nothing is wider than the screen, up to the first message.
  const widest = () =>
    chat(page).evaluate((list) =>
      Math.max(...[...list.querySelectorAll('*')].map((part) => part.getBoundingClientRect().right)),
    );
  // Goes up 300 pixels at a time and measures at each stop, because the list may add older
  // messages on the way. A part that begins at 300 and is 40 wide ends at 340, beyond the 320 of
  // the screen.
  while (!(await chat(page).getByText('需要准备什么吗').isVisible())) {
    expect(await widest()).toBeLessThanOrEqual(320);
    await chat(page).evaluate((list) => list.scrollBy(0, -300));
    await page.waitForTimeout(50);
  }
});
