import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Browser } from '@playwright/test';
import { socialContent } from '#demo/areas/social-content.ts';
import { people } from '#demo/people.ts';
import { inHangzhou, openTab, playPhone, signIn } from '../../tests/steps.ts';
import { compareFlings, newBarePage } from './flings.ts';
import { jump, measure, newVisitor, serve, slowDown, slowdown } from './measuring.ts';

const wantedPosts = 500;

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
    await playPhone(page, inHangzhou);
    await page.goto(demo.url);
    await signIn(page, people[0]);
    await openTab(page, '发现');
    await page.getByTestId('customerPostFeed').waitFor();

    const pagesLoaded = () => demo.control.requests('GET /account/worker-posts').length;
    while (pagesLoaded() < wantedPosts / 20) await jump(page, 20_000);
    const memory = await memoryOf(browser);

    const bare = await newBarePage(browser, demo.url);
    await Promise.all([slowDown(bare), slowDown(page)]);
    const flings = await compareFlings(page, bare);
    await demo.close();

    console.log(`The feed with ${wantedPosts} posts on a processor ${slowdown} times slower`);
    console.table({
      ...flings,
      'memory of the page': { app: `${memory.toFixed(0)} MB` },
    });
  },
  // With the limits of a phone.
  ['--enable-low-end-device-mode'],
);
