import { readdirSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { build } from 'vite';

/**
 * Builds the app and each page of the lab, once for the whole run. A page that can't be built is missing, which
 * fails the tests that open it and no others.
 */
export default async function buildPages() {
  const dist = join(process.env.FLOWS_FOLDER ?? '', 'dist');
  const shared = { configFile: resolve('vite.config.ts'), logLevel: 'silent' } as const;
  const labPages = readdirSync('lab').filter((file) => file.endsWith('.html'));
  const builds = await Promise.allSettled([
    build({ ...shared, build: { outDir: join(dist, 'app') } }),
    ...labPages.map((page) =>
      build({
        ...shared,
        root: 'lab',
        build: {
          outDir: join(dist, 'lab'),
          emptyOutDir: false,
          rollupOptions: { input: resolve('lab', page) },
        },
      }),
    ),
  ]);
  for (const outcome of builds) if (outcome.status === 'rejected') console.error(outcome.reason.message);
  return () => rm(dist, { recursive: true });
}
