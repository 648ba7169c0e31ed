import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { gunzipSync, gzipSync } from 'node:zlib';
import type { Page } from '@playwright/test';
import { conversations } from '#demo/areas/conversations.ts';
import { orderStories } from '#demo/areas/order-stories.ts';
import { orders } from '#demo/areas/orders.ts';
import { accountIdOf, people } from '#demo/people.ts';
import type { Demo } from '#demo/start-demo.ts';
import { technicians } from '#demo/world/technicians.ts';
import { findChromium, quietFlags } from '../scripts/chromium.ts';
import { copyPhone, restorePhone } from './copied-phone.ts';
import { expect, test } from './fixtures.ts';
import { inHangzhou, openTab, playPhone, press, signIn } from './steps.ts';

/*
 * People update the app in the middle of things. `tests/releases/` has a phone of each release, with all that it had
 * stored, and every later one must open it. A release adds its own, made by the very code that ships:
 *
 *   KEEP_RELEASE=1.1.0 npx playwright test tests/releases.spec.ts
 *
 * What it stores for the first time is left behind in `leaveThingsBehind`, and looked for below on phones since then. One
 * that no longer opens shows a fault in the app: it is never made anew.
 */
const phones = 'tests/releases';
const made = process.env.KEEP_RELEASE;

// What is stored for a backend goes by its address, so that has to be the same each time.
test.use({
  baseURL: 'http://phone.localhost',
  proxy: ({ demo }, use) => use({ server: demo.url }),
  launchOptions: {
    executablePath: findChromium(),
    args: [...quietFlags, '--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});
test.beforeEach(({ demo, expectedErrors }) => {
  demo.control.takeOver();
  // No socket gets through the proxy, and some of the demo's pictures have moved since.
  expectedErrors.push(/WebSocket/, /demo\/media/);
});

const [customer] = people;
/** Little is stored for her. */
const technician = technicians.find(({ name }) => name === '方宛秋') as (typeof technicians)[number];

async function start(page: Page) {
  await playPhone(page, { ...inHangzhou, permissions: { ...inHangzhou.permissions, camera: 'granted' } });
  await page.goto('/');
}

async function openChat(page: Page) {
  await openTab(page, '消息');
  const row = page.getByTestId('messagesInbox').getByText(customer.name, { exact: true });
  // The first time, a database is made for the chats.
  await row.click({ timeout: 30_000 });
}

async function openFinance(page: Page) {
  await openTab(page, '我的');
  await page.getByRole('button', { name: '技师工作台' }).click();
  await press(page, '收入明细');
  await page.getByTestId('workerFinanceWithdrawButton').click();
}

/** The form for a technician whose customer has no code, with a photo and a reason. */
async function openStart(page: Page) {
  await openTab(page, '订单');
  await press(page, '开始服务');
  await press(page, '客户无法获取服务码');
}

async function leaveStart(page: Page) {
  await page.goBack();
  await expect(page.getByLabel('情况说明')).toHaveCount(0);
  await page.goBack();
}

/** From the chat with the person. */
async function openReport(page: Page) {
  await press(page, '聊天更多操作');
  await page.getByRole('menuitem', { name: '举报' }).click();
}

const tellVisit = (demo: Demo) =>
  demo.use(orderStories).actions.create({ service: 'head', workerNo: technician.workerNo, until: 'arrive' });

const newestPost = (page: Page) => page.getByTestId('customerFeedEngagement_post-1');
const written = (page: Page) => page.getByTestId('chatComposerInput');
const messages = (page: Page) => page.getByTestId('chatMessages');

const leaveThingsBehind: Parameters<typeof test>[2] = async ({ page, context, demo }) => {
  const visitId = tellVisit(demo);
  await start(page);
  await signIn(page, technician);
  await expect(page.getByTestId('homeServicesCard').getByText('草本足浴')).toBeVisible();
  await openTab(page, '发现');
  await expect(newestPost(page)).toBeVisible();

  for (const lose of ['request', 'request'] as const)
    demo.control.disturb('POST /worker/finance/withdrawals', { lose });
  await openFinance(page);
  await page.getByLabel('提现金额').fill('50');
  await press(page, '确认提现');
  await expect(page.getByText('暂未确认提现是否提交成功')).toBeVisible();
  await page.goBack();
  await openTab(page, '订单');
  await expect(page.getByText('草本足浴')).toBeVisible();

  await openStart(page);
  await page.getByLabel('情况说明').fill('客户手机没电');
  await press(page, '添加图片');
  await expect(page.locator('video')).toHaveJSProperty('readyState', 4);
  await page.getByTestId('cameraShutter').click();
  await press(page, '使用');
  await expect(page.getByRole('button', { name: '删除图片' })).toBeVisible();
  await leaveStart(page);

  await openChat(page);
  await openReport(page);
  await page.getByText('服务问题').click();
  await page.getByLabel('举报内容').fill('约好的时间没有人开门');
  await page.goBack();
  await expect(page.getByLabel('举报内容')).toHaveCount(0);

  const refuse = { status: 400, code: 'MESSAGE_REFUSED', message: '消息含有联系方式' } as const;
  demo.control.disturb('POST /account/conversations/*/messages', { refuse });
  await written(page).fill('加我微信');
  await written(page).press('Enter');
  await expect(messages(page).getByText('消息含有联系方式')).toBeVisible();
  await context.setOffline(true);
  await written(page).fill('我到楼下了');
  await written(page).press('Enter');
  await written(page).fill('电梯坏了');
  await expect(messages(page).getByText('我到楼下了')).toBeVisible();
  // It shows a moment before it is stored.
  await page.waitForTimeout(1_000);
  await context.setOffline(false);
  const phone = { ...(await copyPhone(page)), visitId };
  writeFileSync(`${phones}/${made}.gz`, gzipSync(JSON.stringify(phone), { level: 9 }));
};

if (made) test(`a phone of ${made} is kept`, leaveThingsBehind);

for (const file of readdirSync(phones)) {
  test(`what ${file.replace('.gz', '')} has left on a phone opens`, async ({ page, demo }) => {
    const phone = JSON.parse(gunzipSync(readFileSync(`${phones}/${file}`)).toString());
    Object.assign(demo.use(orders).named(tellVisit(demo)), { id: phone.visitId });
    await restorePhone(page, phone);
    await page.clock.install({ time: Date.parse(phone.copiedAt) + 60_000 });

    await test.step('without a network: who is signed in, as what, their orders and what everybody sees', async () => {
      await page.route('**/api/v1/**', (route) => route.abort());
      await start(page);
      await press(page, '查看订单');
      await expect(page.getByText('草本足浴')).toBeVisible();
      await page.goBack();
      await press(page, '切换用户模式');
      await expect(page.getByTestId('homeServicesCard').getByText('草本足浴')).toBeVisible();
      await page.unrouteAll();
    });

    await test.step('the posts of the last visit, while no newer ones come', async () => {
      await page.route('**/account/worker-posts*', (route) => route.abort());
      await page.reload();
      await openTab(page, '发现');
      await expect(newestPost(page)).toBeVisible();
    });

    await test.step('what was written, and what was sent without an answer', async () => {
      await openChat(page);
      await expect(written(page)).toHaveValue('电梯坏了');
      await expect(messages(page)).toContainText(/加我微信.*我到楼下了/s);
      await written(page).press('Enter');
      const { messagesOf } = demo.use(conversations).actions;
      const arrived = () => messagesOf(technician.accountId, accountIdOf(customer)).slice(-2);
      await expect.poll(() => arrived().map(({ content }) => content)).toEqual(['我到楼下了', '电梯坏了']);
      await page.goBack();
      await openFinance(page);
      await expect(page.getByLabel('提现金额')).toHaveValue('50');
    });

    await test.step('forms that were begun, with their photos', async () => {
      await page.reload();
      await openStart(page);
      await expect(page.getByLabel('情况说明')).toHaveValue('客户手机没电');
      await expect(page.getByRole('button', { name: '删除图片' })).toBeVisible();
      await leaveStart(page);
      await openChat(page);
      await openReport(page);
      await expect(page.getByLabel('举报内容')).toHaveValue('约好的时间没有人开门');
    });
  });
}
