/*
 * Plays the offer of a newer app version in a page whose phone is simulated through
 * `window.__host`. Versions are published straight into the demo backend, and leaving the app and
 * returning makes it check for them. An offer can be put off unless the version is required. A
 * publish has to come before the return that is meant to find it.
 */
import type { Page } from '@playwright/test';
import { appVersions } from '#demo/areas/app-versions.ts';
import { conversations } from '#demo/areas/conversations.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import { openTab, openWorkbench, playPhone, press, signIn, tapNotification } from './steps.ts';

const [customer, , technician] = people;

const offer = (page: Page) => page.getByRole('dialog', { name: '发现新版本' });

/** From another app. */
async function comeBack(page: Page) {
  await page.evaluate(() => window.__host?.set({ lifecycle: 'paused' }));
  await page.evaluate(() => window.__host?.set({ lifecycle: 'resumed' }));
}

test('a new version is offered once, and nobody gets past a required one', async ({ page, open, demo }) => {
  const { publish } = demo.use(appVersions).actions;
  const update = offer(page);
  await playPhone(page, { consent: true });
  await open();
  await signIn(page, customer);

  publish(2);
  await comeBack(page);
  await expect(update).toContainText('v1.2.0');
  await update.getByRole('button', { name: '稍后再说' }).click();
  await expect(update).toHaveCount(0);
  // The count so far is the index of the next check: after 1 request, `[1]` is undefined until the
  // return causes a second. Waiting for its 200 makes sure that version 2 was looked up again
  // before version 3 is published.
  const checks = demo.control.requests('GET /public/app-versions/check').length;
  await comeBack(page);
  await expect.poll(() => demo.control.requests('GET /public/app-versions/check')[checks]?.status).toBe(200);

  // If the offer had come again, it would lie in the way of this one.
  publish(3, 3);
  await expect(async () => {
    await comeBack(page);
    await expect(update).toContainText('v1.3.0', { timeout: 500 });
  }).toPass();
  await page.evaluate(() => window.__host?.back());
  await page.keyboard.press('Escape');
  await page.touchscreen.tap(5, 5);
  // The defaults keep the destructuring from throwing when the two have no messages;
  // `conversationId` is then undefined.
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

test('a photo that is chosen while a new version is offered isn’t lost', async ({ page, demo }) => {
  await openWorkbench(page, technician);
  await openTab(page, '我的');
  await press(page, '我的动态');
  await page.getByTestId('createPostButton').click();
  // Listening starts before the press, so the event can't be missed. The chooser is then awaited
  // before the publish, which puts the offer between opening the album and picking the photo.
  const album = page.waitForEvent('filechooser');
  await press(page, '从相册选择');
  await album;
  demo.use(appVersions).actions.publish(2);
  await comeBack(page);
  await expect(offer(page)).toBeVisible();
  await (await album).setFiles('demo/media/posts/cat.webp');
  await expect(page.getByText('最多 9 张，已选择 1 张')).toBeAttached();
  await offer(page).getByRole('button', { name: '稍后再说' }).click();
  await expect(page.getByTestId('postContentField')).toBeVisible();
});
