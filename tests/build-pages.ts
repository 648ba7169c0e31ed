import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { build } from 'vite';

/** Builds the app and the lab once for the whole run. */
export default async function buildPages() {
  const dist = join(process.env.FLOWS_FOLDER ?? '', 'dist');
  const options = { logLevel: 'warn' } as const;
  await Promise.all([
    build({ ...options, build: { outDir: join(dist, 'app') } }),
    build({ ...options, mode: 'lab', build: { outDir: join(dist, 'lab') } }),
  ]);
  return () => rm(dist, { recursive: true });
}
