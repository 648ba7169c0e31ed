const folder = 'temporary';

/** Paths of one run's temporary files, and how to tell them from those that earlier runs left behind. */
export function temporaryNames() {
  const run = crypto.randomUUID();
  let count = 0;
  return {
    folder,
    next: (extension: string) => `${folder}/${run}/${++count}.${extension}`,
    isLeftover: (runFolder: string) => runFolder !== run,
  };
}
