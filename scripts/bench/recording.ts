import { execFileSync } from 'node:child_process';
import { join, resolve } from 'node:path';
import type { Browser } from '@playwright/test';
import { people } from '#demo/people.ts';
import { playPhone, signIn } from '../../tests/steps.ts';
import { measure, newVisitor, serve } from './measuring.ts';

// Takes as long as the video.
const fakeCamera = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'];

/** What the browser holds in memory, in MB: the page itself, and where it keeps what scripts call blobs. */
async function memoryOf(browser: Browser) {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  await session.detach();
  const sizeOf = (type: string) =>
    processInfo
      .filter((process) => process.type === type)
      .map(({ id }) => Number(execFileSync('ps', ['-o', 'rss=', '-p', String(id)])) / 1000)
      .reduce((sum, size) => sum + size, 0);
  return { page: sizeOf('renderer'), blobs: sizeOf('browser') };
}

await measure(async (browser, folder) => {
  const dist = join(folder, 'camera');
  const { url, close } = await serve(dist, {
    configFile: resolve('vite.config.ts'),
    root: 'lab',
    build: { outDir: join(dist, 'lab'), rollupOptions: { input: resolve('lab/places.html') } },
  });
  const page = await newVisitor(browser);
  await playPhone(page, { consent: true });
  await page.goto(`${url}/lab/places.html`);
  await signIn(page, people[0]);
  await page.getByRole('button', { name: '承诺视频' }).click();
  await page.locator('video').waitFor();

  // By then the camera has all that it needs to be seen.
  await page.waitForTimeout(3000);
  const before = await memoryOf(browser);
  await page.getByTestId('cameraShutter').click();
  const most = { ...before };
  while (!(await page.getByText('确认并提交').isVisible())) {
    await page.waitForTimeout(2000);
    const now = await memoryOf(browser);
    most.page = Math.max(most.page, now.page);
    most.blobs = Math.max(most.blobs, now.blobs);
  }
  await close();
  const growth = (kind: keyof typeof most) => `${(most[kind] - before[kind]).toFixed(0)} MB`;
  console.log('What a video of two minutes adds to the memory of an open camera, at most');
  console.table({ 'the page': growth('page'), 'the browser, which keeps blobs': growth('blobs') });
}, fakeCamera);
