import { DatabaseError } from './sql-connection.ts';

const retryMillis = 50;
const retries = 200;
const busy = 5;

/**
 * Waits until this worker has the directory to itself. After a reload the old page's worker may hold its files
 * a moment longer, and the pool must never see that: when it can't open all its files it removes them.
 */
export async function ownPoolDirectory(path: string): Promise<void> {
  await holdLock(path);
  for (let attempt = 0; attempt < retries; attempt++) {
    if (await everyFileIsFree(path)) return;
    await new Promise((resolve) => setTimeout(resolve, retryMillis));
  }
  throw new DatabaseError('The database is in use', busy);
}

/** The browser releases the lock when the worker ends. */
function holdLock(name: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const untilTheEnd = () => {
      resolve();
      return new Promise(() => {});
    };
    navigator.locks.request(name, untilTheEnd).catch(reject);
  });
}

async function everyFileIsFree(path: string): Promise<boolean> {
  let directory = await navigator.storage.getDirectory();
  for (const name of [...path.split('/'), '.opaque']) {
    directory = await directory.getDirectoryHandle(name, { create: true });
  }
  for await (const file of directory.values()) {
    if (!(file instanceof FileSystemFileHandle)) continue;
    try {
      (await file.createSyncAccessHandle()).close();
    } catch (error) {
      if (error instanceof DOMException && error.name === 'NoModificationAllowedError') return false;
      throw error;
    }
  }
  return true;
}

declare global {
  interface FileSystemFileHandle {
    /** Workers only, so the page's types leave it out. */
    createSyncAccessHandle(): Promise<{ close(): void }>;
  }
}
