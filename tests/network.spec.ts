import type { Page } from '@playwright/test';
import { realtime } from '#demo/areas/realtime.ts';
import { sessions } from '#demo/areas/sessions.ts';
import { expect, test } from './fixtures.ts';

const value = (page: Page, label: string) => page.getByLabel(label, { exact: true });
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

async function signIn(open: (path: string) => Promise<Page>) {
  const page = await open('/lab/network.html');
  await press(page, '登录');
  await expect(value(page, '账号')).toHaveText('account-13800000001');
  return page;
}

test('a session outlives its token, a lost answer and a reload', async ({ open, demo, expectedErrors }) => {
  expectedErrors.push(/Failed to load resource/);
  const refreshes = () => demo.control.requests('POST /public/auth/refresh');
  const page = await signIn(open);

  demo.use(sessions).actions.expireAccessTokens();
  await press(page, '同时问三次');
  await expect(value(page, '回答')).toHaveText('好 好 好');
  expect(refreshes()).toHaveLength(1);

  demo.use(sessions).actions.expireAccessTokens();
  demo.control.disturb('POST /public/auth/refresh', { delayMs: 2000 });
  await press(page, '同时问三次');
  await expect.poll(() => refreshes().length).toBe(2);
  await page.reload();
  await expect(value(page, '账号')).toHaveText('account-13800000001');
  await press(page, '同时问三次');
  await expect(value(page, '回答')).toHaveText('好 好 好');
  const [, interrupted, repeated] = refreshes().map(({ body }) => body);
  expect(repeated).toEqual(interrupted);
});

test('the socket comes back after every kind of end', async ({ open, demo }) => {
  const page = await signIn(open);
  const connections = async (count: number) => {
    await expect(value(page, '订单连接')).toHaveText(String(count));
  };
  await connections(1);
  await expect(value(page, '聊天连接')).toHaveText('1');

  demo.use(realtime).actions.loseConnections();
  await connections(2);
  demo.use(realtime).actions.endOrders();
  await connections(3);
  await expect(value(page, '聊天连接')).toHaveText('2');

  // Now it is refused at the door and needs a new token.
  demo.use(sessions).actions.expireAccessTokens();
  demo.use(realtime).actions.loseConnections();
  await connections(4);
  expect(demo.control.requests('POST /public/auth/refresh')).toHaveLength(1);
});
