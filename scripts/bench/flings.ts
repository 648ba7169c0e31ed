import type { Browser, CDPSession, Page } from '@playwright/test';
import { countWork, flick, jump, newVisitor, workOf } from './measuring.ts';

const runs = 7;

/**
 * A page that does nothing but scroll, and shows a picture after a tap. What it takes for that, this machine takes for
 * anything: a figure of the app only means something beside it.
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

export async function newBarePage(browser: Browser, url: string): Promise<Page> {
  const page = await newVisitor(browser);
  await page.route('**/bare.html', (route) => route.fulfill({ contentType: 'text/html', body: barePage }));
  await page.goto(`${url}/bare.html`);
  return page;
}

interface Fling {
  /** The share of frames that were dropped. */
  readonly dropped: number;
  /** On each frame, in milliseconds of this processor: what others do on it doesn't count. */
  readonly work: number;
}

/** Somebody rushes back through the list with a few strong flicks. */
async function fling(page: Page, session: CDPSession): Promise<Fling> {
  await jump(page, 30_000);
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

/** Throws a list of the app and the bare page by turns. */
export async function compareFlings(page: Page, bare: Page) {
  const [session, bareSession] = await Promise.all([countWork(page), countWork(bare)]);
  const flings = { app: [] as Fling[], bare: [] as Fling[] };
  for (let run = 0; run < runs; run += 1) {
    flings.bare.push(await fling(bare, bareSession));
    flings.app.push(await fling(page, session));
  }
  // Whatever else the machine does only adds to it.
  const least = (all: Fling[], figure: keyof Fling) => Math.min(...all.map((each) => each[figure]));
  const dropped = (all: Fling[]) => `${(least(all, 'dropped') * 100).toFixed(1)} %`;
  const work = (all: Fling[]) => `${least(all, 'work').toFixed(1)} ms`;
  return {
    'frames dropped in a fling': { app: dropped(flings.app), 'bare page': dropped(flings.bare) },
    'work on each of them': { app: work(flings.app), 'bare page': work(flings.bare) },
  };
}
