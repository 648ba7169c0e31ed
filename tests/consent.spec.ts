/*
 * Follows the privacy question from the first start: agreeing, declining, an answer that can't be
 * stored, and the two legal documents which are shown in frames. The open fixture starts the app,
 * so whatever has to be in place by then, such as playPhone, a route or a disturbance, comes
 * before it. A reload stands for the next start and shows whether the answer was kept.
 */
import { join } from 'node:path';
import { builtPages } from '#demo/pages.ts';
import { phoneFrameRoutes } from '#demo/phone-frame.ts';
import { startDemo } from '#demo/start-demo.ts';
import { expect, test } from './fixtures.ts';
import { playPhone } from './steps.ts';

test('a person reads the documents, agrees, and is not asked again', async ({ open }) => {
  const page = await open();
  const consent = page.getByRole('dialog', { name: '隐私政策' });

  await page.getByRole('button', { name: '《用户协议》' }).click();
  const agreement = page.frameLocator('iframe[title="用户协议"]');
  await agreement.getByRole('link', { name: '《隐私政策》' }).first().click();
  await expect(
    page.frameLocator('iframe[title="隐私政策"]').getByRole('heading', { level: 1 }),
  ).toBeVisible();
  // Two documents are open, one reached from the other. The app's button leaves the second and the
  // browser's way back leaves the first, so both ways are tried.
  await page.getByRole('button', { name: '返回' }).click();
  await page.goBack();

  await consent.getByRole('button', { name: '同意' }).click();
  await expect(consent).toBeHidden();
  await page.reload();
  // Waits for the welcome first. On a page that is still empty the dialog would be hidden too, and
  // the check after it would prove nothing.
  await expect(page.getByRole('heading', { name: '欢迎来到澜栖汇' })).toBeVisible();
  await expect(consent).toBeHidden();
});

test('who declines is asked again at the next start', async ({ page, open }) => {
  await playPhone(page, {});
  await open();
  await page.getByRole('button', { name: '拒绝' }).click();
  // The played phone notes the call to exit and the page stays open, so the calls can be counted
  // and the page reloaded.
  await expect
    .poll(() => page.evaluate(() => window.__host?.calls('cn.kestrafe.customer/platform', 'exit').length))
    .toBe(1);
  await page.reload();
  await expect(page.getByRole('dialog', { name: '隐私政策' })).toBeVisible();
});

test('who declines on a desktop can open the app again', async ({ page }) => {
  const app = builtPages(join(process.env.FLOWS_FOLDER ?? '', 'dist'));
  // This test starts a server of its own, because the app has to sit inside the page that draws a
  // phone around it. It therefore closes the server itself at the end.
  const demo = await startDemo({ pages: async (server) => phoneFrameRoutes().route('/', await app(server)) });
  await page.goto(`${demo.url}/demo/phone`);
  const phone = page.frameLocator('iframe');
  await phone.getByRole('button', { name: '拒绝' }).click();
  // Found on the outer page and not in the frame: after declining, the app is opened again from
  // there.
  await page.getByRole('button', { name: '澜栖汇' }).click();
  await expect(phone.getByRole('dialog', { name: '隐私政策' })).toBeInViewport();
  await phone.getByRole('button', { name: '同意' }).click();
  await expect(phone.getByRole('heading', { name: '欢迎来到澜栖汇' })).toBeVisible();
  await demo.close();
});

test('an answer that the phone can not keep may be given again', async ({ page, open, expectedErrors }) => {
  // The failed start is wanted here, so its error is announced before it can occur.
  expectedErrors.push(/Application start failed/);
  await playPhone(page, { textScale: 2 });
  await page.setViewportSize({ width: 320, height: 640 });
  await open();
  // The phone answers accept with false until restore below. The person must get a message and be
  // able to press the same button again.
  await page.evaluate(() => window.__host?.answer('cn.kestrafe.customer/privacy_consent', 'accept', false));
  await page.getByRole('button', { name: '同意' }).click();
  await expect(page.getByRole('alert')).toHaveText('无法保存隐私授权，请重试。');
  // The whole message has to fit on a small screen with letters of double size.
  await expect(page.getByRole('alert')).toBeInViewport({ ratio: 1 });
  await page.evaluate(() => window.__host?.restore('cn.kestrafe.customer/privacy_consent', 'accept'));
  await page.getByRole('button', { name: '同意' }).click();
  await expect(page.getByRole('alert')).toBeHidden();
});

test('a legal page that does not load can be loaded again', async ({ demo, open }) => {
  // The refusal isn't taken back in this test, though the second load has to succeed. It is meant
  // for the first request.
  demo.control.disturb('GET /public/legal/privacy-policy.html', {
    refuse: { status: 503, code: 'SERVICE_BUSY', message: '服务繁忙' },
  });
  const page = await open();
  await page.getByRole('button', { name: '《隐私政策》' }).click();
  await expect(page.getByText('协议加载失败')).toBeVisible();
  await page.getByRole('button', { name: '重新加载' }).click();
  await expect(page.frameLocator('iframe').getByRole('heading', { level: 1 })).toBeVisible();
  await expect(page.getByRole('progressbar')).toHaveCount(0);
});

test('a legal page shows without a picture that never comes, and a link leads to its place in the other', async ({
  page,
  open,
}) => {
  // Changes the real documents on their way. The pattern matches both, so the heading is in both,
  // and the link has to open it in the privacy policy. replace with a string changes the first
  // occurrence.
  await page.route('**/public/legal/*.html', async (route) => {
    const response = await route.fetch();
    const link = '<a href="privacy-policy.html#children">未成年人</a><img src="seal.png" alt="" />';
    const place = '<h2 id="children">未成年人保护</h2><p>请在监护人陪同下阅读。</p>';
    const body = (await response.text()).replace('<body>', `<body>${link}`).replace('<nav>', `${place}<nav>`);
    await route.fulfill({ response, body });
  });
  // An empty handler leaves the request without an answer. The frame's load event waits for its
  // pictures, so the document has to show without that event.
  await page.route('**/seal.png', () => {});
  await open();
  await page.getByRole('button', { name: '《用户协议》' }).click();
  await page.frameLocator('iframe[title="用户协议"]').getByRole('link', { name: '未成年人' }).click();
  const children = page
    .frameLocator('iframe[title="隐私政策"]')
    .getByRole('heading', { name: '未成年人保护' });
  // In the viewport, not merely visible: the part after # in the link has to scroll the document
  // to its heading.
  await expect(children).toBeInViewport();
});
