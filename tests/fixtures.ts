import { join } from 'node:path';
import { test as base, expect, type Page } from '@playwright/test';
import { builtPages } from '#demo/pages.ts';
import { type Demo, startDemo } from '#demo/start-demo.ts';

export { expect };

/** For stories about motion: `test.use(withMotion)`. The others see where it leads at once. */
export const withMotion = { contextOptions: { reducedMotion: 'no-preference' } } as const;

interface Fixtures {
  /** A backend of this test's own, with its control. */
  readonly demo: Demo;
  /** Opens the app, or another page of the same address such as `/lab/kit.html`. */
  readonly open: (path?: string) => Promise<Page>;
  /**
   * Page errors that the test brings about on purpose. Any other uncaught error, console error or breach of the
   * content security policy fails it.
   */
  readonly expectedErrors: RegExp[];
}

export const test = base.extend<Fixtures>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixture's needs from this pattern
  demo: async ({}, use) => {
    const demo = await startDemo({ pages: builtPages(join(process.env.FLOWS_FOLDER ?? '', 'dist')) });
    await use(demo);
    await demo.close();
  },

  // Pages ask here for relative addresses. So the backend is there before them and goes after them.
  baseURL: ({ demo }, use) => use(demo.url),

  // biome-ignore lint/correctness/noEmptyPattern: as above
  expectedErrors: ({}, use) => use([]),

  // Chromium reports breaches of the policy as console errors, and refused or lost requests too: what becomes of the
  // backend's, and of all that a test without network asks for, is for the story to tell.
  page: async ({ page, expectedErrors }, use) => {
    const errors: string[] = [];
    page.on('pageerror', (error) => errors.push(error.stack ?? String(error)));
    page.on('console', (message) => {
      const { url } = message.location();
      const isToldByStory =
        message.text().includes('ERR_INTERNET_DISCONNECTED') ||
        (message.text().startsWith('Failed to load resource') && url.includes('/api/v1/'));
      if (message.type() === 'error' && !isToldByStory) errors.push(`${message.text()} (${url})`);
    });
    await use(page);
    const unexpected = errors.filter((text) => !expectedErrors.some((expected) => expected.test(text)));
    expect(unexpected, 'errors on the page').toEqual([]);
  },

  open: ({ page }, use) =>
    use(async (path = '/') => {
      await page.goto(path);
      return page;
    }),
});
