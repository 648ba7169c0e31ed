import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Browser, CDPSession, Page } from '@playwright/test';
import { socialContent } from '#demo/areas/social-content.ts';
import { people } from '#demo/people.ts';
import { inHangzhou, openTab, playPhone, signIn } from '../../tests/steps.ts';
import { measure, median, newVisitor, scroll, serve, slowDown, slowdown } from './measuring.ts';

const runs = 5;
const wantedPosts = 500;

const feed = (page: Page) => page.getByTestId('customerPostFeed');

/** What the page's own process occupies, pictures included, in MB. */
async function memoryOf(browser: Browser): Promise<number> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const sizes = await Promise.all(
    processInfo
      .filter(({ type }) => type === 'renderer')
      .map(async ({ id }) => {
        const status = await readFile(`/proc/${id}/status`, 'utf8');
        const kilobytes = (name: string) => Number(new RegExp(`${name}:\\s+(\\d+)`).exec(status)?.[1] ?? 0);
        return (kilobytes('RssAnon') + kilobytes('RssShmem')) / 1024;
      }),
  );
  return Math.max(...sizes);
}

declare global {
  interface Window {
    feedFrames: { count: number; next(): void };
  }
}

/** The share of frames that the page is too busy to draw while the feed is thrown by this way. */
async function fling(page: Page, session: CDPSession, way: number): Promise<number> {
  const start = await page.evaluate(() => {
    window.feedFrames.count = 0;
    return performance.now();
  });
  await scroll(session, way, 12_000);
  const [end, frames] = await page.evaluate(() => [performance.now(), window.feedFrames.count] as const);
  return Math.max(0, 1 - (frames * 1000) / 60 / (end - start));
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

await measure(async (browser, folder) => {
  const demo = await serve(join(folder, 'app'), {});
  demo.use(socialContent).actions.multiply(9);
  const page = await newVisitor(browser);
  await page.addInitScript(countFrames);
  await playPhone(page, inHangzhou);
  await page.goto(demo.url);
  await signIn(page, people[0]);
  await openTab(page, '发现');
  await feed(page).waitFor();

  const session = await page.context().newCDPSession(page);
  const pagesLoaded = () => demo.control.requests('GET /account/worker-posts').length;
  while (pagesLoaded() < wantedPosts / 20) await scroll(session, -20_000, 40_000);
  const memory = await memoryOf(browser);

  await slowDown(page);
  const dropped: number[] = [];
  for (let run = 0; run < runs; run += 1)
    dropped.push(await fling(page, session, run % 2 ? -80_000 : 80_000));
  const memoryAfter = await memoryOf(browser);
  await demo.close();

  console.log(`The feed with ${wantedPosts} posts on a processor ${slowdown} times slower`);
  console.table({
    'frames dropped in a fling': `${(median(dropped) * 100).toFixed(1)} %`,
    'the same in the best one': `${(Math.min(...dropped) * 100).toFixed(1)} %`,
    'memory of the page': `${Math.max(memory, memoryAfter).toFixed(0)} MB`,
  });
});
