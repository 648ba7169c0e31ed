import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, type BrowserContext, type CDPSession, chromium, type Page } from '@playwright/test';
import react from '@vitejs/plugin-react';
import { build, type InlineConfig } from 'vite';
import { builtPages } from '#demo/pages.ts';
import { startDemo } from '#demo/start-demo.ts';
import { ensureChromium, findChromium, quietFlags } from '../chromium.ts';

export const slowdown = 4;

/** Runs measurements in a browser, and removes what they built afterwards. */
export async function measure(
  run: (browser: Browser, folder: string) => Promise<void>,
  flags: readonly string[] = [],
): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  await ensureChromium();
  const browser = await chromium.launch({ executablePath: findChromium(), args: [...quietFlags, ...flags] });
  try {
    await run(browser, folder);
  } finally {
    await browser.close();
    rmSync(folder, { recursive: true });
  }
}

const phone = {
  viewport: { width: 360, height: 800 },
  deviceScaleFactor: 2,
  isMobile: true,
  hasTouch: true,
  locale: 'zh-CN',
  geolocation: { latitude: 30.27, longitude: 120.15 },
  permissions: ['geolocation'],
};

export const newVisitor = (browser: Browser): Promise<Page> => browser.newPage(phone);

/**
 * A browser that keeps its files on the disk, as phones do. A visitor's lie in the memory of another process, and each
 * write to a database has to ask there.
 */
export const newOwner = (folder: string): Promise<BrowserContext> =>
  chromium.launchPersistentContext(join(folder, 'profile'), {
    ...phone,
    executablePath: findChromium(),
    args: [...quietFlags],
  });

export async function slowDown(page: Page): Promise<CDPSession> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
  return session;
}

/** Lets `workOf` tell what a page does. */
export async function countWork(page: Page): Promise<CDPSession> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.setTimeDomain', { timeDomain: 'threadTicks' });
  await session.send('Performance.enable');
  return session;
}

/** How much of its processor's time the page has used so far, in milliseconds, whatever else the machine does. */
export async function workOf(session: CDPSession): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics');
  return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN) * 1000;
}

/**
 * Moves the list in the middle of the page by this many pixels, further than a finger could. A mouse would stay over it
 * and have the browser look for what lies beneath after every movement, which no phone does.
 */
export const jump = (page: Page, way: number) =>
  page.evaluate(async (way) => {
    let list = document.elementFromPoint(180, 400);
    while (list && !/auto|scroll/.test(getComputedStyle(list).overflowY)) list = list.parentElement;
    list?.scrollBy(0, way);
    await new Promise(requestAnimationFrame);
  }, way);

/** A finger throws the page down, as fast as one can. */
export async function flick(session: CDPSession) {
  const from = 200;
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...ys: number[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: ys.map((y) => ({ x: 180, y })) });
  await touch('touchStart', from);
  const start = performance.now();
  let way = 0;
  while (way < 450) {
    way = Math.min(450, (performance.now() - start) * 8);
    await touch('touchMove', from + way);
  }
  await touch('touchEnd');
}

/** Builds a page and serves it with a backend of its own. */
export async function serve(dist: string, config: InlineConfig) {
  const output = { outDir: join(dist, 'app'), emptyOutDir: true };
  await build({ ...config, logLevel: 'warn', build: { ...output, ...config.build } });
  return startDemo({ pages: builtPages(dist) });
}

/** The configuration of a page in this folder, which isn't the app. */
export const pageOfBench = (name: string): InlineConfig => ({
  configFile: false,
  root: join(import.meta.dirname, name),
  base: './',
  plugins: [react()],
});

export const median = (values: number[]) =>
  [...values].sort((a, b) => a - b)[values.length >> 1] ?? Number.NaN;
