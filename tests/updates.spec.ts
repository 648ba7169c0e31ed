import { appVersions } from '#demo/areas/app-versions.ts';
import { conversations } from '#demo/areas/conversations.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import { playPhone, signIn, tapNotification } from './steps.ts';

const [customer, , technician] = people;

test('a new version is offered once, and nobody gets past a required one', async ({ page, open, demo }) => {
  const { publish } = demo.use(appVersions).actions;
  const update = page.getByRole('dialog', { name: '发现新版本' });
  const comeBack = async () => {
    await page.evaluate(() => window.__host?.set({ lifecycle: 'paused' }));
    await page.evaluate(() => window.__host?.set({ lifecycle: 'resumed' }));
  };
  await playPhone(page, { consent: true });
  await open();
  await signIn(page, customer);

  publish(2);
  await comeBack();
  await expect(update).toContainText('v1.2.0');
  await update.getByRole('button', { name: '稍后再说' }).click();
  await expect(update).toHaveCount(0);
  const checks = demo.control.requests('GET /public/app-versions/check').length;
  await comeBack();
  await expect.poll(() => demo.control.requests('GET /public/app-versions/check')[checks]?.status).toBe(200);

  // If the offer had come again, it would lie in the way of this one.
  publish(3, 3);
  await expect(async () => {
    await comeBack();
    await expect(update).toContainText('v1.3.0', { timeout: 500 });
  }).toPass();
  await page.evaluate(() => window.__host?.back());
  await page.keyboard.press('Escape');
  await page.touchscreen.tap(5, 5);
  const [{ conversationId } = {}] = demo
    .use(conversations)
    .actions.messagesOf(accountIdOf(customer), accountIdOf(technician));
  await tapNotification(page, { type: 'MESSAGE_RECEIVED', conversationId });
  await update.getByRole('button', { name: '立即升级' }).click();
  await expect
    .poll(() => page.evaluate(() => window.__host?.calls('cn.kestrafe.customer/platform', 'openLink').length))
    .toBe(1);
  await expect(update).toBeVisible();
  await expect(page.getByRole('heading', { name: technician.name })).toHaveCount(0);
});
