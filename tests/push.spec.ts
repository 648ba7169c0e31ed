/*
 * These tests check how the app and the phone around it handle notifications: opening the right
 * page, registering the device, the badge, and the chat that is in view. The played phone stands
 * on one side and records what the app calls; the demo backend stands on the other and knows the
 * registered devices and received requests. playPhone comes before open or reload, since the app
 * meets those settings while it starts. Later changes such as pausing go through window.__host.
 */
import type { Page } from '@playwright/test';
import { conversations } from '#demo/areas/conversations.ts';
import { orderStories } from '#demo/areas/order-stories.ts';
import { push } from '#demo/areas/push.ts';
import { accountIdOf, people } from '#demo/people.ts';
import type { HostChannel } from '#platform/host/index.ts';
import { expect, test } from './fixtures.ts';
import { playPhone, signIn, signOut, tapNotification } from './steps.ts';

const [customer, , technician] = people;
const pushChannel = 'cn.kestrafe.customer/getui_push';

/**
 * Returns the first argument of each recorded call, in the order of the calls. The callback runs
 * inside the browser and cannot see variables of the test, so channel and method are handed over
 * as its argument.
 */
const hostCalls = (page: Page, channel: HostChannel, method: string) =>
  page.evaluate(([channel, method]) => window.__host?.calls(channel, method).map(({ args }) => args[0]), [
    channel,
    method,
  ] as const);

test('a notification that starts the app opens its order, in the role of a technician', async ({
  open,
  page,
  demo,
}) => {
  await playPhone(page, { consent: true });
  await open();
  await signIn(page, technician);

  const orderId = demo.use(orderStories).actions.create({ service: 'head', until: 'pay' });
  const opened = { pushDeliveryId: 'd1', type: 'ORDER_CHANGED', orderId, targetMode: 'WORKER' };
  // The phone holds the tapped notification as JSON text, and the reload plays the start of the
  // app that finds it.
  await playPhone(page, { opened: JSON.stringify(opened) });
  await page.reload();
  await expect(page.getByRole('button', { name: '拒绝订单' })).toBeVisible();
  // Going back from the order must land on the technician's own start page, although no page was
  // visited before it.
  await page.evaluate(() => window.__host?.back());
  await expect(page.getByRole('heading', { name: '接单位置' })).toBeVisible();
  // The opening is reported under the delivery id d1, and exactly once.
  expect(demo.control.requests('POST /account/push-notifications/d1/opened')).toHaveLength(1);
});

test('the person is asked about notifications once, and their device is known until they sign out', async ({
  open,
  page,
  demo,
}) => {
  await playPhone(page, {
    consent: true,
    device: { brand: 'HUAWEI', manufacturer: 'HUAWEI', model: 'P60', androidRelease: '12' },
    // Or the home page would ask for the location next.
    permissions: { location: 'granted' },
  });
  await open();
  await signIn(page, technician);
  const question = page.getByRole('dialog', { name: '通知权限' });
  await question.getByRole('button', { name: '暂不允许' }).click();
  const devices = () => demo.use(push).actions.devicesOf(accountIdOf(technician));
  // Refusing the question does not keep the device from being registered.
  await expect.poll(devices).toHaveLength(1);

  demo.use(push).actions.setUnreadCount(accountIdOf(technician), 3);
  // Returning to the foreground makes the app pass on the new unread count. It is also when the
  // question could come up again, so its absence is checked after the badge has arrived.
  await page.evaluate(() => window.__host?.set({ lifecycle: 'paused' }));
  await page.evaluate(() => window.__host?.set({ lifecycle: 'resumed' }));
  await expect.poll(() => hostCalls(page, pushChannel, 'setBadge')).toContainEqual({ count: 3 });
  await expect(question).toBeHidden();
  // 暂不允许 answers the app's own dialog, so the system's question must never have been asked.
  expect(await hostCalls(page, 'cn.kestrafe.customer/platform', 'requestPermission')).toEqual([]);

  await signOut(page);
  await expect.poll(() => hostCalls(page, pushChannel, 'resetBadge')).toHaveLength(1);
  expect(devices()).toEqual([]);
});

test('who signs out without network gets no more notifications once it has returned', async ({
  open,
  page,
  demo,
}) => {
  await playPhone(page, { consent: true, permissions: { notifications: 'granted' } });
  await open();
  await signIn(page, technician);
  const devices = () => demo.use(push).actions.devicesOf(accountIdOf(technician));
  const logouts = () => demo.control.requests('POST /account/logout');
  await expect.poll(devices).toHaveLength(1);

  const backend = '**/api/v1/**';
  // Requests are cut off in the browser and never reach the demo. Signing out must still work on
  // the phone and survive a reload, while the backend goes on knowing the device.
  await page.route(backend, (route) => route.abort('internetdisconnected'));
  await signOut(page);
  await expect(page.getByTestId('passwordLoginButton')).toBeVisible();
  await page.reload();
  await expect(page.getByTestId('passwordLoginButton')).toBeVisible();
  expect(devices()).toHaveLength(1);

  // By now the access token has expired.
  const threeHours = 3 * 3_600_000;
  demo.control.passTime(threeHours);
  // Both clocks move by 10,800,000 ms, so the page and the demo agree on the time.
  await page.clock.setSystemTime(Date.now() + threeHours);
  await page.unroute(backend);
  // The network must be back before the phone announces it, or the logout still owed would be cut
  // off again.
  await page.evaluate(() => window.__host?.event('cn.kestrafe.customer/network_recovery', null));
  await expect.poll(devices).toHaveLength(0);
  // The list holds every logout that reached the demo. A first try turned down for an expired
  // token would add a second status to it.
  await expect.poll(() => logouts().map(({ status }) => status)).toEqual([204]);

  await page.reload();
  await signIn(page, technician);
  await expect.poll(devices).toHaveLength(1);
  // The owed logout must be forgotten once done; sent again, it could remove the device that was
  // just registered.
  expect(logouts()).toHaveLength(1);
});

test('the host alerts for no chat that the person sees', async ({ open, page, demo }) => {
  const [message] = demo
    .use(conversations)
    .actions.messagesOf(accountIdOf(customer), accountIdOf(technician));
  const conversationId = message?.conversationId;
  await playPhone(page, { consent: true });
  await open();
  await signIn(page, technician);
  // A badge call shows that the push side is running before the notification is tapped.
  await expect.poll(() => hostCalls(page, pushChannel, 'setBadge')).not.toHaveLength(0);
  await tapNotification(page, { type: 'MESSAGE_RECEIVED', conversationId });
  await expect(page.getByRole('heading', { name: customer.name })).toBeVisible();
  await page.evaluate(() => window.__host?.set({ lifecycle: 'paused' }));
  await page.evaluate(() => window.__host?.set({ lifecycle: 'resumed' }));
  await page.evaluate(() => window.__host?.back());
  const told = () => hostCalls(page, 'cn.kestrafe.customer/apns_push', 'setVisibleConversation');
  // Opening the chat names it, pausing clears it, resuming names it again and going back clears
  // it. The whole list is compared, so an extra or repeated call fails too.
  await expect
    .poll(told)
    .toEqual([conversationId, null, conversationId, null].map((conversationId) => ({ conversationId })));
});
