import type { Page } from '@playwright/test';
import { accountBlocks } from '#demo/areas/account-blocks.ts';
import { appVersions } from '#demo/areas/app-versions.ts';
import { coupons } from '#demo/areas/coupons.ts';
import { orders } from '#demo/areas/orders.ts';
import { workerServiceAreas } from '#demo/areas/worker-service-areas.ts';
import { accountIdOf, people } from '#demo/people.ts';
import type { Demo } from '#demo/start-demo.ts';
import { technicians } from '#demo/world/technicians.ts';
import { expect, test } from './fixtures.ts';
import { Hand } from './hand.ts';
import {
  goOnToChat,
  holdUp,
  on,
  openTab,
  openWorkerPicker,
  playPhone,
  press,
  signIn,
  tabs,
} from './steps.ts';

const [lin] = people;

test.beforeEach(({ demo }) => demo.control.takeOver());

/** Chooses a service on the home page and the first technician; the page finds address and time by itself. */
async function beginBooking(page: Page) {
  await playPhone(page, { consent: true });
  await page.goto('/');
  await signIn(page, lin);
  await chooseVisit(page);
}

async function chooseVisit(page: Page) {
  await page.getByRole('button', { name: '中式全身推拿' }).click();
  await openWorkerPicker(page);
  await on(page, 'workerPicker').getByRole('button', { name: '选择' }).first().click();
  await fareStands(page);
}

/** Until then nothing can be paid. */
const fareStands = (page: Page) => expect(page.getByTestId('bookingFareDetailsRow')).toContainText('¥');

async function bookForTomorrow(page: Page) {
  const time = page.getByTestId('bookingTimeSelector');
  const before = (await time.textContent()) ?? '';
  await time.click();
  await page.getByRole('radio', { name: '明天' }).click();
  // The first one may be proposed already: in the evening nobody is free today.
  await page.getByTestId('bookingTimeGrid').getByRole('radio').nth(1).click();
  await page.getByRole('button', { name: '确认预约时间' }).click();
  await expect(time).not.toHaveText(before);
  await fareStands(page);
}

const submit = (page: Page) => page.getByTestId('bookingSubmitButton').click();

async function confirmPayment(page: Page) {
  const button = page.getByTestId('confirmContinuePayment');
  await button.click();
  await expect(button).toHaveCount(0);
}

/** The page may know before it asks how to pay: anything that was asked of the backend has told it the time. */
async function submitUntil(page: Page, message: string) {
  await submit(page);
  const outcome = page.getByText(message);
  const payment = page.getByTestId('confirmContinuePayment');
  await expect(payment.or(outcome)).toBeVisible();
  if (await payment.isVisible()) await confirmPayment(page);
  await expect(outcome).toBeVisible();
}

async function payInWechat(page: Page) {
  await page.frameLocator('iframe[title="微信"]').getByRole('button', { name: '确认付款' }).click();
  await expect(page.frameLocator('iframe[title="微信"]').getByText('支付成功')).toBeVisible();
  await page.getByRole('button', { name: '返回澜栖汇' }).click();
  // Until it has gone, going back would only close it.
  await expect(page.locator('iframe[title="微信"]')).toHaveCount(0);
}

/** What has come of the customer's bookings; the world begins with others. */
const newOrders = (demo: Demo) =>
  demo
    .use(orders)
    .all.filter(({ customer, createdAt }) => customer.id === accountIdOf(lin) && createdAt > beganAt);
let beganAt: Date;
test.beforeEach(() => {
  beganAt = new Date();
});

test('a visit is booked from the home, with a coupon, and paid with WeChat', async ({ page, demo }) => {
  await beginBooking(page);
  await bookForTomorrow(page);
  await page.getByTestId('bookingCouponValue').click();
  await page.getByTestId('selectCoupon:coupon-30').click();
  await page.getByTestId('bookingRemark').click();
  await page.getByRole('button', { name: '家中有宠物' }).click();
  await page.getByRole('button', { name: '完成' }).click();
  await expect(page.getByTestId('bookingCouponValue')).toContainText('-¥30');
  await submit(page);
  await confirmPayment(page);
  await payInWechat(page);
  await expect(page.getByRole('dialog').getByText('支付成功')).toBeVisible();
  await page.getByRole('button', { name: '查看订单' }).click();
  await expect(page.getByRole('heading', { name: '我的订单' })).toBeVisible();
  expect(newOrders(demo)).toMatchObject([
    { status: 'PENDING_WORKER_ACCEPTANCE', couponId: 'coupon-30', remark: '家中有宠物' },
  ]);
});

test('Alipay’s page may be left unpaid; the order waits, also for an app that was closed', async ({
  page,
  demo,
}) => {
  await beginBooking(page);
  await submit(page);
  await page.getByRole('radio', { name: '支付宝支付' }).click();
  await confirmPayment(page);
  const alipay = page.frameLocator('iframe');
  await expect(alipay.getByRole('button', { name: '确认付款' })).toBeVisible();
  expect(newOrders(demo)).toMatchObject([{ status: 'PENDING_PAYMENT' }]);

  await page.reload();
  await page.getByTestId('bottomNavigationBar').getByRole('button', { name: '我的' }).click();
  await page.getByText('待付款').first().click();
  await expect(page.getByRole('tab', { name: /^待付款/ })).toHaveAttribute('aria-selected', 'true');
  await page.locator('[role=tabpanel]:not([inert])').getByRole('button', { name: '去支付' }).first().click();
  await confirmPayment(page);
  await alipay.getByRole('button', { name: '确认付款' }).click();
  await expect(alipay.getByText('支付成功')).toBeVisible();
  await page.getByRole('button', { name: '查看结果' }).click();
  await expect(page.getByText('支付成功，订单已发送给技师')).toBeVisible();
  expect(newOrders(demo)).toMatchObject([{ status: 'PENDING_WORKER_ACCEPTANCE' }]);
});

test('a friend pays for a visit', async ({ page, demo }) => {
  await beginBooking(page);
  await submit(page);
  await page.getByRole('button', { name: '找人代付' }).click();
  await page.getByRole('button', { name: '发给微信好友' }).click();
  await payInWechat(page);
  await expect(page.getByText('订单已支付')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('heading', { name: '我的订单' })).toBeVisible();
  expect(newOrders(demo)).toMatchObject([{ status: 'PENDING_WORKER_ACCEPTANCE' }]);
});

test('the answer to an order gets lost: it is one order, paid once', async ({ page, demo }) => {
  await beginBooking(page);
  demo.control.disturb('POST /customer/orders', { lose: 'answer' });
  await submit(page);
  await confirmPayment(page);
  await payInWechat(page);
  await expect(page.getByRole('dialog').getByText('支付成功')).toBeVisible();
  expect(newOrders(demo)).toMatchObject([{ payments: [{ status: 'SUCCEEDED' }] }]);
});

test('the app is killed while it orders: the order is in the list', async ({ page, demo }) => {
  await beginBooking(page);
  await bookForTomorrow(page);
  demo.control.disturb('POST /customer/orders', { delayMs: 1000 });
  await submit(page);
  await confirmPayment(page);
  await expect.poll(() => demo.control.requests('POST /customer/orders')).toHaveLength(1);
  await page.goto('about:blank');
  await expect.poll(() => newOrders(demo)).toHaveLength(1);
  await page.goto('/');
  await openTab(page, '我的');
  await page.getByTestId('customerOrderPendingPayment').click();
  await page.getByRole('button', { name: '去支付' }).first().click();
  await confirmPayment(page);
  await payInWechat(page);
  await expect.poll(() => newOrders(demo)).toMatchObject([{ payments: [{ status: 'SUCCEEDED' }] }]);
});

const conflict = { status: 409, code: 'ORDER_REQUEST_CONFLICT', message: '请求冲突' } as const;
for (const [outcome, told, refusal] of [
  ['made', '尚未完成支付，可在订单页继续支付', undefined],
  ['refused', '请先在我的订单核对上次提交的预约', conflict],
] as const) {
  test(`whoever answers a message while the order is ${outcome} can write on`, async ({ page, demo }) => {
    await beginBooking(page);
    const answer = await holdUp(page, 'POST /customer/orders', refusal);
    await submit(page);
    await confirmPayment(page);
    await goOnToChat(page, demo, lin);
    const field = on(page, 'chat').getByRole('textbox');
    await field.fill('门铃坏了，请先打电话');
    await answer();
    await expect(page.getByText(told)).toBeVisible();
    await expect(field).toHaveValue('门铃坏了，请先打电话');
    await page.goBack();
    await expect(tabs(page)).toBeVisible();
  });
}

for (const isPaid of [true, false]) {
  test(`a new version is offered on the way back from WeChat, and hides no order that is ${isPaid ? 'paid' : 'unpaid'}`, async ({
    page,
    demo,
  }) => {
    await beginBooking(page);
    await submit(page);
    await confirmPayment(page);
    demo.use(appVersions).actions.publish(2);
    if (isPaid) await payInWechat(page);
    else await press(page, '返回澜栖汇');
    await expect(on(page, isPaid ? 'paymentSuccess' : 'orders')).toBeAttached();
    await page.getByRole('dialog', { name: '发现新版本' }).getByRole('button', { name: '稍后再说' }).click();
    if (isPaid) await press(page, '查看订单');
    await expect(page.getByRole('heading', { name: '我的订单' })).toBeVisible();
  });
}

test('what changes at the last moment is told before anything is paid', async ({ page, demo }) => {
  await beginBooking(page);
  await bookForTomorrow(page);
  demo.control.disturb('POST /customer/orders', {
    refuse: { status: 403, code: 'VERIFIED_PHONE_REQUIRED', message: '请先绑定手机号' },
  });
  await submit(page);
  await confirmPayment(page);
  await page
    .getByRole('dialog', { name: '请先绑定手机号' })
    .getByRole('button', { name: '暂不绑定' })
    .click();

  await page.getByTestId('bookingCouponValue').click();
  await page.getByTestId('selectCoupon:coupon-85').click();
  await expect(page.getByTestId('bookingCouponValue')).toContainText('-¥');
  demo.use(coupons).actions.withdraw('coupon-85');
  await submit(page);
  await confirmPayment(page);
  await expect(page.getByText('优惠券已不可用，请重新确认应付金额')).toBeVisible();

  demo.control.passTime(11 * 60_000);
  await submitUntil(page, '出行费报价已更新，请确认费用后再次点击支付');

  const workerNo = demo.control.requests('GET /customer/workers/fare-estimate').at(-1)?.query.workerNo;
  demo.use(workerServiceAreas).actions.rest(workerNo ?? '');
  await submitUntil(page, '该技师的这个时间刚刚被约走，请重新选择时间');
  await expect(page.getByText('该服务技师当前时段不可预约')).toBeVisible();
  expect(newOrders(demo)).toEqual([]);
});

test('an address that the technician doesn’t serve is asked about by itself, and when it is chosen again', async ({
  page,
  demo,
}) => {
  await playPhone(page, { consent: true });
  await page.goto('/');
  await signIn(page, lin);
  await page.getByRole('button', { name: '中式全身推拿' }).click();
  await openWorkerPicker(page);
  const card = on(page, 'workerPicker')
    .getByTestId(/^workerCard_/)
    .first();
  const workerNo = (await card.getAttribute('data-testid'))?.split('_')[1];
  const request = `GET /customer/workers/${workerNo}` as const;
  const refuse = {
    status: 409,
    code: 'CUSTOMER_WORKER_NOT_AVAILABLE',
    message: '该技师暂不服务你所在的城市',
  } as const;
  // Whoever answers a message meanwhile is asked once they are back.
  const answer = await holdUp(page, request, refuse);
  await card.getByRole('button', { name: '选择' }).click();
  await goOnToChat(page, demo, lin);
  await answer();
  const question = page.getByRole('dialog', { name: '该服务技师暂不服务此地址' });
  await page.goBack();
  await expect(question).toBeVisible();
  await page.goBack();
  await expect(question).toBeHidden();
  await submit(page);
  await expect(page.getByText('请选择服务时间')).toBeVisible();
  demo.control.disturb(request, { refuse });
  await page.getByTestId('bookingFixedAddressArea').click();
  await page.getByRole('button', { name: /海创园/ }).click();
  await question.getByRole('button', { name: '更换技师' }).click();
  await expect(on(page, 'workerPicker')).toBeVisible();
  await page.goBack();
  await expect(page.getByTestId('bookingWorkerSelector')).toContainText('请选择');
});

test('an address that was just located can be chosen though the list hangs', async ({ page, demo }) => {
  await beginBooking(page);
  const place = page.getByTestId('bookingFixedAddressArea');
  await place.click();
  await page.getByRole('button', { name: /地址尚未定位/ }).click();
  await page.getByTestId('customerAddressSearchEntry').click();
  await page.getByTestId('customerAddressSearchField').fill('玉泉');
  await page.getByRole('radio', { name: /玉泉新村/ }).click();
  await page.getByRole('button', { name: '确认地址' }).click();
  demo.control.disturb('GET /customer/addresses', { delayMs: 60_000 });
  await page.getByTestId('customerAddressSaveButton').click();
  await page.getByRole('button', { name: /玉泉新村/ }).click();
  await expect(place).toContainText('玉泉新村');
});

test('a failed list of addresses that is loaded again leaves what was chosen beneath it', async ({
  page,
}) => {
  await playPhone(page, { consent: true });
  await page.goto('/');
  await signIn(page, lin);
  const addresses = '**/customer/addresses';
  await page.route(addresses, (route) => route.abort());
  await page.reload();
  await page.getByRole('button', { name: '中式全身推拿' }).click();
  const remark = page.getByTestId('bookingRemark');
  await remark.click();
  await page.getByRole('button', { name: '家中有宠物' }).click();
  await page.getByRole('button', { name: '完成' }).click();
  await page.getByTestId('bookingFixedAddressArea').click();
  await expect(page.getByText('地址加载失败')).toBeVisible();
  await press(page, '重新加载');
  await expect(page.getByText('地址加载失败')).toBeVisible();
  await page.unroute(addresses);
  // The app may have tried again by itself before.
  await page
    .getByRole('button', { name: '重新加载' })
    .click({ timeout: 2_000 })
    .catch(() => {});
  await page.getByRole('button', { name: /海创园/ }).click();
  await expect(remark).toContainText('家中有宠物');
});

test('a technician who has blocked the customer isn’t booked', async ({ page, demo }) => {
  await playPhone(page, { consent: true });
  await page.goto('/');
  await signIn(page, lin);
  await page.getByRole('button', { name: '中式全身推拿' }).click();
  await openWorkerPicker(page);
  const picker = on(page, 'workerPicker');
  const choice = picker.getByRole('button', { name: '选择' }).first();
  await expect(choice).toBeVisible();
  // From now on no list shows them any more, but this one still does.
  for (const { accountId } of technicians) demo.use(accountBlocks).actions.block(accountId, accountIdOf(lin));
  await choice.click();
  await expect(picker).toBeHidden();
  await press(page, '立即支付');
  await expect(page.getByText('该服务技师当前时段不可预约').first()).toBeVisible();
  expect(demo.control.requests('POST /customer/orders')).toHaveLength(0);
});

test('a finger on the row of services scrolls the booking page', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 480 });
  await beginBooking(page);
  const service = page.locator('[data-route="booking"] [aria-pressed=true]');
  const { x, y } = (await service.boundingBox()) as { x: number; y: number };
  await (await Hand.on(page)).place({ x: x + 20, y: y + 10 }, { x: 0, y: -100 });
  const row = service.locator('..');
  await expect.poll(async () => (await row.boundingBox())?.y).toBeLessThan(y - 50);
  expect(await row.evaluate((tags) => tags.scrollTop)).toBe(0);
});
