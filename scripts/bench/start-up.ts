import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Browser, Page } from '@playwright/test';
import type { InlineConfig } from 'vite';
import { people } from '#demo/people.ts';
import { signIn } from '../../tests/steps.ts';
import { measure, median, newVisitor, pageOfBench, serve, slowDown, slowdown } from './measuring.ts';

const runs = 9;

/** In milliseconds since the page was asked for. */
interface Start {
  /** A text or a picture: an empty page in the splash's colour is none. */
  readonly firstContent: number;
  readonly screenComplete: number;
}

/** Opens a page as a new visitor does. */
async function start(browser: Browser, url: string): Promise<Start> {
  const page = await newVisitor(browser);
  await slowDown(page);
  await page.goto(url);
  // Both pages end their first screen with this button.
  const complete = await page.waitForFunction(() =>
    [...document.querySelectorAll('button')].some((button) => button.textContent === '同意')
      ? performance.now()
      : undefined,
  );
  const painted = await page.waitForFunction(
    () => performance.getEntriesByName('first-contentful-paint')[0]?.startTime,
  );
  const times = {
    firstContent: (await painted.jsonValue()) ?? Number.NaN,
    screenComplete: (await complete.jsonValue()) ?? Number.NaN,
  };
  await page.context().close();
  return times;
}

/** Whether the home shows all that a customer sees of it at first, pictures included. */
const isHomeComplete = () =>
  Object.entries({ homeBannerPageView: 1, homeServiceImage_: 4, homeWorkerTile_: 2 }).every(
    ([place, count]) =>
      [...document.querySelectorAll<HTMLImageElement>(`[data-testid^=${place}] img`)].filter(
        ({ complete, naturalWidth }) => complete && naturalWidth > 0,
      ).length >= count,
  );

/** How long somebody who signs in for the first time waits for it, from the backend's answer on. */
async function arrive(browser: Browser, url: string): Promise<number> {
  const page = await newVisitor(browser);
  await page.goto(url);
  await page.getByRole('button', { name: '同意' }).click();
  await page.getByTestId('passwordLoginButton').waitFor();
  await slowDown(page);
  const answered = page.waitForResponse(/password\/login/).then(() => performance.now());
  await signIn(page, people[0]);
  await page.waitForFunction(isHomeComplete);
  const waited = performance.now() - (await answered);
  await page.context().close();
  return waited;
}

interface Return {
  readonly screenStands: number;
  readonly homeComplete: number;
  readonly splashLeaves: number;
}

/** Opens the app as somebody who is signed in, and tells when what they come home to has appeared. */
async function comeBack(page: Page): Promise<Return> {
  await page.reload({ waitUntil: 'commit' });
  const since = (condition: () => boolean) =>
    page.waitForFunction(condition).then(() => page.evaluate(() => performance.now()));
  const screenStands = await since(
    () => document.querySelector('[data-testid=bottomNavigationBar]') !== null,
  );
  const [homeComplete, splashLeaves] = await Promise.all([
    since(isHomeComplete),
    since(() => document.querySelector('[data-testid=splash]') === null),
  ]);
  return { screenStands, homeComplete, splashLeaves };
}

/** What the page names in its head and so loads before anything shows, compressed. */
function firstChunkSize(dist: string): number {
  const html = readFileSync(join(dist, 'app/index.html'), 'utf8');
  const files = [...html.matchAll(/(?:src|href)="\.\/(assets\/[^"]+\.(?:js|css))"/g)].map(
    ([, file = '']) => file,
  );
  return files.reduce((size, file) => size + gzipSync(readFileSync(join(dist, 'app', file))).length, 0);
}

/** A page to start, with its figures. */
async function prepare(dist: string, config: InlineConfig) {
  const { url, close } = await serve(dist, config);
  return { url, close, size: firstChunkSize(dist), starts: [] as Start[] };
}

await measure(async (browser, folder) => {
  const [app, empty] = await Promise.all([
    prepare(join(folder, 'app'), {}),
    prepare(join(folder, 'empty'), pageOfBench('empty-page')),
  ]);
  for (let run = 0; run < runs; run += 1) {
    for (const page of [app, empty]) page.starts.push(await start(browser, page.url));
  }

  const arrivals: number[] = [];
  for (let run = 0; run < runs; run += 1) arrivals.push(await arrive(browser, app.url));

  const member = await newVisitor(browser);
  await member.goto(app.url);
  await member.getByRole('button', { name: '同意' }).click();
  await signIn(member, people[0]);
  await slowDown(member);
  const returns: Return[] = [];
  for (let run = 0; run < runs; run += 1) returns.push(await comeBack(member));
  await Promise.all([app.close(), empty.close()]);

  const compare = (unit: string, figure: (page: typeof app) => number) => ({
    app: `${figure(app).toFixed(0)} ${unit}`,
    'empty page': `${figure(empty).toFixed(0)} ${unit}`,
    ratio: Number((figure(app) / figure(empty)).toFixed(2)),
  });
  console.log(`Start-up on a processor ${slowdown} times slower, median of ${runs} runs`);
  console.table({
    'first content': compare('ms', ({ starts }) => median(starts.map((each) => each.firstContent))),
    'first screen complete': compare('ms', ({ starts }) => median(starts.map((each) => each.screenComplete))),
    'first chunk, compressed': compare('KB', ({ size }) => size / 1000),
  });
  const whenReturning = (figure: (each: Return) => number) => `${median(returns.map(figure)).toFixed(0)} ms`;
  console.log(`From the first sign-in to a home with all of its pictures: ${median(arrivals).toFixed(0)} ms`);
  console.log('The same for somebody who is signed in; the splash stays for 1500 ms at least');
  console.table({
    'first screen stands under the splash': whenReturning(({ screenStands }) => screenStands),
    'it has all of its pictures': whenReturning(({ homeComplete }) => homeComplete),
    'splash leaves': whenReturning(({ splashLeaves }) => splashLeaves),
  });
});
