/*
 * Follows orders from payment to review, refund and dispute, above all where two people or a bad
 * network get in each other's way. Most tests have the demo create an order that already stands at
 * a given stage, open it as the customer, and then mix taps on the page with actions taken
 * directly on the platform. Disturbances delay, refuse or lose single answers, and are set just
 * before the tap they are meant for. What counts in the end is what the page says and, where
 * something might be sent twice, how many requests reached the demo.
 */
import type { Page } from '@playwright/test';
import { afterSales } from '#demo/areas/after-sales.ts';
import { orderStories } from '#demo/areas/order-stories.ts';
import { orders } from '#demo/areas/orders.ts';
import { realtime } from '#demo/areas/realtime.ts';
import { people } from '#demo/people.ts';
import type { Demo } from '#demo/start-demo.ts';
import { expect, test } from './fixtures.ts';
import {
  confirm,
  goOnToChat,
  inHangzhou,
  on,
  openOrder,
  openTab,
  playPhone,
  press,
  signIn,
  tapNotification,
} from './steps.ts';

/**
 * Taken by position, the first and the third entry of `people`.
 */
const [customer, , technician] = people;

const status = (page: Page) => page.getByTestId('customerOrderStatusCard');

test('a customer and a technician see every step of the other at once, from the payment to the review', async ({
  page,
  browser,
  demo,
}) => {
  const id = demo.use(orderStories).actions.create({ service: 'head', bookedAt: -2, startsAt: 40 });
  // A page made from the browser gets its own context, so the two accounts don't share a session.
  // Closing the page closes that context too.
  const atWork = await browser.newPage();
  // Both have the order open before anything happens to it. From then on neither page is reloaded,
  // so each new status has to reach the other side by itself.
  await Promise.all([
    openOrder(page, customer, id, { targetMode: 'CUSTOMER' }),
    openOrder(atWork, technician, id, { targetMode: 'WORKER', phone: inHangzhou }),
  ]);

  await press(page, '去支付');
  await press(page, '确认支付');
  // The frame is found without a title, which works as long as the page holds a single one.
  const wechat = page.frameLocator('iframe');
  await wechat.getByRole('button', { name: '确认付款' }).click();
  await expect(wechat.getByText('支付成功')).toBeVisible();
  await page.goBack();
  await expect(page.getByText('支付成功，订单已发送给技师')).toBeVisible();

  await press(atWork, '接单');
  await confirm(atWork, '接单');
  await expect(status(page)).toContainText('技师已接单');
  await press(atWork, '确认出发');
  await confirm(atWork, '确认');
  await expect(status(page)).toContainText('技师出发中');
  // The platform records the arrival directly, which spares this test the photo. The technician's
  // page still has to offer the start of the service by itself.
  demo.use(orders).actions.take(id, 'arrive');
  const digits = page.getByTestId('customerServiceStartCode').getByTestId(/^code-slot-/);
  await expect(digits).toHaveCount(4);
  await press(atWork, '开始服务');
  // keyboard.type writes to whatever has the focus, so the dialog for the code must be open first.
  await expect(atWork.getByRole('heading', { name: '确认服务码' })).toBeVisible();
  await atWork.keyboard.type((await digits.allTextContents()).join(''));
  await expect(status(page)).toContainText('服务倒计时');
  await press(atWork, '服务完成');
  await confirm(atWork, '服务完成');
  await expect(status(page)).toContainText('交易成功');
  await atWork.close();

  await press(page, '评价技师');
  const review = on(page, 'customerOrderReview');
  await review.getByTestId('rating').getByRole('button', { name: '3 星' }).click();
  await expect(review.getByText('差评标签')).toBeVisible();
  await review.getByRole('button', { name: '迟到' }).click();
  await review.getByPlaceholder('分享一下本次服务的体验吧～').fill('晚到了一会儿，手法不错。');
  // The review arrives, but its answer is lost. The app still has to find out that it was
  // published, and the count of one at the end shows that it didn't post the review again to do
  // so.
  demo.control.disturb('POST /customer/orders/*/review', { lose: 'answer' });
  await press(page, '提交评价');
  await expect(page.getByText('评价已发布，感谢你的反馈')).toBeVisible();
  await press(page, '查看评价');
  await expect(review.getByText('晚到了一会儿，手法不错。')).toBeVisible();
  expect(demo.control.requests('POST /customer/orders/*/review')).toHaveLength(1);
});

test('of two reviews of a visit the first one that is sent counts, and whoever sends the other reads that', async ({
  page,
  demo,
}) => {
  const id = demo.use(orderStories).actions.create({ service: 'head', until: 'complete' });
  await openOrder(page, customer, id, { targetMode: 'CUSTOMER' });
  // Matches every review form that is open, and there will be two. While both are, last() stands
  // for the newer one; a bare `words` demands that there is just one.
  const forms = on(page, 'customerOrderReview');
  const words = forms.getByPlaceholder('分享一下本次服务的体验吧～');
  await press(page, '评价技师');
  await words.fill('手法不错');
  // The notification opens the order once more on top of the unfinished form. That gives a second
  // way into a review while the first form keeps its text underneath.
  await tapNotification(page, { type: 'ORDER_CHANGED', orderId: id, targetMode: 'CUSTOMER' });
  await press(page, '评价技师');
  // The new form starts empty, so it hasn't taken over the unfinished text of the other.
  await expect(words.last()).toHaveValue('');
  await words.last().fill('迟到了半小时');
  await press(page, '提交评价');
  await expect(page.getByText('评价已发布，感谢你的反馈')).toBeVisible();
  // One step back uncovers the first form with its text intact. Sending it changes nothing: the
  // page says that the earlier review counts, and then shows that one.
  await page.goBack();
  await expect(words).toHaveValue('手法不错');
  await press(page, '提交评价');
  await expect(page.getByText('之前的评价已发布，这次填写的内容未提交')).toBeVisible();
  await press(page, '查看评价');
  await expect(forms.getByText('迟到了半小时')).toBeVisible();
});

/**
 * Serves both to disturb the request and to count it, so the two can't drift apart. The asterisk
 * stands for the order's id.
 */
const application = 'POST /customer/orders/*/after-sales';

test('a part of the money comes back once the technician agrees, and shows where it went', async ({
  page,
  demo,
}) => {
  const id = demo.use(orderStories).actions.create({ service: 'head', until: 'complete' });
  await openOrder(page, customer, id, { targetMode: 'CUSTOMER' });
  const words = page.getByPlaceholder('请输入具体情况，便于我们更快处理');
  const amount = page.getByRole('textbox', { name: '期望退款' });
  // The check for an empty field matters the second time: what was typed into the application that
  // failed must not come back. The amount is left to the caller, as the first one is meant to be
  // too high.
  const fillIn = async () => {
    await press(page, '申请售后');
    await expect(words).toHaveValue('');
    await words.fill('只做了三十分钟');
    await press(page, '技师原因 到达、服务或费用问题');
    await press(page, '服务不满意');
  };
  await fillIn();
  await amount.fill('9999');
  await press(page, '提交售后申请');
  await expect(page.getByText('退款金额不能超过剩余可退金额')).toBeVisible();
  await amount.fill('50');
  // `as const` keeps the values as literal types instead of widening them to number and string.
  const refusal = { status: 422, code: 'WORDING', message: '说明含有敏感词' } as const;
  demo.control.disturb(application, { refuse: refusal });
  // The refund is calculated once more before the application goes out.
  demo.control.disturb('GET /customer/orders/*/after-sales/refund-preview', { delayMs: 1000 });
  // With the calculation held up for a second, the customer goes back before the application is
  // out. It is refused afterwards, and the message has to reach them on the page they went to.
  await press(page, '提交售后申请');
  await page.goBack();
  await expect(page.getByText('售后申请可能未提交，请返回订单查看')).toBeVisible();

  await fillIn();
  await amount.fill('50');
  // This time the application arrives and its answer is lost, yet the page must end up waiting for
  // the technician.
  demo.control.disturb(application, { lose: 'answer' });
  await press(page, '提交售后申请');
  await expect(page.getByRole('heading', { name: '等待技师确认' })).toBeVisible();

  // The agreement and the arrival of the money are two separate events on the platform. The open
  // page has to follow each of them without a reload.
  demo.use(afterSales).actions.answer(id, 'AGREE');
  await expect(page.getByRole('heading', { name: '退款处理中' })).toBeVisible();
  demo.use(orders).actions.finishRefund(id);
  await expect(page.getByText('退款成功，款项已按原支付路径退回')).toBeVisible();
  await page.goBack();
  await expect(status(page)).toContainText('部分退款');
  await expect(status(page)).toContainText('¥50.00 已原路退回');
  await press(page, '钱款去向');
  await expect(page.getByTestId('refund-summary-card')).toContainText('¥50.00');
});

/** What a customer asks for arrives, but the network goes before they learn of it. */
async function askIntoOutage(page: Page, demo: Demo, ask: () => Promise<void>) {
  // Must be the first application of a test, because the count below starts with the test. `ask`
  // should return after its tap and not wait for a result.
  demo.control.disturb(application, { delayMs: 500, lose: 'answer' });
  await ask();
  // Going offline any earlier could stop the request from leaving, and then nothing would have
  // arrived. The phone is still offline when this function returns; the caller ends the outage.
  await expect.poll(() => demo.control.requests(application)).toHaveLength(1);
  await page.context().setOffline(true);
  await expect(page.getByText('暂未确认是否成功，请稍后重试')).toBeVisible();
}

test('an amount is corrected after an outage, and the app shows which one counts', async ({
  page,
  context,
  demo,
}) => {
  const id = demo.use(orderStories).actions.create({ service: 'head', until: 'complete' });
  await openOrder(page, customer, id, { targetMode: 'CUSTOMER' });
  await press(page, '申请售后');
  await press(page, '技师原因 到达、服务或费用问题');
  await press(page, '服务不满意');
  const amount = page.getByRole('textbox', { name: '期望退款' });
  await amount.fill('20');
  await askIntoOutage(page, demo, () => press(page, '提交售后申请'));
  // The platform already holds an application for ¥20 when the field is changed to 90. Sending
  // again must not replace it: the customer is told that the new entry wasn't submitted and sees
  // ¥20.00.
  await amount.fill('90');
  await context.setOffline(false);
  await press(page, '提交售后申请');
  await expect(page.getByText('之前的售后申请已提交，这次填写的内容未提交')).toBeVisible();
  await expect(page.getByRole('heading', { name: '等待技师确认' })).toBeVisible();
  await expect(page.getByText('¥20.00').first()).toBeVisible();
});

test('an application whose answer was lost isn’t sent twice, and another one may follow once it was withdrawn', async ({
  page,
  context,
  demo,
}) => {
  const id = demo.use(orderStories).actions.create({ service: 'head', until: 'complete' });
  await openOrder(page, customer, id, { targetMode: 'CUSTOMER' });
  // The entry has another name once there has been an application, so it is passed in. The words
  // are the same each time, which makes the two applications look alike.
  const ask = async (entry: string) => {
    await press(page, entry);
    await page.getByPlaceholder('请输入具体情况，便于我们更快处理').fill('临时有事');
    await press(page, '提交售后申请');
  };
  await askIntoOutage(page, demo, () => ask('申请售后'));
  await context.setOffline(false);
  // The form is unchanged, so the app may report success for what already arrived. The count stays
  // at one.
  await press(page, '提交售后申请');
  await expect(page.getByText('售后申请已提交，等待技师处理')).toBeVisible();
  expect(demo.control.requests(application)).toHaveLength(1);
  await press(page, '撤销售后');
  await press(page, '确认撤销');
  await page.goBack();
  await ask('再次售后');
  // The withdrawn application has the same content, but must not pass for the new one: a second
  // request has to go out.
  await expect.poll(() => demo.control.requests(application)).toHaveLength(2);
  await expect(page.getByText('售后申请已提交，等待技师处理')).toBeVisible();
});

test('a refund that was seen to arrive isn’t taken for the next one', async ({ page, context, demo }) => {
  const id = demo.use(orderStories).actions.create({ service: 'head', until: 'complete' });
  await openOrder(page, customer, id, { targetMode: 'CUSTOMER' });
  const ask = async (entry: string) => {
    await press(page, entry);
    await press(page, '技师原因 到达、服务或费用问题');
    await press(page, '服务不满意');
    await page.getByRole('textbox', { name: '期望退款' }).fill('30');
    await press(page, '提交售后申请');
  };
  await askIntoOutage(page, demo, () => ask('申请售后'));
  // Agreement and refund both happen while the phone is offline, so the customer learns of them
  // together after the outage.
  demo.use(afterSales).actions.answer(id, 'AGREE');
  demo.use(orders).actions.finishRefund(id);
  await page.goBack();
  await context.setOffline(false);
  await expect(status(page)).toContainText('¥30.00 已原路退回');
  // Asks for ¥30 again, exactly like the application that is already settled. Two requests show
  // that the finished refund wasn't taken as the answer to this one.
  await ask('再次售后');
  await expect(page.getByText('售后申请已提交，等待技师处理')).toBeVisible();
  expect(demo.control.requests(application)).toHaveLength(2);
});

test('whoever answers a message while they ask for their money can write on', async ({ page, demo }) => {
  const id = demo.use(orderStories).actions.create({ service: 'head', until: 'complete' });
  await openOrder(page, customer, id, { targetMode: 'CUSTOMER' });
  await press(page, '申请售后');
  await page.getByPlaceholder('请输入具体情况，便于我们更快处理').fill('临时有事');
  // Two seconds in which the application is still under way while the customer moves to the chat
  // and starts to write.
  demo.control.disturb('POST /customer/orders/*/after-sales', { delayMs: 2000 });
  await press(page, '提交售后申请');
  await goOnToChat(page, demo, customer);
  const field = on(page, 'chat').getByRole('textbox');
  await field.fill('门铃坏了，请先打电话');
  await expect(page.getByText('售后申请已提交，等待技师处理')).toBeVisible();
  // The form has to vanish from beneath the chat without taking the focus from the field. Going
  // back then leads to the order, not to a form that is already sent.
  await expect(on(page, 'customerAfterSaleApply')).toHaveCount(0);
  await expect(field).toBeFocused();
  await page.goBack();
  await expect(page.getByRole('button', { name: '查看售后' })).toBeVisible();
});

test('an after-sale that loads slowly doesn’t open above another one that was opened meanwhile', async ({
  page,
  demo,
}) => {
  await playPhone(page, { consent: true });
  await page.goto('/');
  await signIn(page, customer);
  await openTab(page, '我的');
  await page.getByText('待付款').first().click();
  await page.getByRole('tab', { name: /^售后/ }).click();
  const entries = page.locator('[role=tabpanel]:not([inert])').getByRole('button', { name: '查看售后' });
  // Two entries are needed, and the second being visible shows that there are enough.
  await expect(entries.nth(1)).toBeVisible();
  demo.control.disturb('GET /customer/after-sales', { delayMs: 1500 });
  await entries.nth(0).click();
  await entries.nth(1).click();
  const opened = on(page, 'customerAfterSaleDetail');
  await expect(opened).toHaveCount(1);
  // Nothing on the page tells that a late answer was ignored, so this waits a fixed time. At 2.5
  // seconds it outlasts the delay of 1.5, and there must still be one detail page.
  await page.waitForTimeout(2_500);
  await expect(opened).toHaveCount(1);
});

test('where the two don’t agree the platform decides', async ({ page, demo }) => {
  const id = demo.use(orderStories).actions.create({ service: 'head', until: 'complete' });
  const { apply, answer, decide } = demo.use(afterSales).actions;
  // Amounts on the platform are in cents: 6000 is ¥60, and the 3000 decided on below are half of
  // it.
  apply(id, { reasonCode: 'SERVICE_DISSATISFIED', reasonText: '力度太轻', requestedRefundAmountCents: 6000 });
  await openOrder(page, customer, id, { targetMode: 'CUSTOMER' });
  await press(page, '查看售后');
  answer(id, 'REJECT');
  await press(page, '平台介入');
  await confirm(page, '申请介入');
  await expect(page.getByRole('heading', { name: '等待平台审核' })).toBeVisible();
  decide(id, true, '双方各担一半', 3000);
  await expect(page.getByText('平台说明：双方各担一半')).toBeVisible();
  await expect(page.getByText('原申请退款')).toBeVisible();
});

test('a customer agrees to a technician’s plan, knowing what it costs', async ({ page, demo }) => {
  const id = demo.use(orderStories).actions.create({ service: 'head', until: 'arrive' });
  await openOrder(page, customer, id, { targetMode: 'CUSTOMER' });
  await expect(page.getByTestId('customerServiceStartCode')).toBeVisible();
  demo.use(afterSales).actions.dispute(id, 'CUSTOMER', '客户临时要出门');
  await expect(status(page)).toContainText('售后中');
  await press(page, '查看售后');
  // The pattern leaves the travel charge open between ¥30.00 and ¥39.90, while the other two
  // amounts are fixed: ¥50.40 kept and ¥117.60 returned make ¥168.00.
  await press(page, '同意退款');
  // The way costs more at night.
  await expect(page.getByRole('dialog')).toContainText(
    /服务费扣款 ¥50\.40，出行费扣款 ¥3\d\.\d0，预计退款 ¥117\.60/,
  );
  await confirm(page, '同意退款');
  await expect(page.getByText('已同意，退款处理中')).toBeVisible();
  await page.goBack();
  await expect(status(page)).toContainText('退款中');
  await press(page, '钱款去向');
  await expect(page.getByText('渠道处理中')).toBeVisible();
  demo.use(orders).actions.finishRefund(id);
  await page.goBack();
  await expect(status(page)).toContainText('部分退款');
  await press(page, '钱款去向');
  await expect(page.getByText('款项已按原支付路径退回')).toBeVisible();
});

test('who has left while an order was being cancelled hears that it may still stand', async ({
  page,
  demo,
}) => {
  const id = demo.use(orderStories).actions.create({ service: 'head', until: 'accept' });
  await openOrder(page, customer, id, { targetMode: 'CUSTOMER' });
  const refusal = { status: 409, code: 'ORDER_STATUS_CHANGED', message: '技师已出发' } as const;
  demo.control.disturb('POST /customer/orders/*/refund', { delayMs: 1_000, refuse: refusal });
  await press(page, '取消订单');
  await confirm(page, '确认取消');
  // The customer may leave only once the request is out. The delay of a second then keeps the
  // refusal from arriving before they have gone.
  await expect.poll(() => demo.control.requests('POST /customer/orders/*/refund').length).toBe(1);
  await page.goBack();
  await expect(page.getByText('订单可能未取消，请返回订单查看')).toBeVisible();
});

test('after a time without network everything is true again', async ({ page, demo }) => {
  const id = demo.use(orderStories).actions.create({ service: 'head', until: 'pay' });
  await openOrder(page, customer, id, { targetMode: 'CUSTOMER' });
  await expect(status(page)).toContainText('等待接单');
  await page.context().setOffline(true);
  // While the phone is offline its live connections are dropped and the order moves on by two
  // stages, so the page gets no word of either.
  demo.use(realtime).actions.loseConnections();
  demo.use(orders).actions.take(id, 'accept', 'depart');
  await page.context().setOffline(false);
  // Tells the app, as the host would, that the network is back. The card must then go straight
  // from waiting to the technician being on the way.
  await page.evaluate(() => window.__host?.event('cn.kestrafe.customer/network_recovery', null));
  await expect(status(page)).toContainText('技师出发中');
});

test('an app that starts without a network still leads to the orders', async ({ page }) => {
  await playPhone(page, { consent: true });
  await page.goto('/');
  await signIn(page, customer);
  // Set after signing in, and for the API alone, so that the reload still gets the page itself.
  await page.route('**/api/**', (route) => route.abort('internetdisconnected'));
  await page.reload();
  await openTab(page, '我的');
  await expect(page.getByText('资料加载失败')).toBeVisible();
  await page.getByTestId('customerOrderActive').click();
  await expect(page.getByRole('tab', { name: /^进行中/ })).toHaveAttribute('aria-selected', 'true');
});
