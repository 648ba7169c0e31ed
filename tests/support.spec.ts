/*
 * Plays the customer's support chat from both ends: the page is the customer, while the actions of
 * `supportChat` write as the staff and read what the backend has stored. Every test starts signed
 * in as `customer`, and most of them compare the screen with `postsOf`, so that a message lost or
 * doubled on either side is noticed. Disturbances and the offline switch are set just before the
 * action they are meant for. The steps inside a test build on each other: posts pile up, and later
 * counts and lists include those of earlier steps.
 */
import type { Page } from '@playwright/test';
import { samplePhoto } from '#demo/areas/incidents.ts';
import { supportChat } from '#demo/areas/support-chat.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import {
  countFiles,
  inHangzhou,
  letWorkHang,
  on,
  openTab,
  playPhone,
  sendFiles,
  signIn,
  signOut,
  tabs,
  write,
} from './steps.ts';

const [customer, otherCustomer] = people;
const accountId = accountIdOf(customer);

// This is the browser's own permission. The played phone has its own setting for the microphone,
// granted in `beforeEach`.
test.use({ permissions: ['microphone'] });

const chat = (page: Page) => on(page, 'supportChat');
const messages = (page: Page) => page.getByTestId('supportMessages');

/**
 * Needs a screen that shows the tabs, so a chat that is open must be left first.
 */
async function openChat(page: Page) {
  await openTab(page, '我的');
  await page.getByTestId('customerSupportChatTool').click();
  await expect(chat(page).getByRole('heading', { level: 1 })).toBeVisible();
}

/**
 * Waits until the chat is gone from the document, so that what follows neither finds its elements
 * nor counts as happening while it shows.
 */
async function leaveChat(page: Page) {
  await page.goBack();
  await expect(chat(page)).toHaveCount(0);
}

test.beforeEach(async ({ page, open, demo }) => {
  demo.control.takeOver();
  // The spread is shallow: this `permissions` replaces the one of `inHangzhou` as a whole, which
  // is why the location is granted again here.
  await playPhone(page, { ...inHangzhou, permissions: { location: 'granted', microphone: 'granted' } });
  await open();
  await signIn(page, customer);
});

test('a question with a picture and a voice is answered by the staff', async ({ page, demo }) => {
  const { answer, postsOf, readThrough } = demo.use(supportChat).actions;
  await openChat(page);
  await write(page, '精油漏在包里了，怎么办？');
  await expect(messages(page).getByText('精油漏在包里了，怎么办？')).toBeVisible();

  await test.step('a picture from the album', async () => {
    const { bytes, type: mimeType } = samplePhoto;
    await sendFiles(page, { name: '包.gif', mimeType, buffer: Buffer.from(bytes) });
    await expect(page.getByTestId('supportImage').locator('img')).toHaveJSProperty('complete', true);
    // Polled, because the picture shows in the chat independently of when its upload ends. The
    // list holds all posts so far, so it also shows that the text went out once.
    await expect.poll(() => postsOf(accountId).map(({ type }) => type)).toEqual(['TEXT', 'IMAGE']);
  });

  await test.step('a voice', async () => {
    await chat(page).getByTestId('chatComposerVoiceMode').click();
    const box = await page.getByTestId('chatComposerHoldToTalk').boundingBox();
    // A point inside the button, 60 to the right of its corner and 20 below. The mouse is used
    // directly because the button has to stay pressed while the voice is recorded.
    await page.mouse.move((box?.x ?? 0) + 60, (box?.y ?? 0) + 20);
    await page.mouse.down();
    // Held well beyond the one second that is checked below, which leaves room for a recorder that
    // starts late.
    await page.waitForTimeout(2_500);
    await page.mouse.up();
    await expect.poll(() => postsOf(accountId).at(-1)?.type).toBe('AUDIO');
    // With no payload both values are undefined, and the two checks below fail on them instead of
    // this line throwing.
    const { mimeType, durationSeconds } = postsOf(accountId).at(-1)?.payload ?? {};
    expect(String(mimeType)).toContain('audio/ogg');
    expect(Number(durationSeconds)).toBeGreaterThanOrEqual(1);
    await page.getByTestId('chatVoiceContent').click();
    await expect(page.getByRole('button', { name: /^正在播放/ })).toBeVisible();
  });

  await test.step('a video, which holds up nothing while it is on its way', async () => {
    // A thousand zero bytes are no video, whatever the name says. The app has to tell the
    // customer, and nothing of it reaches the backend, as the count of posts further down shows.
    await sendFiles(page, { name: '坏了.mp4', mimeType: 'video/mp4', buffer: Buffer.alloc(1000) });
    await expect(messages(page).getByText('视频无法读取，请重新选择')).toBeVisible();
    // Four seconds on the way give the text below time to overtake the video.
    demo.control.disturb('POST /customer/support-chat/*/media', { delayMs: 4_000 });
    await sendFiles(page, 'demo/media/chats/foot-bath.webm');
    await expect(messages(page).getByText('上传中')).toBeVisible();
    // The step before left the composer in voice mode; this switches it back to text.
    await chat(page).getByTestId('chatComposerVoiceMode').click();
    await write(page, '就是这个包');
    await expect.poll(() => postsOf(accountId).at(-1)?.type).toBe('TEXT');
    // The text was written after the video but is stored before it: first TEXT is the last post,
    // then VIDEO takes its place.
    await expect
      .poll(() => postsOf(accountId).at(-1))
      .toMatchObject({ type: 'VIDEO', payload: { durationSeconds: 5 } });
    await expect(messages(page).getByText('上传中')).toHaveCount(0);
  });

  await test.step('the answer comes by itself, and counts as read only while the chat shows', async () => {
    answer(accountId, '看到了，我们赔你一个新的。说明在www.lanqihui.cn/help。');
    await expect(messages(page).getByText('看到了，我们赔你一个新的')).toBeVisible();
    // The address in the answer is followed directly by a Chinese full stop. The exact name makes
    // sure that the link ends before it.
    await expect(
      messages(page).getByRole('link', { name: 'www.lanqihui.cn/help', exact: true }),
    ).toBeVisible();
    await expect(chat(page).getByRole('heading')).toHaveText('客服 · 小栖');
    // Six posts so far: text, picture, voice, text, video and this answer. The broken video adds
    // none.
    await expect.poll(() => readThrough(accountId)).toBe(6);
    await leaveChat(page);
    answer(accountId, '地址发我一下？');
    await openTab(page, '消息');
    const entry = page.getByTestId('supportChatEntry');
    await expect(entry).toContainText('地址发我一下？');
    await expect(entry).toContainText('1');
    // The seventh post has arrived, as the entry shows, but the mark stays at 6 because the chat
    // wasn't open.
    expect(readThrough(accountId)).toBe(6);
  });

  await test.step('a technician is recommended for the place that the customer sends', async () => {
    answer(accountId, { type: 'LOCATION_REQUEST', content: '[邀请发送位置]' });
    // Its notification opens the chat, though the network hangs.
    demo.control.disturb('GET /customer/support-chat', { delayMs: 15_000 });
    // The id of the conversation is taken from a request the app made earlier. A path like
    // `/customer/support-chat/ID/messages` splits into an empty part, `customer`, `support-chat`
    // and `ID`, so the id has index 3.
    const [{ path } = { path: '' }] = demo.control.requests('GET /customer/support-chat/*/messages');
    // `void` drops what `push` returns; otherwise `evaluate` would wait for it if it is a promise,
    // and the chat's request is being delayed.
    await page.evaluate(
      (supportConversationId) =>
        void window.__host?.push({ type: 'SUPPORT_MESSAGE', supportConversationId }, 'opened'),
      path.split('/')[3],
    );
    await messages(page).getByRole('button', { name: '选择服务地址' }).click();
    await page.getByText('文新家园 5 幢').first().click();
    await expect(messages(page).getByRole('button', { name: '查看位置' })).toBeVisible();
    await expect
      .poll(() => postsOf(accountId).at(-1))
      .toMatchObject({ type: 'LOCATION', content: '文新家园 5 幢' });
  });
});

test('whatever becomes of an answer, a message stands there once and is not lost', async ({ page, demo }) => {
  const { postsOf } = demo.use(supportChat).actions;
  // Everything that the backend has stored for this customer, in order. A message sent twice would
  // stand here twice, which the exact comparisons below would notice.
  const sent = () => postsOf(accountId).map(({ content }) => content);
  await openChat(page);

  await test.step('the answer is lost: one bubble, and nothing to retry', async () => {
    // The backend stores the message, but the app doesn't hear of it. If the app sends it again,
    // that must not make a second post.
    demo.control.disturb('POST /customer/support-chat/*/messages', { lose: 'answer' });
    await write(page, '在吗？');
    await expect.poll(sent).toEqual(['在吗？']);
    await write(page, '我想改时间');
    await expect.poll(sent).toEqual(['在吗？', '我想改时间']);
    await expect(messages(page).getByText('在吗？')).toHaveCount(1);
    await expect(page.getByText('重试')).toHaveCount(0);
  });

  await test.step('refused, it waits for the customer, also after a restart of the app', async () => {
    demo.control.disturb('POST /customer/support-chat/*/messages', {
      refuse: { status: 422, code: 'BUSY', message: '客服系统维护中' },
    });
    const said = page.getByRole('log').getByText('没有发出：明天下午四点可以吗？');
    // Begun before the message is written, so that an announcement that soon disappears isn't
    // missed. `attached` is enough, as text meant for screen readers needn't be visible.
    const isHeard = said.waitFor({ state: 'attached' });
    await write(page, '明天下午四点可以吗？');
    await expect(messages(page).getByText('客服系统维护中')).toBeVisible();
    await isHeard;

    // Set anew for the second message: the first refusal is used up by then, and so is this one
    // when the customer sends again after the restart.
    demo.control.disturb('POST /customer/support-chat/*/messages', {
      refuse: { status: 422, code: 'BUSY', message: '写得太多了' },
    });
    await write(page, '算了');
    await expect(messages(page).getByText('写得太多了')).toBeVisible();
    await messages(page).getByText('算了').click({ button: 'right' });
    await page.getByRole('button', { name: '删除消息' }).click();
    await expect(messages(page).getByText('算了')).toHaveCount(0);
    // From here on only what the phone has kept can bring the refused message back, since the
    // backend never stored it.
    await page.reload();
    await expect(tabs(page)).toBeVisible({ timeout: 20_000 });
    await openChat(page);
    // A click fails when its locator fits two buttons, so this also shows that the deleted message
    // didn't come back with the restart.
    await messages(page).getByRole('button', { name: '重新发送消息' }).click();
    await expect.poll(sent).toEqual(['在吗？', '我想改时间', '明天下午四点可以吗？']);
    await expect(messages(page).getByText('客服系统维护中')).toHaveCount(0);
    await expect(messages(page).getByText('明天下午四点可以吗？')).toHaveCount(1);
  });

  await test.step('written without a network, it goes by itself once there is one', async () => {
    await page.context().setOffline(true);
    await write(page, '我在电梯里');
    await expect(messages(page).getByText('重试', { exact: true })).toBeVisible();
    await page.context().setOffline(false);
    // Nothing was pressed in between: the return of the network alone sends it.
    await expect.poll(sent).toContain('我在电梯里');
    await expect(messages(page).getByText('重试')).toHaveCount(0);
  });

  await test.step('so does what was written in a chat that was left since', async () => {
    await page.context().setOffline(true);
    await write(page, '还在电梯里');
    await expect(messages(page).getByText('重试', { exact: true })).toBeVisible();
    // Left before the network is back, so the sending can't depend on the open chat.
    await leaveChat(page);
    await page.context().setOffline(false);
    await expect.poll(sent).toContain('还在电梯里');
    await openChat(page);
    await expect(messages(page).getByText('重试')).toHaveCount(0);
  });

  await test.step('so do pictures that are still being made smaller when the app is killed', async () => {
    // Workers made from now on never answer, so the pictures stay at being made smaller. The
    // replacement lives in this document only: after the reload the real worker is there again and
    // can finish.
    await letWorkHang(page);
    await sendFiles(page, ['demo/media/posts/cake.webp', 'demo/media/posts/cat.webp']);
    await expect(messages(page).getByText('上传中')).toHaveCount(2);
    // Both pictures have to be whole files on the phone before the reload. Without this wait the
    // app could be killed before it had saved them, and nothing would be left to send.
    await expect.poll(() => countFiles(page, /\/support-chat\/.*\/outbox\//)).toBe(2);
    await page.reload();
    await expect(tabs(page)).toBeVisible({ timeout: 20_000 });
    const pictures = () => postsOf(accountId).filter(({ type }) => type === 'IMAGE').length;
    // The chat is still closed here, so it is the start of the app that sends them.
    await expect.poll(pictures, { timeout: 20_000 }).toBe(2);
    await openChat(page);
    await expect(messages(page).getByTestId('supportImage')).toHaveCount(2);
  });

  await test.step('the app is closed in the middle: the next start sends it', async () => {
    // The request is held for three seconds and then lost. The reload falls into that time, and
    // the backend has nothing, so only a copy kept on the phone can be sent by the next start.
    demo.control.disturb('POST /customer/support-chat/*/messages', { delayMs: 3_000, lose: 'request' });
    await write(page, '那就这样定');
    await expect(messages(page).getByText('那就这样定')).toBeVisible();
    await page.reload();
    await expect(tabs(page)).toBeVisible({ timeout: 20_000 });
    await openChat(page);
    await expect.poll(sent, { timeout: 20_000 }).toContain('那就这样定');
    await expect(messages(page).getByText('那就这样定')).toHaveCount(1);
  });

  await test.step('pictures that wait for the network can be seen', async () => {
    const pictures = messages(page).getByTestId('supportImage');
    // Earlier steps left pictures in the chat, so the two new ones are counted on top of them:
    // with 2 before, 4 are expected.
    const before = await pictures.count();
    await page.context().setOffline(true);
    await sendFiles(page, ['demo/media/posts/cat.webp', 'demo/media/posts/cake.webp']);
    await expect(pictures).toHaveCount(before + 2);
    await page.context().setOffline(false);
    await expect(messages(page).getByText('重试')).toHaveCount(0);
  });
});

test('the staff learns where the customer wants to be visited, also after a failure', async ({
  page,
  demo,
}) => {
  const { postsOf } = demo.use(supportChat).actions;
  await page.getByText('武林广场').first().click();
  await page.getByText('文新家园').first().click();
  // Set before the chat opens, because opening it is what makes the app send the chosen address.
  demo.control.disturb('POST /customer/support-chat/*/location', {
    refuse: { status: 422, code: 'BUSY', message: '客服系统维护中' },
  });
  await openChat(page);
  await expect(page.getByText('服务地址同步失败')).toBeVisible();
  const field = chat(page).getByTestId('chatComposerInput');
  await field.fill('算了');
  await leaveChat(page);

  await test.step('a chat that the backend refuses says why, and loses nothing that was written in it', async () => {
    // The two seconds before the refusal leave time to type into the chat while it is still
    // loading.
    demo.control.disturb('POST /customer/support-chat', {
      delayMs: 2_000,
      refuse: { status: 403, code: 'FORBIDDEN', message: '客服暂不可用' },
    });
    // `field` is looked up anew at each use, so from here on it means the input of the chat opened
    // now, not of the one that was left.
    await openChat(page);
    await expect(field).toHaveValue('');
    await field.fill('我想问');
    await expect(chat(page).getByText('客服暂不可用')).toBeVisible();
    await chat(page).getByRole('button', { name: '重新加载' }).click();
    await expect(field).toHaveValue('我想问');
  });

  // A list matches only one of the same length. So the address arrived exactly once in spite of
  // the failure, and neither of the unsent texts was posted.
  await expect
    .poll(() => postsOf(accountId))
    .toMatchObject([{ type: 'LOCATION', content: '文新家园 5 幢', payload: { automatic: true } }]);
  await expect(page.getByText('服务地址同步失败')).toHaveCount(0);
  await expect(messages(page), 'what the app shares by itself is no message').toHaveText('');
});

test('earlier messages can be read without a network', async ({ page, demo }) => {
  await openChat(page);
  for (let line = 1; line <= 60; line += 1) demo.use(supportChat).actions.answer(accountId, `第 ${line} 条`);
  await expect(messages(page).getByText('第 60 条')).toBeVisible();
  await page.context().setOffline(true);
  await expect(page.getByText('网络连接失败')).toBeVisible();
  // The wheel turns whatever lies under the mouse, so the mouse has to be over the list first.
  await messages(page).hover();
  await page.mouse.wheel(0, -10_000);
  // Sixty answers were written and the list reaches back to the 11th, so it holds the last 50,
  // from 11 to 60. The scroll of 10,000 pixels is meant to reach its top in one go.
  await expect(messages(page).getByText('第 11 条')).toBeInViewport();
  // Still offline, so the 10th and older ones can only come from the phone.
  await messages(page).getByRole('button', { name: '加载更早消息' }).click();
  await expect(messages(page).getByText('第 10 条')).toBeAttached();
});

test('the next person on this phone sees nothing of the chat', async ({ page, demo }) => {
  const { answer } = demo.use(supportChat).actions;
  await openChat(page);
  await write(page, '我的地址是文新家园');
  answer(accountId, '好的，已记下');
  // Once the answer shows, this phone has both sides of the talk, and there is something that the
  // next person could see.
  await expect(messages(page).getByText('好的，已记下')).toBeVisible();
  await leaveChat(page);
  await signOut(page);
  await signIn(page, otherCustomer);
  await openTab(page, '消息');
  await expect(page.getByTestId('supportChatEntry')).toContainText('点击联系客服');
  await page.getByTestId('supportChatEntry').click();
  await expect(messages(page)).toBeVisible();
  answer(accountIdOf(otherCustomer), '您好');
  // Waits for a message of the second person's own chat, so that the check for the first one's
  // text isn't made on a list that is still empty.
  await expect(messages(page).getByText('您好')).toBeVisible();
  await expect(page.getByText('我的地址是文新家园')).toHaveCount(0);
  await leaveChat(page);

  await test.step('back again, the first one finds what is new', async () => {
    await signOut(page);
    // Written while nobody is signed in, so it can't have reached the first customer's chat as it
    // was written.
    answer(accountId, '还有别的需要吗？');
    await signIn(page, customer);
    await openChat(page);
    await expect(messages(page).getByText('还有别的需要吗？')).toBeVisible();
    // Signing in again brings the new answer but not the customer's own text from before the
    // sign-out.
    await expect(messages(page).getByText('我的地址是文新家园')).toHaveCount(0);
  });
});
