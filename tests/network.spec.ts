import { createHash, randomBytes } from 'node:crypto';
import type { Page } from '@playwright/test';
import { realtime } from '#demo/areas/realtime.ts';
import { sessions } from '#demo/areas/sessions.ts';
import { uploads } from '#demo/areas/uploads.ts';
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

test('an interrupted video goes on with its next part after a restart', async ({
  open,
  demo,
  expectedErrors,
}) => {
  // So the backend says that no upload for this message was begun yet.
  expectedErrors.push(/404 .*\/uploads\/deferred/);
  const page = await signIn(open);
  const video = randomBytes(20 * 1024 * 1024);
  await page.getByLabel('视频').setInputFiles({ name: 'visit.mp4', mimeType: 'video/mp4', buffer: video });
  await expect(value(page, '进度')).toHaveText('已存好');
  const sentParts = () =>
    demo.control
      .requests('POST /account/conversations/lab/uploads/*/parts/*')
      .map(({ path }) => Number(path.at(-1)));

  demo.control.disturb('POST /account/conversations/lab/uploads/*/parts/4', {
    lose: 'request',
    delayMs: 2000,
  });
  await press(page, '发送视频');
  await expect.poll(sentParts).toEqual([1, 2, 3, 4]);
  await expect(value(page, '进度')).toHaveText('75%');

  await page.reload();
  await press(page, '发送视频');
  await expect(value(page, '进度')).toHaveText('已发送');
  expect(sentParts()).toEqual([1, 2, 3, 4, 4]);
  expect(demo.use(uploads).actions.checksum('lab-video')).toBe(
    createHash('sha256').update(video).digest('hex'),
  );
});
