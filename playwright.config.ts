import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { defineConfig } from '@playwright/test';
import { findChromium, quietFlags } from './scripts/chromium.ts';

// Each run builds and reports into a folder of its own: two runs at once leave each other alone.
// The workers read this file again and inherit the folder.
process.env.FLOWS_FOLDER ??= mkdtempSync(join(tmpdir(), 'flows-'));
const folder = process.env.FLOWS_FOLDER;

// The demo backend runs in the workers and keeps its appointments in local time, as the browsers show them.
process.env.TZ = 'Asia/Shanghai';

export default defineConfig({
  testDir: 'tests',
  outputDir: join(folder, 'results'),
  globalSetup: './tests/build-pages.ts',
  fullyParallel: true,
  workers: '75%',
  forbidOnly: Boolean(process.env.CI),
  // A busy machine may hold up a browser for seconds. The run says how many flows needed another try.
  retries: process.env.CI ? 2 : 0,
  // Every step has its own limit: a long story on a busy machine is no fault.
  timeout: 120_000,
  expect: { timeout: 10_000, toPass: { timeout: 30_000 } },
  reporter: 'list',
  use: {
    viewport: { width: 360, height: 800 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: process.env.TZ,
    actionTimeout: 10_000,
    // Playwright scrolls to what still moves, and so to another tab. Stories about motion ask for it.
    contextOptions: { reducedMotion: 'reduce' },
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: findChromium(),
      // The browser plays a camera and a microphone, and asks nobody whether they may be used.
      args: [...quietFlags, '--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
    },
  },
});
