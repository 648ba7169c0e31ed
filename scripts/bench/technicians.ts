import { join } from 'node:path';
import type { CDPSession, Page } from '@playwright/test';
import { technicians } from '#demo/areas/technicians.ts';
import { people } from '#demo/people.ts';
import { inHangzhou, openTab, playPhone, signIn } from '../../tests/steps.ts';
import {
  countWork,
  measure,
  median,
  newVisitor,
  scroll,
  serve,
  slowDown,
  slowdown,
  workOf,
} from './measuring.ts';

const runs = 7;

declare global {
  interface Window {
    /** What the page counts while the list is used. */
    rowFigures: { frames: number; readonly timesDrawn: Map<string, number> };
  }
}

/** Counts frames, and how often each row is drawn: React tells a hook of every change, and what it drew is new then. */
function watchRows() {
  const seen = new WeakMap<Element, unknown>();
  const figures = {
    frames: 0,
    timesDrawn: new Map<string, number>(),
    countFrame() {
      figures.frames += 1;
      requestAnimationFrame(figures.countFrame);
    },
  };
  const hook = {
    supportsFiber: true,
    inject() {
      return 1;
    },
    onCommitFiberUnmount() {},
    onCommitFiberRoot() {
      for (const row of document.querySelectorAll<HTMLElement>('[data-testid^=workerCard_]')) {
        const [, properties] = Object.entries(row).find(([name]) => name.startsWith('__reactProps$')) ?? [];
        if (seen.get(row) === properties) continue;
        seen.set(row, properties);
        const { testid = '' } = row.dataset;
        figures.timesDrawn.set(testid, (figures.timesDrawn.get(testid) ?? 0) + 1);
      }
    },
  };
  Object.assign(window, { rowFigures: figures, __REACT_DEVTOOLS_GLOBAL_HOOK__: hook });
  figures.countFrame();
}

const rowCount = (page: Page) => page.getByTestId(/^workerCard_/).count();

/** Throws the list back to its top, and returns how long the page works on a frame meanwhile. */
async function fling(page: Page, session: CDPSession): Promise<number> {
  await scroll(session, -100_000, 60_000);
  const framesSoFar = () => page.evaluate(() => window.rowFigures.frames);
  const [workBefore, framesBefore] = [await workOf(session), await framesSoFar()];
  await scroll(session, 30_000, 12_000);
  return ((await workOf(session)) - workBefore) / ((await framesSoFar()) - framesBefore);
}

/** Milliseconds from a tap on a row until the technician's page stands, with its photograph and the way. */
async function openDetail(page: Page, row: number): Promise<number> {
  const name = page
    .getByTestId(/^workerCard_/)
    .nth(row)
    .getByRole('button')
    .first();
  await name.scrollIntoViewIfNeeded();
  const tapped = await name.evaluate((button: HTMLElement) => {
    const now = performance.now();
    button.click();
    return now;
  });
  const complete = await page.waitForFunction(() => {
    const detail = document.querySelector('[data-testid=workerDetail]');
    const photo = detail?.querySelector<HTMLImageElement>('section img');
    const hasAll = photo?.complete && photo.naturalWidth > 0 && detail?.textContent?.includes('分钟上门');
    return hasAll ? performance.now() : undefined;
  });
  await page.goBack();
  await page.getByTestId('workerDetail').waitFor({ state: 'detached' });
  return ((await complete.jsonValue()) ?? Number.NaN) - tapped;
}

await measure(async (browser, folder) => {
  const demo = await serve(join(folder, 'app'), {});
  demo.use(technicians).actions.multiply(5);
  const page = await newVisitor(browser);
  await page.addInitScript(watchRows);
  await playPhone(page, inHangzhou);
  await page.goto(demo.url);
  await signIn(page, people[0]);
  await openTab(page, '技师');
  while ((await rowCount(page)) < 200)
    await page
      .getByTestId(/^workerCard_/)
      .last()
      .scrollIntoViewIfNeeded();
  const timesDrawn = await page.evaluate(() => [...window.rowFigures.timesDrawn.values()]);

  const session = await countWork(page);
  const work: number[] = [];
  for (let run = 0; run < runs; run += 1) work.push((await fling(page, session)) * slowdown);
  await slowDown(page);
  const openings: number[] = [];
  for (let run = 0; run < runs; run += 1) openings.push(await openDetail(page, run));
  await demo.close();

  // Whatever else the machine does only adds to it.
  const leastWork = Math.min(...work);
  console.log(`The technicians near by on a processor ${slowdown} times slower`);
  console.table({
    'work on a frame in a fling through 200 rows': `${leastWork.toFixed(1)} ms`,
    'frames a second that this allows': Math.min(60, 1000 / leastWork).toFixed(0),
    'most often that a row was drawn while ten pages came': Math.max(...timesDrawn),
    'from a tap on a row to the complete page': `${median(openings).toFixed(0)} ms`,
    'the same the first time': `${openings[0]?.toFixed(0)} ms`,
  });
});
