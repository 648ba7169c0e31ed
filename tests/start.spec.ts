/*
 * Tries the app's start under hard conditions: data that never comes, no network, page files that
 * fail or are gone, foreign code and lost answers. What a start must meet is set up before `open`
 * or a reload, because `playPhone` only acts on the next load and a route only catches later
 * requests. The settings page is the usual sample, since its code comes in a file of its own that
 * `/settings-page/` can block. Patterns pushed to `expectedErrors` name the errors that a test
 * provokes on purpose.
 */
import { people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import { inHangzhou, openSettings, playPhone, signIn, tabs } from './steps.ts';

test('the app opens', async ({ open }) => {
  const page = await open();
  await expect(page.locator('#root')).not.toBeEmpty();
});

test('the splash waits for the first data of the home, but not for ever', async ({ open, page }) => {
  await playPhone(page, { consent: true });
  // A handler that neither answers nor passes on leaves the request pending. So the banners never
  // arrive, and only the splash's own limit can end it.
  await page.route('**/home-banners*', () => {});
  await open();
  await signIn(page, people[0]);
  await page.reload();
  await expect(page.getByTestId('splash').first()).toBeVisible();
  // Counted from when the splash is seen, not from the reload, so a slow load can't pass for a
  // long splash.
  const seenAt = Date.now();
  await expect(page.getByTestId('splash')).toHaveCount(0);
  // With them it is gone after a second and a half.
  expect(Date.now() - seenAt).toBeGreaterThan(2_500);
  await expect(tabs(page)).toBeVisible();
});

test('pages that nobody has opened yet open without a network', async ({ open, page, expectedErrors }) => {
  expectedErrors.push(/ERR_INTERNET_DISCONNECTED/);
  await playPhone(page, inHangzhou);
  await open();
  // The code of all pages is fetched one by one while nothing else is to do: this one is there when another one follows.
  const begun = page.waitForRequest(/\/settings-page-.*js$/, { timeout: 60_000 });
  await signIn(page, people[0]);
  await begun;
  // The request for the next page's file shows that the settings file is complete. Going offline
  // as soon as that one was merely asked for could cut it off halfway.
  await page.waitForRequest(/-page-.*js$/, { timeout: 30_000 });
  await page.context().setOffline(true);
  await openSettings(page);
  await expect(page.getByRole('heading', { name: '系统设置' })).toBeVisible();
});

test('a page that couldn’t be loaded shows once the network is back', async ({
  open,
  page,
  expectedErrors,
}) => {
  expectedErrors.push(/ERR_FAILED/, /PageLoadError/);
  await playPhone(page, inHangzhou);
  await page.route(/settings-page/, (route) => route.abort());
  await open();
  await signIn(page, people[0]);
  await openSettings(page);
  await expect(page.getByText('页面加载失败')).toBeVisible();
  // The block goes before the event does: the event alone makes the app try again, and a try that
  // still met the route would fail like the first.
  await page.unroute(/settings-page/);
  await page.evaluate(() => window.__host?.event('cn.kestrafe.customer/network_recovery', null));
  await expect(page.getByRole('heading', { name: '系统设置' })).toBeVisible();
});

test('a page that went from the server with an update offers to start anew', async ({
  open,
  page,
  expectedErrors,
}) => {
  expectedErrors.push(/404/, /PageLoadError/);
  await playPhone(page, inHangzhou);
  // Counted by address, because the pattern may fit more than one file. The largest count below
  // then belongs to the file asked for most.
  const requests = new Map<string, number>();
  await page.route(/settings-page/, (route) => {
    const url = route.request().url();
    requests.set(url, (requests.get(url) ?? 0) + 1);
    return route.fulfill({ status: 404 });
  });
  await open();
  await signIn(page, people[0]);
  await openSettings(page);
  await expect(page.getByText('应用已更新')).toBeVisible();
  // Leaving and opening once more would add a third request if the app didn't remember that the
  // file is gone.
  await page.goBack();
  await openSettings(page);
  await expect(page.getByText('应用已更新')).toBeVisible();
  // Once for the file, and once for why it didn't come: nobody asks again so soon for what has gone.
  expect(Math.max(...requests.values())).toBe(2);
  // Lifted before the button is pressed, or the new start would get the 404 again.
  await page.unroute(/settings-page/);
  await page.getByRole('button', { name: '重新打开' }).click();
  await openSettings(page);
  await expect(page.getByRole('heading', { name: '系统设置' })).toBeVisible();
});

test('a page that the server lacks only while it is updated opens without a restart', async ({
  open,
  page,
  expectedErrors,
}) => {
  expectedErrors.push(/404/, /PageLoadError/);
  // Installed before the app loads, so that its timers and its idea of the time follow this clock
  // from the start.
  await page.clock.install();
  await playPhone(page, inHangzhou);
  await page.route(/settings-page/, (route) => route.fulfill({ status: 404 }));
  await open();
  await signIn(page, people[0]);
  await openSettings(page);
  await expect(page.getByText('应用已更新')).toBeVisible();
  await page.unroute(/settings-page/);
  await page.goBack();
  // Half a minute passes at once. The test before this one reopens the page immediately and gets
  // no new request; here enough time has gone by for another, and no button to reopen the app is
  // pressed.
  await page.clock.runFor(30_000);
  await openSettings(page);
  await expect(page.getByRole('heading', { name: '系统设置' })).toBeVisible();
});

test('the page runs only the code it came with, and reaches its socket', async ({ open, expectedErrors }) => {
  expectedErrors.push(/Content Security Policy/);
  const page = await open();
  const outcome = await page.evaluate(async () => {
    const ran: string[] = [];
    const script = document.createElement('script');
    script.textContent = 'document.title = "foreign"';
    document.head.append(script);
    // An inline script that is allowed runs during `append`, so the title can be checked right
    // after it.
    if (document.title === 'foreign') ran.push('inline script');
    await WebAssembly.compile(new Uint8Array([0, 97, 115, 109, 1, 0, 0, 0]));
    ran.push('WebAssembly');
    // After the first await the policy holds here too; until then the test's own call lifts it.
    try {
      ran.push(new Function('return "text as code"')());
    } catch {}
    // An error rejects, which fails the whole `evaluate` instead of just leaving "socket" out of
    // the list.
    await new Promise((resolve, reject) => {
      const socket = new WebSocket(`ws://${location.host}/socket.io/?EIO=4&transport=websocket`);
      socket.onopen = resolve;
      socket.onerror = reject;
    });
    ran.push('socket');
    return ran;
  });
  // Exact equality also proves what is absent: neither the inline script nor the text as code got
  // into the list.
  expect(outcome).toEqual(['WebAssembly', 'socket']);
});

test('a request whose answer got lost reaches the backend once', async ({ open, demo }) => {
  const page = await open();
  const post = () => page.evaluate(() => fetch('/api/v1/nowhere', { method: 'POST' }).then((r) => r.status));
  expect(await post()).toBe(404);
  demo.control.disturb('POST /nowhere', { lose: 'answer' });
  await expect(post()).rejects.toThrow('Failed to fetch');
  // One entry from the post that got its 404, one from the post whose answer was lost. A third
  // would mean that the lost one had been repeated without the page asking for it.
  expect(demo.control.requests('POST /nowhere')).toHaveLength(2);
});
