import type { Files } from './files.ts';

const folder = 'temporary';

/** Each run of the app keeps its temporary files apart, so a late sweep never takes those in use. */
export function temporaryFolder(files: () => Files): Pick<Files, 'temporary' | 'sweepTemporary'> {
  const thisRun = crypto.randomUUID();
  let count = 0;
  return {
    temporary: (extension) => `${folder}/${thisRun}/${++count}.${extension}`,
    sweepTemporary: async () => {
      for (const { name, path } of await files().list(folder)) {
        if (name !== thisRun) await files().remove(path);
      }
    },
  };
}
