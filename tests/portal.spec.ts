/*
 * Follows a signed-in customer through the support side of the app: disputes, feedback, reports
 * and notices from the platform. The demo server plays the other side, so a test switches between
 * clicking in the page and calling demo actions that answer, decide or notify. Several tests
 * disturb a request and then count what reached the server, to show that nothing is sent twice or
 * lost silently. Each test begins signed in, with the demo taken over and the phone set up before
 * the app opens.
 */
import type { Page } from '@playwright/test';
import { afterSales } from '#demo/areas/after-sales.ts';
import { conversations } from '#demo/areas/conversations.ts';
import { samplePhoto } from '#demo/areas/incidents.ts';
import { orderStories } from '#demo/areas/order-stories.ts';
import { portalFeedback } from '#demo/areas/portal-feedback.ts';
import { portalNotices } from '#demo/areas/portal-notices.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { technicians } from '#demo/world/technicians.ts';
import { expect, test } from './fixtures.ts';
import {
  chooseFiles,
  confirm,
  farthestMove,
  inHangzhou,
  noteRows,
  on,
  openTab,
  playPhone,
  press,
  signIn,
  signOut,
} from './steps.ts';

const [customer, otherCustomer] = people;
const accountId = accountIdOf(customer);

/** Goes back from one page after the other. */
async function leave(page: Page, ...routes: readonly string[]) {
  for (const route of routes) {
    await page.goBack();
    await expect(on(page, route)).toHaveCount(0);
  }
}

test.beforeEach(async ({ page, open, demo }) => {
  demo.control.takeOver();
  await playPhone(page, inHangzhou);
  await open();
  await signIn(page, customer);
});

test('a refund in dispute goes to the platform, is talked about and closed, and nobody else sees it', async ({
  page,
  demo,
}) => {
  const { answer, close } = demo.use(portalFeedback).actions;
  const orderId = demo
    .use(orderStories)
    .actions.create({ service: 'sleep', bookedAt: -1, startsAt: -600, until: 'complete' });
  // The second function is renamed because the feedback area has an answer of its own, which this
  // test needs as well.
  const { apply, answer: refuse } = demo.use(afterSales).actions;
  apply(orderId, { reasonCode: 'OTHER', reasonText: '技师迟到二十分钟', requestedRefundAmountCents: 5000 });
  // The dispute needs a refusal first: the customer asks for the platform to step in after the
  // technician's side has said no.
  refuse(orderId, 'REJECT', '路上堵车');
  await openTab(page, '我的');
  await press(page, '申诉退款');
  await page.getByTestId(`refundOrder-${orderId}`).getByRole('button', { name: '申请退款' }).click();
  await press(page, '平台介入');
  await confirm(page, '申请介入');
  await expect(page.getByText('已申请平台介入')).toBeVisible();
  await leave(page, 'customerRefundEntry', 'supportCentre-refunds');

  await press(page, '建议反馈');
  await on(page, 'supportCentre-feedback').getByRole('button', { name: '技师迟到二十分钟' }).click();
  const thread = on(page, 'feedbackThread');
  await expect(thread).toContainText('退款争议');
  // The message arrives at the server but its answer is lost. The app has to find out by itself
  // that it was stored; sending it again would show up as a second bubble or a second request
  // below.
  demo.control.disturb('POST /customer/feedback/*/messages', { lose: 'answer' });
  await thread.getByTestId('chatComposerInput').fill('聊天里有他说会迟到的记录');
  await page.keyboard.press('Enter');
  await expect(thread.getByText('聊天里有他说会迟到的记录')).toHaveCount(1);
  await expect(thread.getByText('聊天里有他说会迟到的记录')).toBeInViewport();
  expect(demo.control.requests('POST /customer/feedback/*/messages')).toHaveLength(1);
  answer(accountId, '我们已核对聊天记录，情况属实。');
  // Answers written straight into the demo are looked for in a freshly opened thread, so the test
  // doesn't depend on an open one being updated.
  const openAgain = async () => {
    await leave(page, 'feedbackThread');
    await on(page, 'supportCentre-feedback').getByRole('button', { name: '技师迟到二十分钟' }).click();
  };
  await openAgain();
  await expect(thread.getByText('我们已核对聊天记录，情况属实。')).toBeVisible();
  close(accountId, '已为你退还一半服务费。');
  await openAgain();
  await expect(thread.getByText('已为你退还一半服务费。')).toBeVisible();
  // A closed thread can still be read but takes no more messages.
  await expect(thread.getByTestId('chatComposerInput')).toBeHidden();
  await leave(page, 'feedbackThread');
  await expect(page.getByRole('button', { name: '技师迟到二十分钟' })).toContainText('已关闭');
  await leave(page, 'supportCentre-feedback');

  await signOut(page);
  await signIn(page, otherCustomer);
  await openTab(page, '我的');
  await press(page, '建议反馈');
  // The other customer signs in on the same device, so this also covers what the first one may
  // have left behind in the app.
  await expect(page.getByText('暂无反馈')).toBeVisible();
});

test('a report from a technician’s page is followed to its end', async ({ page, demo }) => {
  await openTab(page, '技师');
  await page
    .getByTestId(/^workerCard_/)
    .first()
    .click();
  await page.getByRole('tab', { name: '评价' }).click();
  await page.getByRole('button', { name: /^用户评价/ }).click();
  await on(page, 'workerReviews').getByRole('button', { name: '更多评价操作' }).first().click();
  demo.control.disturb('POST /customer/reports', { lose: 'answer' });
  await press(page, '举报该评价');
  await expect(page.getByText('举报已提交')).toBeVisible();
  expect(demo.control.requests('POST /customer/reports')).toHaveLength(1);
  await leave(page, 'workerReviews', 'workerDetail');

  await openTab(page, '我的');
  await press(page, '我的举报');
  const reports = on(page, 'supportCentre-reports');
  // The locator is looked up anew at each use. It finds the report in the first list and, after
  // the decision, under the 已处理 tab.
  const report = reports.getByRole('button', { name: '举报该评价内容' });
  await expect(report).toContainText('处理中');
  // The decision falls while the list is open; changing the tab must bring it up.
  demo.use(portalFeedback).actions.decide(accountId, 'ACTIONED', '该评价已被隐藏。');
  await reports.getByRole('tab', { name: '已处理' }).click();
  await report.click();
  await expect(on(page, 'report')).toContainText('该评价已被隐藏。');
});

test('a feedback brings its picture along', async ({ page }) => {
  await openTab(page, '我的');
  await press(page, '建议反馈');
  await press(page, '提交反馈');
  const form = on(page, 'portalSubmission');
  await form.getByTestId('feedbackSubmit').click();
  await expect(form.getByText('请选择反馈类型')).toBeVisible();
  await form.getByRole('radio', { name: '功能异常' }).click();
  await form.getByTestId('feedbackContent').fill('地图打开是空白的');
  const { bytes, type: mimeType } = samplePhoto;
  // The first file is six bytes, a GIF signature without a picture. It is turned down alone, and
  // the readable one becomes picture 1.
  await chooseFiles(page, '添加第 1 张反馈图片', [
    { name: '坏了.gif', mimeType, buffer: Buffer.from('GIF89a') },
    { name: '截图.gif', mimeType, buffer: Buffer.from(bytes) },
  ]);
  await expect(page.getByTestId('toast')).toHaveText('1 张图片未添加：图片无法读取，请重新选择');
  const picture = form.getByRole('button', { name: '删除第 1 张图片' });
  await expect(picture).toBeVisible();
  await form.getByTestId('feedbackSubmit').click();
  await page.getByRole('button', { name: '地图打开是空白的' }).click();
  const thread = on(page, 'feedbackThread');
  await thread.getByRole('button', { name: '查看第 1 张图片' }).click();
  await expect(on(page, 'image-viewer').locator('img').first()).toBeVisible();
});

test('a feedback without an answer arrives once, and what is left unsent is gone', async ({ page, demo }) => {
  await openTab(page, '我的');
  await press(page, '建议反馈');
  await press(page, '提交反馈');
  const form = on(page, 'portalSubmission');
  const text = form.getByTestId('feedbackContent');
  await text.fill('没有写完');
  // The form is left without sending, so the next one has to open empty.
  await leave(page, 'portalSubmission');

  await press(page, '提交反馈');
  await expect(text).toHaveValue('');
  await form.getByRole('radio', { name: '功能异常' }).click();
  await text.fill('地图打开是空白的');
  demo.control.disturb('POST /customer/feedback', { lose: 'answer' });
  // Losing the look-up too leaves the app unable to tell whether the feedback arrived. It says so
  // and keeps the form open.
  demo.control.disturb('GET /customer/feedback', { lose: 'request' });
  await form.getByTestId('feedbackSubmit').click();
  await expect(page.getByText('暂未确认是否成功，请稍后重试')).toBeVisible();
  // Changed, and changed back again.
  await text.fill('地图打开是空白的！');
  // The text ends as it was sent the first time. The app must still recognise it as the same
  // feedback, or the next press would create a second one.
  await text.fill('地图打开是空白的');
  await form.getByTestId('feedbackSubmit').click();
  await expect(page.getByRole('button', { name: '地图打开是空白的' })).toHaveCount(1);
  // The second press found the feedback that had already arrived, so the server has seen one
  // request, not two.
  expect(demo.control.requests('POST /customer/feedback')).toHaveLength(1);

  await press(page, '提交反馈');
  await form.getByRole('radio', { name: '产品建议' }).click();
  await text.fill('希望能有夜间模式');
  // The refusal takes a second, which leaves time to go back first. By then the form is gone, so
  // the message has to appear outside it.
  demo.control.disturb('POST /customer/feedback', {
    delayMs: 1000,
    refuse: { status: 429, code: 'TOO_MANY', message: '提交过于频繁' },
  });
  await form.getByTestId('feedbackSubmit').click();
  await leave(page, 'portalSubmission');
  await expect(page.getByText('反馈可能未提交，请返回查看')).toBeVisible();
});

test('a reply without an answer comes back into its field, and goes out once', async ({ page, demo }) => {
  await openTab(page, '我的');
  await press(page, '建议反馈');
  await page.getByRole('button', { name: '昨晚付款后一直停在' }).click();
  const thread = on(page, 'feedbackThread');
  const field = thread.getByTestId('chatComposerInput');
  const replies = 'POST /customer/feedback/*/messages';
  await field.fill('今天又停住了');
  demo.control.disturb(replies, { lose: 'answer' });
  demo.control.disturb('GET /customer/feedback/*', { lose: 'request' });
  await field.press('Enter');
  await expect(page.getByText('暂未确认是否成功，请稍后重试')).toBeVisible();
  // The reply returns to its field because nobody knows whether it arrived. Pressing Enter again
  // settles that: the field empties, while the server still counts one request.
  await expect(field).toHaveValue('今天又停住了');
  await field.press('Enter');
  await expect(field).toHaveValue('');
  await expect(thread.getByText('今天又停住了')).toHaveCount(1);
  expect(demo.control.requests(replies)).toHaveLength(1);
});

test('two people are reported in the same words, also while nobody knows of the first report', async ({
  page,
  demo,
}) => {
  const [first, second] = technicians.slice(0, 2);
  if (!first || !second) throw new Error('There is nobody to report');
  // Each technician writes first, so that both have a conversation in the customer's inbox from
  // which they can be reported.
  for (const person of [first, second]) {
    demo.use(conversations).actions.write(accountIdOf(person), accountId, '您好');
  }
  const form = on(page, 'portalSubmission');
  const report = async ({ name }: { name: string }) => {
    await page.getByTestId('messagesInbox').getByText(name, { exact: true }).click();
    await press(page, '聊天更多操作');
    await page.getByRole('menuitem', { name: '举报' }).click();
    await form.getByRole('radio', { name: '服务问题' }).click();
    await form.getByLabel('举报内容').fill('约好的时间没有人开门');
    await form.getByTestId('feedbackSubmit').click();
  };
  await openTab(page, '消息');
  demo.control.disturb('POST /customer/reports', { lose: 'answer' });
  // With the answer and the look-up both lost, the first report stays undecided while the second
  // is written in the same words. Telling reports apart by text alone would take the second for
  // the first.
  demo.control.disturb('GET /customer/reports', { lose: 'request' });
  await report(first);
  await expect(page.getByText('暂未确认是否成功，请稍后重试')).toBeVisible();
  await leave(page, 'portalSubmission', 'chat');
  await report(second);
  await expect(page.getByText('举报已提交')).toBeVisible();
  const reported = demo.use(portalFeedback).actions.reportsOf(accountId);
  // Both people must have been reported, once each. The lists are sorted because their order
  // doesn't matter here.
  expect(reported.map(({ targetId }) => targetId).sort()).toEqual([first, second].map(accountIdOf).sort());
});

test('what the platform says stands in the inbox until it is read', async ({ page, demo }) => {
  await openTab(page, '消息');
  const entry = page.getByTestId('platformMessagesEntry');
  const unread = entry.getByRole('img', { name: /条未读消息/ });
  // The badge holds the bare number, which becomes the measure for the dots in the list. It must
  // be above 1 so that some are left after one has been read.
  const count = Number(await unread.textContent());
  expect(count).toBeGreaterThan(1);
  await entry.click();
  const notices = on(page, 'notices');
  await expect(notices.getByTestId('communicationUnreadDot')).toHaveCount(count);
  await notices.getByRole('button', { name: '优惠券即将到期' }).click();
  await expect(on(page, 'notice')).toContainText('下单时可直接抵扣');
  await leave(page, 'notice');
  // With three unread, for example, opening one notice leaves two dots.
  await expect(notices.getByTestId('communicationUnreadDot')).toHaveCount(count - 1);
  // However long the list is, nobody loads it again for that.
  expect(demo.control.requests('GET /customer/notifications')).toHaveLength(1);
  await notices.getByRole('tab', { name: '公告' }).click();
  await expect(notices.getByRole('button', { name: '春节期间服务安排' })).toContainText('置顶');
  await press(page, '全部已读');
  await leave(page, 'notices');
  // With nothing unread the badge disappears instead of showing zero.
  await expect(unread).toHaveCount(0);
  demo.use(portalNotices).actions.notify('customer', accountId, '预约提醒', '你明天有一次上门服务。');
  // Leaving the tab and coming back gives the inbox a reason to look again. Since the rest has
  // been read, the new notice alone makes the badge 1.
  await openTab(page, '我的');
  await openTab(page, '消息');
  await expect(unread).toHaveText('1');
});

test('announcements in large letters stand about where they belong from their first picture on', async ({
  page,
}) => {
  // The app was already opened before the test with the usual phone. These settings and the noting
  // of rows take effect with the reload, so both must come before it.
  await playPhone(page, { consent: true, textScale: 2 });
  await noteRows(page);
  await page.reload();
  await openTab(page, '消息');
  await page.getByTestId('platformMessagesEntry').click();
  const notices = on(page, 'notices');
  await notices.getByRole('tab', { name: '公告' }).click();
  const announcements = notices.getByRole('tabpanel').last();
  // A row has to be in view before movement is measured; a list that hasn't drawn yet would have
  // nothing to compare.
  await expect(announcements.locator('[data-place="1"]')).toBeInViewport();
  expect(await farthestMove(announcements)).toBeLessThan(80);
});
