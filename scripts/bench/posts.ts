import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Browser, CDPSession, Page } from '@playwright/test';
import { socialContent } from '#demo/areas/social-content.ts';
import { people } from '#demo/people.ts';
import { inHangzhou, openTab, playPhone, signIn } from '../../tests/steps.ts';
import { measure, median, newVisitor, scroll, serve, slowDown, slowdown } from './measuring.ts';

const runs = 5;
const wantedPosts = 500;
/** Four screens a second: somebody looks for a picture that they remember. */
const speed = 3_000;

declare global {
  interface Window {
    feedFrames: { count: number; next(): void };
  }
}

function countFrames() {
  window.feedFrames = {
    count: 0,
    next() {
      window.feedFrames.count += 1;
      requestAnimationFrame(window.feedFrames.next);
    },
  };
  window.feedFrames.next();
}

/** The share of frames that the page is too busy to draw while the feed is scrolled by this way. */
async function lostFrames(page: Page, session: CDPSession, way: number): Promise<number> {
  const start = await page.evaluate(() => {
    window.feedFrames.count = 0;
    return performance.now();
  });
  await scroll(session, way, speed);
  const [end, frames] = await page.evaluate(() => [performance.now(), window.feedFrames.count] as const);
  return Math.max(0, 1 - (frames * 1000) / 60 / (end - start));
}

/** In MB, what the page's process has for itself. Pictures that the system can take back at any time don't count. */
async function memoryOf(browser: Browser): Promise<number> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const pages = processInfo.filter(({ type }) => type === 'renderer');
  const sizes = pages.map(async ({ id }) => {
    const [, kilobytes] = /RssAnon:\s+(\d+)/.exec(await readFile(`/proc/${id}/status`, 'utf8')) ?? [];
    return Number(kilobytes) / 1024;
  });
  return Math.max(...(await Promise.all(sizes)));
}

await measure(
  async (browser, folder) => {
    const demo = await serve(join(folder, 'app'), {});
    demo.use(socialContent).actions.multiply(9);
    const page = await newVisitor(browser);
    await page.addInitScript(countFrames);
    await playPhone(page, inHangzhou);
    await page.goto(demo.url);
    await signIn(page, people[0]);
    await openTab(page, '发现');
    await page.getByTestId('customerPostFeed').waitFor();

    const session = await page.context().newCDPSession(page);
    const pagesLoaded = () => demo.control.requests('GET /account/worker-posts').length;
    while (pagesLoaded() < wantedPosts / 20) await scroll(session, -20_000, 20_000);
    const memory = await memoryOf(browser);

    await slowDown(page);
    const lost: number[] = [];
    for (let run = 0; run < runs; run += 1) {
      lost.push(await lostFrames(page, session, (run % 2 ? -5 : 5) * speed));
    }
    await demo.close();

    console.log(`The feed with ${wantedPosts} posts on a processor ${slowdown} times slower`);
    console.table({
      'frames lost while it is scrolled': `${(median(lost) * 100).toFixed(1)} %`,
      'memory of the page': `${memory.toFixed(0)} MB`,
    });
  },
  // With the limits of a phone.
  ['--enable-low-end-device-mode'],
);
