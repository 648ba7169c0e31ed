/*
 * Tells what people find on the home page and what leads on from it: the place, technicians near
 * it, banners, invitations and coupons. The first three tests get to the same three technicians by
 * different roads: an address chosen by hand, a permission given later, and a backend that comes
 * back. The others prepare their data through the demo's actions before the app is opened and then
 * check what the app makes of it.
 */
import type { Page } from '@playwright/test';
import { coupons } from '#demo/areas/coupons.ts';
import { invitations } from '#demo/areas/invitations.ts';
import { realtime } from '#demo/areas/realtime.ts';
import { shopWindow } from '#demo/areas/shop-window.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { technicians } from '#demo/world/technicians.ts';
import { expect, test } from './fixtures.ts';
import { Hand } from './hand.ts';
import { goToWork, inHangzhou, on, openTab, playPhone, press, signIn, signOut } from './steps.ts';

const [customer, , technician, newcomer] = people;

/** Where the phone may not tell the place, the person does. */
async function chooseAddress(page: Page) {
  // The cards are looked for inside the page for picking an address, so that one shown on another
  // page isn't taken by mistake.
  await press(page, '选择地址');
  await page.locator('[data-route="pickAddress"] [data-testid^=addressCard_]').first().click();
}

test('who keeps the place to themselves chooses one by hand, finds the home filled and books', async ({
  page,
  open,
}) => {
  // The phone refuses when it is asked for the place. In the next test the permission is denied
  // from the start and is given later.
  await playPhone(page, { consent: true, whenAsked: { location: 'denied' } });
  await open();
  await signIn(page, customer);
  await expect(page.getByText('选择服务地址')).toBeVisible();
  await chooseAddress(page);

  await expect(page.locator('[data-testid^=homeWorkerTile_]')).toHaveCount(3);
  await expect(page.getByTestId('homeCurrentLocationButton')).not.toHaveText('选择位置');
  await page.getByTestId('homeMoreServices').click();
  await page.getByTestId('serviceCatalogAction_head').click();
  await expect(on(page, 'booking').getByText('头部舒压')).toBeVisible();
});

test('who allows the place in the phone’s settings finds technicians on the way back', async ({
  page,
  open,
}) => {
  await playPhone(page, { ...inHangzhou, permissions: { location: 'denied' } });
  await open();
  await signIn(page, customer);
  await expect(page.getByText('选择服务地址')).toBeVisible();
  // Mimics a visit to the phone's settings. The permission is set together with the return, so it
  // is already there when the app, on coming back, looks again.
  await page.evaluate((permissions) => {
    window.__host?.set({ lifecycle: 'paused' });
    window.__host?.set({ permissions, lifecycle: 'resumed' });
  }, inHangzhou.permissions);
  await expect(page.locator('[data-testid^=homeWorkerTile_]')).toHaveCount(3);
});

test('after a long outage of the backend the home finds the place and its technicians by itself', async ({
  page,
  open,
  demo,
  expectedErrors,
}) => {
  // The requests that are aborted below may leave this error, and the `page` fixture fails a test
  // for errors it doesn't expect. Adding to the array now is in time, since the fixture reads it
  // after the test has ended.
  expectedErrors.push(/ERR_FAILED/);
  // Installed before the app opens, so that the app's timers run on this clock and the long outage
  // needn't be waited for.
  await page.clock.install();
  await playPhone(page, inHangzhou);
  const location = '**/customer/location/*';
  await page.route(location, (request) => request.abort());
  await open();
  await signIn(page, customer);
  await expect(page.getByText('选择服务地址')).toBeVisible();
  // Nothing is tried by itself any more.
  for (let tries = 0; tries < 12; tries += 1) await page.clock.runFor(7_000);
  // By now 12 times 7 seconds, 84 in all, have passed on the page's clock. The way is free again,
  // but nothing on the page has been touched.
  await page.unroute(location);
  // Losing the connection makes the app connect anew, which is its sign that the backend is there.
  // Each try below moves the clock on by 5 seconds, so that pauses between attempts pass quickly.
  demo.use(realtime).actions.loseConnections();
  await expect(async () => {
    await page.clock.runFor(5_000);
    await expect(page.locator('[data-testid^=homeWorkerTile_]')).toHaveCount(3, { timeout: 500 });
  }).toPass();
});

test('three banners go round without an end, and a tap opens the service of the one in view', async ({
  page,
  open,
  demo,
}) => {
  demo.use(shopWindow).actions.showBanners(3);
  await playPhone(page, { consent: true });
  await open();
  await signIn(page, customer);
  // Banners out of view are inert, so this finds the one in view and is looked up anew after each
  // drag.
  const banner = page.getByTestId('homeBannerPageView').locator(':not([inert]) > button');
  const hand = await Hand.on(page);
  await expect(banner).toHaveAccessibleName(/^技师上门/);
  // A pull to the right goes back, and from the first banner that leads to the third. Two pulls to
  // the left then pass the first again and reach the second.
  await hand.drag({ x: 80, y: 150 }, { x: 200, y: 0 });
  await expect(banner).toHaveAccessibleName(/^今晚早点睡/);
  await hand.drag({ x: 280, y: 150 }, { x: -200, y: 0 });
  await expect(banner).toHaveAccessibleName(/^技师上门/);
  await hand.drag({ x: 280, y: 150 }, { x: -200, y: 0 });
  await expect(banner).toHaveAccessibleName(/^给肩膀放个假/);
  await banner.tap();
  await expect(on(page, 'booking').getByText('肩颈舒缓')).toBeVisible();
});

test('a newcomer says once, and for good, who invited them', async ({ page, open, demo }) => {
  const { codeOf } = demo.use(invitations).actions;
  await playPhone(page, { consent: true });
  await open();
  await signIn(page, newcomer);
  await openTab(page, '我的');
  await page.getByText('分享邀请码 邀请好友').click();
  await page.getByTestId('profileInviterBindingEntry').click();

  const code = page.getByTestId('bindInviterCodeField');
  const submit = page.getByTestId('bindInviterSubmit');
  // The newcomer's own code in small letters must still be recognised as theirs, or the message
  // would be a different one.
  await code.pressSequentially(`${codeOf(accountIdOf(newcomer))}`.toLowerCase());
  await submit.click();
  await expect(page.getByText('不能绑定自己的邀请码')).toBeVisible();

  // Spaces around the code, as they come with copying, must do no harm. Cancelling the question
  // then leaves nothing bound, and the same code can be submitted again.
  await code.fill(` ${codeOf(accountIdOf(customer))} `);
  await submit.click();
  await expect(page.getByTestId('inviterConfirmName')).toHaveText(customer.name);
  await page.getByTestId('confirmDialogCancel').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  const refuse = { status: 503, code: 'BUSY', message: '系统繁忙' } as const;
  // The second of delay gives time to go back before the refusal comes, so the message has to
  // reach somebody who has left the form.
  demo.control.disturb('POST /customer/invitation/binding', { delayMs: 1000, refuse });
  await submit.click();
  await press(page, '确认');
  await page.goBack();
  await expect(page.getByText('邀请人可能未绑定，请返回查看')).toBeVisible();

  // The refused attempt has bound nobody, so the entry still leads to the form and the same code
  // now goes through.
  await page.getByTestId('profileInviterBindingEntry').click();
  await code.fill(` ${codeOf(accountIdOf(customer))} `);
  await submit.click();
  await press(page, '确认');
  await expect(page.getByText('邀请人已绑定')).toBeVisible();
  await expect(page.getByTestId('profileInviterBindingEntry')).toContainText(customer.name);
});

test('a technician’s coupon that was claimed makes the visit cheaper; one that wasn’t can be taken back', async ({
  page,
  open,
  demo,
}) => {
  const { offer, claim } = demo.use(coupons).actions;
  // The two lists have no number in common but the phone, so that is what links the person to the
  // technician's `workerNo`.
  const workerNo = technicians.find(({ phone }) => phone === technician.phone)?.workerNo ?? '';
  const claimed = claim(offer(workerNo, accountIdOf(customer)));
  await playPhone(page, { consent: true });
  await open();
  await signIn(page, customer);
  await openTab(page, '我的');
  await press(page, '优惠券');
  const coupon = page.getByTestId(`workerCouponCard:${claimed}`);
  await (await Hand.on(page)).readOnTo(coupon);
  await coupon.getByRole('button', { name: '去使用' }).last().click();
  // This phone was given no place, so an address has to be chosen before the technician can be
  // booked.
  await chooseAddress(page);
  await on(page, 'workerDetail').getByRole('button', { name: '立即预约' }).first().click();
  await expect(page.getByTestId('bookingCouponValue')).toContainText('-¥20');

  await page.reload();
  await signOut(page);
  await signIn(page, technician);
  await goToWork(page);
  await openTab(page, '我的');
  await press(page, '发券记录');
  const takeBack = page.getByRole('button', { name: '撤回', exact: true });
  await expect(takeBack.first()).toBeVisible();
  // `count` doesn't wait, so the first button has to be visible before. The number is taken from
  // the page, as the test needs to know only that one offer fewer remains.
  const offers = await takeBack.count();
  await takeBack.first().click();
  await press(page, '确认撤回');
  await expect(page.getByText('优惠券已撤回')).toBeVisible();
  await expect(takeBack).toHaveCount(offers - 1);
});
