/*
 * Plays one story on two phones, a technician's in the page fixture and a customer's in a second
 * browser context, while calls on `demo` stand in for the platform's side: approvals, scans, the
 * passing of time, a support answer. What one person does is then looked for on the other's
 * screen, mostly without a reload. The steps hang together: each leaves both pages on the screen
 * where the next one starts and uses what earlier ones made, such as the approved post, the coupon
 * and the order. None can be moved or run alone.
 */
import type { Page } from '@playwright/test';
import { socialContent } from '#demo/areas/social-content.ts';
import { supportChat } from '#demo/areas/support-chat.ts';
import { workerApplication } from '#demo/areas/worker-application.ts';
import { workerFinance } from '#demo/areas/worker-finance.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import {
  chooseBank,
  fillReceivingAccount,
  openApplication,
  recordCommitment,
  submitApplication,
  takeSelfie,
  uploadPapers,
} from './onboarding-steps.ts';
import { chooseFiles, confirm, inHangzhou, on, openTab, playPhone, signIn, write } from './steps.ts';

/**
 * Picked by position, the first and the fourth entry, so reordering `people` changes who plays
 * here.
 */
const [visited, , , newcomer] = people;
/**
 * The demo's actions take account ids, while signIn takes the person, so both forms are kept.
 */
const [visitedId, newcomerId] = [accountIdOf(visited), accountIdOf(newcomer)];

const chat = (page: Page) => page.getByTestId('chatMessages');

/** The order on top of the tab that shows, once it says this. */
async function openOrderThat(page: Page, says: string) {
  // Tabs that don't show are marked inert and would match as well. The text has to be wholly in
  // view before the tap, and the tap goes to the first order in the tab, so the order that is
  // wanted must be on top of the list.
  const tab = page.locator('[role=tabpanel]:not([inert])');
  await expect(tab.getByText(says).first()).toBeInViewport({ ratio: 1 });
  await tab.getByTestId('order-details-tap-region').first().click();
}

test('one day: from an application to a visit, the money for it and a question about the bill', async ({
  page: technician,
  browser,
  demo,
}) => {
  // Five minutes, as all the steps share the time limit of one test.
  test.setTimeout(300_000);
  demo.control.takeOver();
  const platform = demo.use(workerApplication).actions;
  // The spread is shallow: without spreading the permissions again, the two added here would
  // replace those of `inHangzhou`. The camera is needed later for the photo on arrival.
  await playPhone(technician, {
    ...inHangzhou,
    permissions: { ...inHangzhou.permissions, camera: 'granted', microphone: 'granted' },
  });
  await technician.goto('/');
  await signIn(technician, newcomer);
  // Bound to the technician; the customer's taps are written out. A string matches any button
  // whose name contains it, and Playwright refuses the click if several do.
  const press = (name: string | RegExp) => technician.getByRole('button', { name }).click();

  await test.step('somebody applies as a technician and is approved', async () => {
    await openApplication(technician);
    await press(/^基本信息/);
    await technician.getByRole('textbox', { name: '介绍' }).fill('三年推拿经验，擅长肩颈。');
    await press('保存基本信息');
    await uploadPapers(technician, [
      'ID_CARD_FRONT',
      'ID_CARD_BACK',
      'BUSINESS_LICENSE',
      'HEALTH_CERTIFICATE',
    ]);
    await takeSelfie(technician);
    await press('下一步：填写收款银行账号信息');
    await fillReceivingAccount(technician, newcomer);
    await chooseBank(technician);
    await submitApplication(technician, '提交审核');
    // From here the platform's calls and the technician's screens alternate. The calls don't go
    // through the page, so each has to come after the step it responds to: approval after the
    // submission, the accounts and scans before the commitment is recorded.
    platform.approve(newcomerId);
    platform.openAccounts(newcomerId);
    // The four words only say what each scan is for. The calls are identical, so it is their
    // number that counts.
    for (const _ of ['the first code', 'contact', 'owner', 'merchant']) platform.scanWechat(newcomerId);
    platform.scanAlipay(newcomerId);
    await recordCommitment(technician);
    await press('确认并提交');
    // The waiting screen shows that the commitment was handed in, so there is a video to approve.
    await expect(technician.getByText('等待平台审核')).toBeVisible();
    platform.approveVideo(newcomerId);
    await press('进入技师工作台');
    await expect(technician.getByTestId('workerHomeToolGrid')).toBeVisible();
  });

  await test.step('he says when and where he works, and shows himself', async () => {
    await technician.getByText('排班管理').click();
    await technician.locator('[data-date]').nth(1).click();
    await press('全天接单');
    await press('保存设置');
    await expect(technician.getByText('排班已保存')).toBeVisible();
    await technician.goBack();

    await technician.getByTestId('workerHomeLocationButton').click();
    const taxi = technician.getByTestId('workerTravelModeTAXI');
    await taxi.click();
    // The tap switched the taxi off. The trial click below runs Playwright's checks without
    // tapping, so the setting stays off while the step waits for the page to take taps again, and
    // going back can't cut the saving short.
    await expect(taxi).not.toBeChecked();
    // The page stays until that is saved, and takes no tap meanwhile.
    await taxi.click({ trial: true });
    await technician.goBack();

    await press('我的动态');
    await technician.getByTestId('createPostButton').click();
    await chooseFiles(technician, '从相册选择', 'demo/media/posts/herbs.webp');
    await technician.getByTestId('postContentField').fill('今天第一天上班，草药都备好了。');
    await technician.getByTestId('submitPostButton').click();
    // The approval below needs the post to have been handed in. The customer later finds its
    // opening words on the technician's detail page.
    await expect(technician.getByText('动态已提交审核')).toBeVisible();
    demo.use(socialContent).actions.approve(newcomerId);
    await technician.goBack();
  });

  // A context of its own keeps the customer's storage and session apart from the technician's, so
  // both stay signed in. The base URL makes '/' lead to this test's demo.
  const atHome = await browser.newContext({ baseURL: demo.url });
  const customer = await atHome.newPage();
  await playPhone(customer, inHangzhou);
  await customer.goto('/');
  await signIn(customer, visited);

  await test.step('a customer finds him, asks him something and takes his coupon', async () => {
    await openTab(customer, '技师');
    await customer.getByPlaceholder('搜索技师或服务').fill(newcomer.name);
    await customer
      .getByTestId(/^workerCard_/)
      .filter({ hasText: newcomer.name })
      .click();
    const detail = customer.getByTestId('workerDetail');
    await expect(detail).toBeVisible();
    await expect(detail).toContainText('今天第一天上班');
    // Holds the answer back for a second, so that the busy state of the button can be seen before
    // the chat opens.
    demo.control.disturb('POST /account/conversations/direct', { delayMs: 1000 });
    await detail.getByRole('button', { name: '咨询' }).click();
    await expect(detail.getByRole('button', { name: '咨询' })).toHaveAttribute('aria-busy', 'true');
    await write(customer, '明天晚上有空吗？肩膀很紧');
    await openTab(technician, '消息');
    await technician.getByTestId('messagesInbox').getByText(visited.name, { exact: true }).click();
    await expect(chat(technician).getByText('明天晚上有空吗？肩膀很紧')).toBeVisible();
    await write(technician, '有空的，送你一张券');
    await technician.getByTestId('chatComposerMore').click();
    await technician.getByRole('button', { name: '优惠券' }).click();
    await technician.getByTestId('sendCoupon:gift-20').click();
    // The same button has two jobs. The first tap takes the coupon, and once the label has changed
    // the second tap goes on to use it. Without the wait between them both taps could land on the
    // first job.
    const coupon = chat(customer).getByTestId('couponGrantAction');
    await coupon.click();
    await expect(coupon).toHaveText('去使用');
    await coupon.click();
  });

  await test.step('he books and pays', async () => {
    // By now the detail page may be open twice, from the search and from the coupon, so the last
    // one is taken.
    await on(customer, 'workerDetail').last().getByRole('button', { name: /预约/ }).first().click();
    // Nobody picks the coupon in the booking: gift-20 has to be applied already, as ¥20 off.
    await expect(customer.getByTestId('bookingCouponValue')).toContainText('-¥20');
    await expect(customer.getByTestId('bookingFareDetailsRow')).toContainText('¥');
    await customer.getByTestId('bookingSubmitButton').click();
    await customer.getByTestId('confirmContinuePayment').click();
    // The payment runs inside a frame and needs its own locators. The button that leads back
    // belongs to the page around it.
    const wechat = customer.frameLocator('iframe[title="微信"]');
    await wechat.getByRole('button', { name: '确认付款' }).click();
    await expect(wechat.getByText('支付成功')).toBeVisible();
    await customer.getByRole('button', { name: '返回澜栖汇' }).click();
    await customer.getByRole('button', { name: '查看订单' }).click();
    await openOrderThat(customer, '等待接单');
  });

  await test.step('the technician comes, works and is reviewed', async () => {
    await technician.goBack();
    await openTab(technician, '订单');
    await press('接单');
    await confirm(technician, '接单');
    await openOrderThat(technician, '待出发');
    // One button carries the order through its stages and changes its label. Waiting for the label
    // before each tap keeps a tap from hitting the stage before. The dialog's button is matched
    // exactly, since 确认 is also part of longer names.
    const next = technician.getByTestId('workerOrderPrimaryAction');
    const goOn = async (step: string, answer = step) => {
      await expect(next).toHaveText(step);
      await next.click();
      await technician.getByRole('dialog').getByRole('button', { name: answer, exact: true }).click();
    };
    await goOn('确认出发', '确认');
    const bill = on(customer, 'customerOrderDetail');
    await expect(bill).toContainText('技师出发中');
    await expect(next).toHaveText('确认到达');
    await next.click();
    await technician.getByRole('button', { name: '拍摄照片' }).click();
    // At readyState 4 the video has enough data to play, so the shutter has a picture to take.
    await expect(technician.locator('video')).toHaveJSProperty('readyState', 4);
    await technician.getByTestId('cameraShutter').click();
    await press('使用');
    await press('提交凭证并确认到达');
    await confirm(technician, '仍然提交');
    // The code is read from the customer's screen and typed on the technician's. allTextContents
    // doesn't wait, so the four slots must be there first; '4', '0', '7', '1' would be typed as
    // 4071.
    const digits = customer.getByTestId('customerServiceStartCode').getByTestId(/^code-slot-/);
    await expect(digits).toHaveCount(4);
    await expect(next).toHaveText('开始服务');
    await next.click();
    await technician
      .getByTestId('serviceCodeInput')
      .pressSequentially((await digits.allTextContents()).join(''));
    await goOn('服务完成');
    await expect(bill).toContainText('交易成功');

    await customer.getByRole('button', { name: '评价技师' }).click();
    const review = on(customer, 'customerOrderReview');
    await review.getByTestId('rating').getByRole('button', { name: '5 星' }).click();
    await review.getByPlaceholder('分享一下本次服务的体验吧～').fill('第一天上班就这么稳，肩膀松了。');
    await customer.getByRole('button', { name: '提交评价' }).click();
    await expect(customer.getByText('评价已发布，感谢你的反馈')).toBeVisible();
  });

  // The time passed is 49 hours: two days of 24 hours, and one hour over.
  await test.step('he is paid, and withdraws', async () => {
    // A day until the money is due, and another until it has arrived.
    demo.control.passTime(49 * 60 * 60_000);
    await technician.goBack();
    await openTab(technician, '工作台');
    await press('收入明细');
    await technician.getByTestId('workerFinanceWithdrawButton').click();
    await technician.getByLabel('提现金额').fill('100');
    await press('确认提现');
    await expect(on(technician, 'withdrawal')).toContainText('处理中');
    // Looks past the screen into the platform's own records: one tap has made exactly one
    // withdrawal.
    expect(demo.use(workerFinance).actions.withdrawalsOf(newcomerId)).toHaveLength(1);
  });

  await test.step('the customer asks the platform about the bill', async () => {
    // Each page must be gone before the next step back, or the second could come while the first
    // is still closing.
    for (const route of ['customerOrderDetail', 'orders']) {
      await customer.goBack();
      await expect(on(customer, route)).toHaveCount(0);
    }
    await openTab(customer, '我的');
    await customer.getByTestId('customerSupportChatTool').click();
    const support = on(customer, 'supportChat');
    await support.getByTestId('chatComposerMore').click();
    await support.getByRole('button', { name: '订单' }).click();
    await customer
      .getByTestId(/^sendOrder:/)
      .first()
      .click();
    await support.getByTestId('chatComposerInput').fill('出行费是怎么算的？');
    await customer.keyboard.press('Enter');
    const { answer, postsOf } = demo.use(supportChat).actions;
    // The answer below goes straight to the platform, so the order and the question must have
    // arrived there first, in that order. Earlier posts don't matter: TEXT, ORDER, TEXT passes by
    // its last two.
    await expect
      .poll(() =>
        postsOf(visitedId)
          .map(({ type }) => type)
          .slice(-2),
      )
      .toEqual(['ORDER', 'TEXT']);
    // The amount is just part of the reply's wording and isn't compared with the bill.
    answer(visitedId, '按技师出发地到您家的距离计算，这单是 10 元。');
    await expect(support.getByTestId('supportMessages').getByText('这单是 10 元')).toBeVisible();
  });
  await atHome.close();
});
