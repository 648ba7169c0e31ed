import { join } from 'node:path';
import type { CDPSession, Page } from '@playwright/test';
import { technicians } from '#demo/areas/technicians.ts';
import { people } from '#demo/people.ts';
import { technicians as directory } from '#demo/world/technicians.ts';
import { inHangzhou, openTab, playPhone, signIn } from '../../tests/steps.ts';
import { compareFlings, newBarePage } from './flings.ts';
import { countWork, jump, measure, median, newVisitor, serve, slowDown, slowdown } from './measuring.ts';

const runs = 7;
const rows = 2500;

/** Milliseconds from a tap until what it opens is complete: `when` returns the page's time then. */
async function open(page: Page, tap: () => void, when: () => number | undefined): Promise<number> {
  const tapped = await page.evaluate(() => performance.now());
  await page.evaluate(tap);
  const complete = await page.waitForFunction(when);
  return ((await complete.jsonValue()) ?? Number.NaN) - tapped;
}

const tapOnBarePage = () => document.querySelector('button')?.click();
const barePageIsComplete = () => (document.querySelector('img')?.complete ? performance.now() : undefined);

/** Opens somebody whose way is known: not everybody's in the demo is. */
const tapOnRow = () =>
  [...document.querySelectorAll('[data-testid^=workerCard_]')]
    .find((row) => row.textContent?.includes('驾车预计'))
    ?.querySelector('button')
    ?.click();
/** With the photograph, if there is one, and the way. */
const detailIsComplete = () => {
  const detail = document.querySelector('[data-testid=workerDetail]');
  const photo = detail?.querySelector<HTMLImageElement>('section img');
  const text = detail?.textContent ?? '';
  const hasPhoto = (photo?.complete && photo.naturalWidth > 0) || text.includes('暂无照片');
  const hasAll = hasPhoto && text.includes('分钟上门');
  return hasAll ? performance.now() : undefined;
};

/** What the page holds, once nothing is left to be thrown away. */
async function sizeOf(session: CDPSession) {
  await session.send('HeapProfiler.collectGarbage');
  const { metrics } = await session.send('Performance.getMetrics');
  const figure = (wanted: string) => metrics.find(({ name }) => name === wanted)?.value ?? Number.NaN;
  return { nodes: figure('Nodes'), megabytes: figure('JSHeapUsedSize') / 1e6 };
}

await measure(async (browser, folder) => {
  const demo = await serve(join(folder, 'app'), {});
  // A few more, for not everybody in the directory can be found.
  demo.use(technicians).actions.multiply(Math.ceil((rows * 1.2) / directory.length));

  const bare = await newBarePage(browser, demo.url);

  const page = await newVisitor(browser);
  await playPhone(page, inHangzhou);
  await page.goto(demo.url);
  await signIn(page, people[0]);
  await openTab(page, '技师');
  await page
    .getByTestId(/^workerCard_/)
    .first()
    .waitFor();
  const session = await countWork(page);
  const first = await sizeOf(session);
  const pagesRead = () => demo.control.requests('GET /customer/workers/nearby').length;
  while (pagesRead() < rows / 20) await jump(page, 20_000);
  const all = await sizeOf(session);

  await Promise.all([slowDown(bare), slowDown(page)]);
  const openings = { app: [] as number[], bare: [] as number[] };
  const flings = await compareFlings(page, bare);
  // A tap on a list that still moves only stops it.
  await page.waitForTimeout(2_000);
  while ((await page.getByText('驾车预计').count()) === 0) {
    await jump(page, -1_000);
    await page.waitForTimeout(500);
  }
  for (let run = 0; run < runs; run += 1) {
    openings.bare.push(await open(bare, tapOnBarePage, barePageIsComplete));
    await bare.evaluate(() => document.querySelector('img')?.remove());
    openings.app.push(await open(page, tapOnRow, detailIsComplete));
    await page.goBack();
    await page.getByTestId('workerDetail').waitFor({ state: 'detached' });
  }
  await demo.close();

  const time = (times: number[]) => `${median(times).toFixed(0)} ms`;
  console.log(`${rows} technicians on a processor ${slowdown} times slower`);
  console.table({
    ...flings,
    'from a tap to the complete page': { app: time(openings.app), 'bare page': time(openings.bare) },
  });
  console.table({
    'with the first page': { nodes: first.nodes, memory: `${first.megabytes.toFixed(1)} MB` },
    'with all of them': { nodes: all.nodes, memory: `${all.megabytes.toFixed(1)} MB` },
  });
});
