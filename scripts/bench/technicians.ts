import { join } from 'node:path';
import type { CDPSession, Page } from '@playwright/test';
import { technicians } from '#demo/areas/technicians.ts';
import { people } from '#demo/people.ts';
import { technicians as directory } from '#demo/world/technicians.ts';
import { inHangzhou, openTab, playPhone, signIn } from '../../tests/steps.ts';
import {
  countWork,
  flick,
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
const rows = 2500;

/**
 * A page that does nothing but scroll, and shows a picture after a tap. What it takes for that, this machine takes for
 * anything: a figure of the application only means something beside it.
 */
const barePage = `
  <div data-testid="list" style="height: 800px; overflow: auto">
    <button style="position: fixed">打开</button>
    <div style="height: 400000px; background: repeating-linear-gradient(#eee 0 200px, #fff 0 212px)"></div>
  </div>
  <script>
    document.querySelector('button').onclick = () => {
      const picture = new Image(360, 400);
      picture.src = '/demo/media/technicians/woman-01.webp?' + Math.random();
      document.body.prepend(picture);
    };
  </script>`;

interface Fling {
  /** The share of frames that were dropped. */
  readonly dropped: number;
  /** On each frame, in milliseconds of this processor: what others do on it doesn't count. */
  readonly work: number;
}

/** Somebody rushes back through the list with a few strong flicks. */
async function fling(page: Page, session: CDPSession): Promise<Fling> {
  await scroll(session, -30_000, 60_000);
  const workBefore = await workOf(session);
  await page.evaluate(() => {
    const counter = {
      start: performance.now(),
      frames: 0,
      isRunning: true,
      count() {
        counter.frames += 1;
        if (counter.isRunning) requestAnimationFrame(counter.count);
      },
    };
    counter.count();
    Object.assign(window, { counter });
  });
  for (let flicks = 0; flicks < 4; flicks += 1) {
    await flick(session);
    await new Promise((resolve) => setTimeout(resolve, 300));
  }
  const work = (await workOf(session)) - workBefore;
  const { frames, elapsed } = await page.evaluate(() => {
    const { counter } = window as unknown as {
      counter: { start: number; frames: number; isRunning: boolean };
    };
    counter.isRunning = false;
    return { frames: counter.frames, elapsed: performance.now() - counter.start };
  });
  return { dropped: Math.max(0, 1 - (frames * 1000) / 60 / elapsed), work: work / frames };
}

/** Milliseconds from a tap until what it opens is complete: `when` returns the page's time then. */
async function open(page: Page, tap: () => void, when: () => number | undefined): Promise<number> {
  const tapped = await page.evaluate(() => performance.now());
  await page.evaluate(tap);
  const complete = await page.waitForFunction(when);
  return ((await complete.jsonValue()) ?? Number.NaN) - tapped;
}

const tapOnBarePage = () => document.querySelector('button')?.click();
const barePageIsComplete = () => (document.querySelector('img')?.complete ? performance.now() : undefined);

const tapOnRow = () => document.querySelector<HTMLElement>('[data-testid^=workerCard_] button')?.click();
/** With the photograph and the way. */
const detailIsComplete = () => {
  const detail = document.querySelector('[data-testid=workerDetail]');
  const photo = detail?.querySelector<HTMLImageElement>('section img');
  const hasAll = photo?.complete && photo.naturalWidth > 0 && detail?.textContent?.includes('分钟上门');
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
  demo.use(technicians).actions.multiply(Math.ceil(rows / directory.length));

  const bare = await newVisitor(browser);
  await bare.route('**/bare.html', (route) => route.fulfill({ contentType: 'text/html', body: barePage }));
  await bare.goto(`${demo.url}/bare.html`);
  const bareSession = await countWork(bare);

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
  while (pagesRead() < rows / 20) await scroll(session, -20_000, 60_000);
  const all = await sizeOf(session);

  await Promise.all([slowDown(bare), slowDown(page)]);
  const flings = { app: [] as Fling[], bare: [] as Fling[] };
  const openings = { app: [] as number[], bare: [] as number[] };
  for (let run = 0; run < runs; run += 1) {
    flings.bare.push(await fling(bare, bareSession));
    flings.app.push(await fling(page, session));
  }
  for (let run = 0; run < runs; run += 1) {
    openings.bare.push(await open(bare, tapOnBarePage, barePageIsComplete));
    await bare.evaluate(() => document.querySelector('img')?.remove());
    openings.app.push(await open(page, tapOnRow, detailIsComplete));
    await page.goBack();
    await page.getByTestId('workerDetail').waitFor({ state: 'detached' });
  }
  await demo.close();

  // Whatever else the machine does only adds to it.
  const least = (all: Fling[], figure: keyof Fling) => Math.min(...all.map((each) => each[figure]));
  const dropped = (all: Fling[]) => `${(least(all, 'dropped') * 100).toFixed(1)} %`;
  const work = (all: Fling[]) => `${least(all, 'work').toFixed(1)} ms`;
  const time = (times: number[]) => `${median(times).toFixed(0)} ms`;
  console.log(`${rows} technicians on a processor ${slowdown} times slower`);
  console.table({
    'frames dropped in a fling': { app: dropped(flings.app), 'bare page': dropped(flings.bare) },
    'work on each of them at full speed': { app: work(flings.app), 'bare page': work(flings.bare) },
    'from a tap to the complete page': { app: time(openings.app), 'bare page': time(openings.bare) },
  });
  console.table({
    'with the first page': { nodes: first.nodes, memory: `${first.megabytes.toFixed(1)} MB` },
    'with all of them': { nodes: all.nodes, memory: `${all.megabytes.toFixed(1)} MB` },
  });
});
