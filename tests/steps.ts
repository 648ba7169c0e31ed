import { expect, type Locator, type Page, type Request, type Route } from '@playwright/test';
import { conversations } from '#demo/areas/conversations.ts';
import { demoPassword } from '#demo/areas/sessions.ts';
import { type Fault, matches, type RequestPattern } from '#demo/control.ts';
import { accountIdOf } from '#demo/people.ts';
import type { Demo } from '#demo/start-demo.ts';
import { technicians } from '#demo/world/technicians.ts';
import type { PushPayload } from '#platform/host/contract.ts';
import type { HostSceneChange } from '#platform/host/host-script.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';

/** Puts the app on a phone from its next start on. `{ consent: true }` skips the question for consent. */
export const playPhone = (page: Page, scene: HostSceneChange) =>
  page.addInitScript((scene) => {
    window.__hostScene = scene;
  }, scene);

/** Signs one of the demo's people in, from the login page to the first screen. */
export async function signIn(page: Page, { phone }: { phone: string }) {
  await page.getByTestId('passwordLoginButton').click();
  await page.getByPlaceholder('手机号').fill(phone);
  await page.getByPlaceholder('密码').fill(demoPassword);
  await page.getByTestId('passwordLoginSubmitButton').click();
  await page.getByRole('button', { name: '同意并登录' }).click();
  await expect(tabs(page)).toBeVisible();
}

/** The button of exactly this name, or the one that a pattern fits. */
export const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).click();

/** The same in the question that lies above the page. */
export const confirm = (page: Page, name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).click();

type Files = Parameters<Page['setInputFiles']>[1];

/** Chooses files of this device by the button that asks for them. */
export async function chooseFiles(page: Page, button: string | Locator, files: Files) {
  const choosing = page.waitForEvent('filechooser');
  await (typeof button === 'string' ? press(page, button) : button.click());
  await (await choosing).setFiles(files);
}

/** The page on top, in which alone a person can press something. */
export const on = (page: Page, route: string) => page.locator(`[data-route="${route}"]`);

export const tabs = (page: Page) => page.getByTestId('bottomNavigationBar');

/** Until the tab shows, its buttons may be found on the one before. */
export async function openTab(page: Page, name: string) {
  const tab = tabs(page).getByRole('button', { name });
  await tab.click();
  await expect(tab).toHaveAttribute('aria-current', 'page');
}

/** Sends a text in the chat that shows. */
export async function write(page: Page, text: string) {
  const field = page.getByTestId('chatComposerInput');
  await field.fill(text);
  await field.press('Enter');
}

export async function openSettings(page: Page) {
  await openTab(page, '我的');
  await page.getByRole('button', { name: '设置' }).first().click();
}

/** Sends pictures and videos in the chat that shows. */
export async function sendFiles(page: Page, files: Files) {
  await page.getByTestId('chatComposerMore').click();
  await chooseFiles(page, '相册', files);
}

export async function signOut(page: Page) {
  await openSettings(page);
  await page.getByRole('button', { name: '退出登录' }).click();
  await confirm(page, '退出登录');
}

/** Starts the app for a technician, who goes to work. */
export async function openWorkbench(page: Page, person: { phone: string }) {
  await playPhone(page, { consent: true });
  await page.goto('/');
  await signIn(page, person);
  await goToWork(page);
}

/** Until the workbench shows, the tabs are still those of the customer. */
export async function goToWork(page: Page) {
  await openTab(page, '我的');
  await page.getByRole('button', { name: '技师工作台' }).click();
  await expect(page.getByTestId('workerHomeToolGrid')).toBeVisible();
}

/** From a booking page to the technicians. It has to know first where they would come to. */
export async function openWorkerPicker(page: Page) {
  await expect(page.getByTestId('bookingFixedAddressArea')).toContainText('****');
  await page.getByTestId('bookingWorkerSelector').click();
}

/** A phone that may say where it is: at 武林广场 in Hangzhou, where many of the demo's technicians work. */
export const inHangzhou = {
  consent: true,
  permissions: { location: 'granted' },
  location: { latitude: 30.2741, longitude: 120.1551, accuracy: 20, coordType: 'WGS84' },
} as const satisfies HostSceneChange;

/** A notification starts the app, and the order that it is about shows, as its customer or its technician sees it. */
export async function openOrder(
  page: Page,
  person: { phone: string },
  orderId: string,
  { targetMode, phone = {} }: { targetMode: 'CUSTOMER' | 'WORKER'; phone?: HostSceneChange },
) {
  const scene = {
    consent: true,
    ...phone,
    permissions: { notifications: 'granted', ...phone.permissions },
  } as const;
  await playPhone(page, scene);
  await page.goto('/');
  await signIn(page, person);
  await playPhone(page, { ...scene, opened: JSON.stringify({ type: 'ORDER_CHANGED', orderId, targetMode }) });
  await page.reload();
  // A whole start, and maybe a change of the role: on a busy machine that takes a while.
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible({ timeout: 20_000 });
}

/** The person taps a notification while the app runs. */
export const tapNotification = (page: Page, payload: PushPayload) =>
  page.evaluate((payload) => window.__host?.push(payload, 'opened'), payload);

/** Somebody writes to them, and they tap the notification of it. */
export async function goOnToChat(page: Page, demo: Demo, person: { phone: string }) {
  const { accountId, name } = technicians[0] as (typeof technicians)[number];
  const { write, messagesOf } = demo.use(conversations).actions;
  write(accountId, accountIdOf(person), '你好，在吗？');
  const [message] = messagesOf(accountId, accountIdOf(person));
  await tapNotification(page, { type: 'MESSAGE_RECEIVED', conversationId: message?.conversationId });
  await expect(page.getByRole('heading', { name })).toBeVisible({ timeout: 30_000 });
}

/** Such requests hang, until the returned function has them answered, or refused. It resolves once the first one is. */
export async function holdUp(page: Page, requests: RequestPattern, refusal?: Fault['refuse']) {
  const api = '/api/v1';
  const wait = pendingAnswer<void>();
  const isSuch = (request: Request) => {
    const path = new URL(request.url()).pathname.slice(api.length);
    return matches({ method: request.method(), path }, requests);
  };
  const hold = async (route: Route) => {
    if (!isSuch(route.request())) return route.fallback();
    await wait.promise;
    if (!refusal) return route.continue();
    const { status, ...error } = refusal;
    await route.fulfill({ status, json: { ...error, requestId: '' } });
  };
  await page.route(`**${api}/**`, hold);
  return async () => {
    const answered = page.waitForResponse((response) => isSuch(response.request()));
    wait.resolve();
    await answered;
    await page.unroute(`**${api}/**`, hold);
  };
}

/**
 * Taps with a finger, and 0.4 s later, by its clock, on the button that lies there by then. It is told as a phone does that
 * reports each tap as the first one.
 */
export const doubleTap = (button: Locator) =>
  button.evaluate(async (element) => {
    const { x, y, width, height } = element.getBoundingClientRect();
    const place = { clientX: x + width / 2, clientY: y + height / 2 };
    const tap = (target: Element, timeStamp: number) => {
      for (const type of ['pointerdown', 'click']) {
        const options = { ...place, bubbles: true, cancelable: true, detail: 1, pointerType: 'touch' };
        const event = new PointerEvent(type, options);
        target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: timeStamp }));
      }
    };
    const first = performance.now();
    tap(element, first);
    for (;;) {
      await new Promise(requestAnimationFrame);
      const next = document.elementFromPoint(place.clientX, place.clientY)?.closest('button');
      if (next && next !== element) return tap(next, first + 400);
    }
  });

/** From its next start on, the app's lists are watched for `farthestMove`. */
export const noteRows = (page: Page) =>
  page.addInitScript(() => {
    const tops = new Map<Element, number>();
    // It tells where a row was when it was painted, after all that is measured before.
    const painted = new IntersectionObserver((rows) => {
      for (const { target, boundingClientRect } of rows)
        if (!tops.has(target)) tops.set(target, boundingClientRect.top);
    });
    new MutationObserver(() => {
      for (const row of document.querySelectorAll('[data-place]')) painted.observe(row);
    }).observe(document, { childList: true, subtree: true });
    Object.assign(window, { tops });
  });

/** How many pixels the rows of a list that has just opened are away from their first picture, at most. */
export async function farthestMove(list: Locator) {
  await list.page().waitForTimeout(300);
  return list.evaluate((list) => {
    const { tops } = window as unknown as { tops: Map<Element, number> };
    const moves = [...tops].map(([row, top]) =>
      list.contains(row) ? Math.abs(row.getBoundingClientRect().top - top) : 0,
    );
    return Math.max(...moves);
  });
}

/** From then on, work with pixels comes to no end. */
export const letWorkHang = (page: Page) =>
  page.evaluate(() => {
    window.Worker = class extends EventTarget {
      postMessage() {}
      terminate() {}
    } as never;
  });

/** How many of the app's files on the phone have such a path, and are whole. */
export const countFiles = (page: Page, path: RegExp) =>
  page.evaluate(async (pattern) => {
    // The app may remove it meanwhile.
    const isWhole = (file: FileSystemFileHandle) =>
      file.getFile().then(
        ({ size }) => size > 0,
        () => false,
      );
    const countIn = async (folder: FileSystemDirectoryHandle, place: string): Promise<number> => {
      let count = 0;
      for await (const [name, entry] of folder.entries()) {
        const path = `${place}/${name}`;
        if (entry instanceof FileSystemDirectoryHandle) count += await countIn(entry, path).catch(() => 0);
        else if (pattern.test(path) && (await isWhole(entry as FileSystemFileHandle))) count += 1;
      }
      return count;
    };
    return countIn(await navigator.storage.getDirectory(), '');
  }, path);
