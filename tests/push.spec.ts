import type { Page } from '@playwright/test';
import { demoPassword } from '#demo/areas/sessions.ts';
import type { HostSceneChange } from '#platform/host/host-script.ts';
import { expect, test } from './fixtures.ts';

// The whole application with plain pages for what notifications open.
const app = '/lab/push.html';
const technician = '13800000003';

const playPhone = (page: Page, scene: HostSceneChange) =>
  page.addInitScript((scene) => {
    window.__hostScene = scene;
  }, scene);

async function signIn(page: Page, phone: string) {
  await page.getByRole('button', { name: '密码登录' }).click();
  await page.getByPlaceholder('手机号').fill(phone);
  await page.getByPlaceholder('密码').fill(demoPassword);
  await page.getByRole('button', { name: '登录', exact: true }).click();
  await page.getByRole('button', { name: '同意并登录' }).click();
  await expect(page.getByRole('tablist').or(page.getByRole('navigation'))).toBeVisible();
}

test('a notification that starts the app opens its order, in the role of a technician', async ({
  open,
  page,
  demo,
}) => {
  await playPhone(page, {});
  await open(app);
  await signIn(page, technician);
  await page.screenshot({ path: '/tmp/push-1.png' });

  await playPhone(page, {
    opened: JSON.stringify({
      pushDeliveryId: 'd1',
      type: 'ORDER_CHANGED',
      orderId: 'o-7',
      targetMode: 'WORKER',
    }),
  });
  await page.reload();
  await expect(page.getByRole('heading', { name: '技师订单 o-7' })).toBeVisible();
  await page.screenshot({ path: '/tmp/push-2.png' });
  await page.evaluate(() => window.__host?.back());
  await expect(page.getByText('工作台').first()).toBeVisible();
  await page.screenshot({ path: '/tmp/push-3.png' });
  expect(demo.control.requests('POST /account/push-notifications/d1/opened')).toHaveLength(1);
});
