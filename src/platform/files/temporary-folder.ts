import type { Files } from './files.ts';

const folder = 'temporary';

/**
 * Each run of the app keeps its temporary files apart, so a late sweep never takes those in use. `finish` sees the
 * folder of an earlier run before it goes.
 */
export function temporaryFolder(files: () => Files, finish?: (run: string) => Promise<void>) {
  const thisRun = `${folder}/${crypto.randomUUID()}`;
  let count = 0;
  const temporary: Pick<Files, 'temporary' | 'sweepTemporary' | 'clearTemporary'> = {
    temporary: (extension) => `${thisRun}/${++count}.${extension}`,
    sweepTemporary: async () => {
      for (const { path } of await files().list(folder)) {
        if (path === thisRun) continue;
        await finish?.(path);
        await files().remove(path);
      }
    },
    clearTemporary: async () => {
      for (const { kind, path } of await files().list(thisRun)) {
        if (kind === 'file') await files().remove(path);
      }
    },
  };
  return { thisRun, temporary };
}
