import type { Page } from '@playwright/test';
import { orderStories } from '#demo/areas/order-stories.ts';
import { people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import { openSettings, signIn, signOut } from './steps.ts';

/**
 * What both directions have in common. Only calls carry a channel, a method and arguments; the id
 * ties an answer to its call.
 */
type Message = {
  readonly type: string;
  readonly id?: number;
  readonly channel?: string;
  readonly method?: string;
  readonly args?: readonly unknown[];
};

declare global {
  interface Window {
    /** All that the page has sent to its host. */
    sentToHost: Message[];
    corvaneReceive(text: string): void;
  }
}

/**
 * A phone's host as somebody writes it who has read `webview-host.ts`: it answers the least that the app needs. A
 * `silent` one says nothing to all the rest.
 */
const injectHost = (page: Page, { silent = false } = {}) =>
  page.addInitScript((silent) => {
    const surroundings = {
      lifecycle: 'resumed',
      safeArea: { top: 24, bottom: 16 },
      keyboardInset: 0,
      textScale: 1,
    };
    // Made anew for each call, because the key methods give back what they were sent.
    const answersTo = ({ key, wrapped }: Record<string, unknown>): Record<string, unknown> => ({
      isAccepted: false,
      accept: true,
      getSurroundings: surroundings,
      getPackageInfo: { versionName: '1.0.0', buildNumber: '1' },
      getDeviceBrand: { manufacturer: 'Xiaomi', brand: 'Redmi' },
      moveToBackground: null,
      // A phone's key store would encrypt it.
      wrapKey: key,
      unwrapKey: wrapped,
    });
    // The script runs again at each load, so after a reload the list holds only messages of the
    // new page.
    window.sentToHost = [];
    const postMessage = (text: string) => {
      const { type, id, method = '', args = [] } = JSON.parse(text) as Message;
      // Recorded before anything is sorted out, so that messages without an answer can be found
      // too.
      window.sentToHost.push(JSON.parse(text));
      if (type !== 'call') return;
      const answers = answersTo(Object(args[0]));
      if (silent && !(method in answers)) return;
      // Asks whether the method is known, not whether its answer is truthy: `false` and `null` are
      // answers as well.
      const answer =
        method in answers ? { type: 'answer', id, value: answers[method] } : { type: 'missing', id };
      // Answers after `postMessage` has returned, as a real host would, so the page can first note
      // that it is waiting.
      setTimeout(() => window.corvaneReceive(JSON.stringify(answer)));
    };
    Object.assign(window, { corvaneHost: { postMessage } });
  }, silent);

test('the app runs in the host of a phone', async ({ page, open, demo, context }) => {
  const sent = (type: string, method?: string) =>
    page.evaluate(
      ([type, method]) =>
        window.sentToHost.filter((message) => message.type === type && message.method === method),
      [type, method] as const,
    );
  const tell = (message: object) =>
    page.evaluate((text) => window.corvaneReceive(text), JSON.stringify(message));
  const pressBack = () =>
    tell({ type: 'call', id: 1, channel: 'cn.kestrafe.customer/platform', method: 'back', args: [] });

  // Has to come before the app opens, since such scripts only reach pages that load later.
  await injectHost(page);
  await open();
  await page.getByRole('button', { name: '同意' }).click();
  await signIn(page, people[0]);
  await openSettings(page);
  await expect(page.getByRole('heading', { name: '设置' })).toBeVisible();
  await pressBack();
  await expect(page.getByRole('heading', { name: '设置' })).toBeHidden();
  // The first press only closed the settings; the second finds nothing left to close and sends the
  // app to the background.
  expect(await sent('call', 'moveToBackground')).toEqual([]);
  await pressBack();
  await expect.poll(() => sent('call', 'moveToBackground')).toHaveLength(1);

  await test.step('a notification that is tapped while the app starts opens its order', async () => {
    const orderId = demo.use(orderStories).actions.create({ service: 'head', until: 'pay' });
    // Goes on as soon as the new page begins to load, so the notification can arrive while the app
    // is still starting.
    await page.reload({ waitUntil: 'commit' });
    await page.waitForFunction(() => window.sentToHost?.some(({ type }) => type === 'ready'));
    await tell({
      type: 'call',
      id: 1,
      channel: 'cn.kestrafe.customer/getui_push',
      method: 'notificationOpened',
      args: [{ type: 'ORDER_CHANGED', orderId, targetMode: 'CUSTOMER' }],
    });
    // This host says each time that consent was not given, so the app asks again. The notification
    // has to outlast that question.
    await page.getByRole('button', { name: '同意' }).click();
    await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible();
  });

  await test.step('people copy also where the page may not write to the clipboard', async () => {
    await context.grantPermissions(['clipboard-read']);
    await page.evaluate(() => {
      // The browser's own way of copying now fails, so the text that is read back must have got
      // there by another way.
      navigator.clipboard.writeText = async () => Promise.reject(new DOMException('', 'NotAllowedError'));
    });
    await page.getByRole('button', { name: '复制订单号' }).click();
    await expect(page.getByText('订单号已复制')).toBeVisible();
    expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^\w+$/);
  });
});

test('a host that never answers leaves nobody before an empty page', async ({ page, open }) => {
  // Takes messages and drops them, so the app's questions stay open until it gives up waiting.
  await page.addInitScript(() => Object.assign(window, { corvaneHost: { postMessage() {} } }));
  await open();
  await expect(page.getByText('无法读取隐私授权记录')).toBeVisible();
  await page.getByRole('button', { name: '同意' }).click();
  // The consent can't be saved either, and the person has to be told.
  await expect(page.getByText('无法保存隐私授权')).toBeVisible();
});

test('a phone that answers only the least lets people sign in, sign out and start again', async ({
  page,
  open,
}) => {
  // Methods outside the short list get no reply at all, not even that they are missing.
  await injectHost(page, { silent: true });
  await open();
  await page.getByRole('button', { name: '同意' }).click();
  await signIn(page, people[0]);
  await signOut(page);
  await expect(page.getByTestId('passwordLoginButton')).toBeVisible();
  await page.reload();
  await page.getByRole('button', { name: '同意' }).click();
  // After the sign-out and a new start nobody may be signed in, and another person can use the
  // phone.
  await expect(page.getByTestId('passwordLoginButton')).toBeVisible();
  await signIn(page, people[1]);
});
