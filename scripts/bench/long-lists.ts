/*
 * Measures two things on a built page with a long list: how many frames a fling drops among 1000
 * rows, and how long adding rows takes from 4800 on. Each is repeated, and the median is printed.
 */
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import type {} from './long-list/figures.ts';
import { measure, median, newVisitor, pageOfBench, scroll, serve, slowDown, slowdown } from './measuring.ts';

/** Throws a list back to its top, as somebody does who has read it. Returns the share of frames that it dropped. */
async function fling(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await scroll(session, -150_000, 40_000);
  // Slowed only now, so that the way down runs at full speed and just the counted fling is
  // throttled.
  await slowDown(page);
  const from = await page.evaluate(() => window.figures.progress());
  // A list that hardly moved would make the fling look better than it is, so the run stops here.
  if (from < 0.9) throw new Error(`Only ${from} of the list has come by`);
  await page.evaluate(() => window.figures.countFrames());
  await scroll(session, 110_000, 12_000);
  return page.evaluate(() => window.figures.droppedFrames());
}

await measure(async (browser, folder) => {
  const { url, close } = await serve(join(folder, 'list'), pageOfBench('long-list'));
  const open = async (rows: number) => {
    const page = await newVisitor(browser);
    await page.goto(`${url}/?rows=${rows}`);
    await page.getByText('技师 3', { exact: true }).waitFor();
    return page;
  };
  const dropped: number[] = [];
  for (let run = 0; run < 3; run += 1) {
    // A new page for each run, so neither scroll position nor throttle carries over.
    const page = await open(1000);
    dropped.push(await fling(page));
    await page.close();
  }
  const page = await open(4800);
  await slowDown(page);
  // The additions build on each other: they start from 4800, 4820, 4840, 4860 and 4880 rows.
  const additions: number[] = [];
  for (let run = 0; run < 5; run += 1)
    additions.push(await page.evaluate(() => window.figures.timeToAddPage()));
  await close();
  console.log(`Long lists on a processor ${slowdown} times slower`);
  console.table({
    'frames dropped in a fling through 1000 rows': `${(median(dropped) * 100).toFixed(1)} %`,
    'a page added at row 4800': `${median(additions).toFixed(0)} ms`,
  });
});
