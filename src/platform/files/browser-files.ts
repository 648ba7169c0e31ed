import type { FileEntry, Files } from './files.ts';
import { segmentsOf, splitPath } from './path.ts';
import { temporaryFolder } from './temporary-folder.ts';

/** Files in the browser's private file system (OPFS), below its folder `files`. */
export function browserFiles(): Files {
  const { thisRun, temporary } = temporaryFolder(() => files, removeHiddenCopies);

  /** The browser writes to a hidden copy that takes the file's place when it is closed. */
  const openWriter = async (path: string) => {
    await folderAt([...segmentsOf(thisRun), writtenFolders, ...splitPath(path).folder], { create: true });
    return (await handleOf(path, { create: true })).createWritable();
  };

  const files: Files = {
    read: async (path) => {
      const file = await unlessMissing(async () => (await handleOf(path)).getFile());
      return file?.size ? file : undefined;
    },

    write: async (path, content, signal) => {
      const writer = await openWriter(path);
      try {
        // Without room for it, a copy often fails as if its source couldn't be read. To ask for the room tells what is wrong.
        if (content instanceof Blob) {
          await writer.truncate(content.size);
          // Or zeros would stand for what an album has told of and doesn't give.
          await writer.truncate(0);
        }
        await writer.write(content);
        signal?.throwIfAborted();
      } catch (error) {
        await writer.abort();
        throw error;
      }
      await writer.close();
    },

    writer: openWriter,

    move: async (from, to) => {
      if (from === to) return;
      const source = await handleOf(from);
      const { folder, name } = splitPath(to);
      try {
        await source.move(await folderAt(folder, { create: true }), name);
      } catch (error) {
        // Some Android WebViews have the function and refuse it, older ones replace no file, and none replaces one that is
        // being written. The browser then copies from disk to disk.
        if (!refusalsToMove.some((name) => isDomException(error, name))) throw error;
        await files.write(to, await source.getFile());
        await files.remove(from);
      }
    },

    remove: async (path) => {
      const { folder, name } = splitPath(path);
      try {
        await unlessMissing(async () => (await folderAt(folder)).removeEntry(name, { recursive: true }));
      } catch (error) {
        // One file that is being written makes the browser keep all of its folder.
        const others = await files.list(path).catch(() => []);
        await Promise.allSettled(others.map((other) => files.remove(other.path)));
        throw error;
      }
    },

    list: async (path) => {
      const folder = await unlessMissing(() => folderAt(segmentsOf(path)));
      if (folder === undefined) return [];
      const entries: Promise<FileEntry | undefined>[] = [];
      // A file may go while the others are still being looked at.
      for await (const handle of folder.values()) entries.push(unlessMissing(() => entryOf(path, handle)));
      return (await Promise.all(entries)).filter(isFinished).sort((a, b) => (a.name < b.name ? -1 : 1));
    },

    size: async (path) => (await files.read(path))?.size,

    ...temporary,
  };
  return files;
}

const refusalsToMove = ['NotAllowedError', 'InvalidModificationError', 'NoModificationAllowedError'];

/**
 * When the app dies, the copies that it was writing stay for ever. So each run repeats the folders that it writes to
 * below this one, and the next run looks there for copies. To write elsewhere and move the file would take no search,
 * but many phones refuse to move files, and a video would be written twice.
 */
const writtenFolders = 'written-folders';
const hiddenCopy = '.crswap';

async function removeHiddenCopies(run: string): Promise<void> {
  const written = await unlessMissing(() => folderAt([...segmentsOf(run), writtenFolders]));
  if (written) await removeCopiesIn(await folderAt([]), written);
}

async function removeCopiesIn(folder: FileSystemDirectoryHandle, written: FileSystemDirectoryHandle) {
  for await (const name of folder.keys()) {
    // This run may be writing already: the browser keeps what is in use.
    if (name.endsWith(hiddenCopy)) await folder.removeEntry(name).catch(() => undefined);
  }
  for await (const below of written.values()) {
    const same = await unlessMissing(() => folder.getDirectoryHandle(below.name));
    if (same) await removeCopiesIn(same, below as FileSystemDirectoryHandle);
  }
}

async function folderAt(
  path: readonly string[],
  options?: FileSystemGetDirectoryOptions,
): Promise<FileSystemDirectoryHandle> {
  let folder = await navigator.storage.getDirectory();
  for (const name of ['files', ...path]) folder = await folder.getDirectoryHandle(name, options);
  return folder;
}

async function handleOf(path: string, options?: FileSystemGetFileOptions): Promise<FileSystemFileHandle> {
  const { folder, name } = splitPath(path);
  return (await folderAt(folder, options)).getFileHandle(name, options);
}

async function entryOf(
  folder: string,
  handle: FileSystemFileHandle | FileSystemDirectoryHandle,
): Promise<FileEntry> {
  const { name } = handle;
  const path = `${folder}/${name}`;
  if (handle.kind === 'directory') return { kind: 'folder', name, path };
  const { size, lastModified } = await handle.getFile();
  return { kind: 'file', name, path, size, lastModified };
}

/** Leaves out files that are being written for the first time, and the browser's copies of those in work. */
function isFinished(entry: FileEntry | undefined): entry is FileEntry {
  return entry?.kind === 'folder' || (!!entry?.size && !entry.name.endsWith(hiddenCopy));
}

async function unlessMissing<T>(work: () => Promise<T>): Promise<T | undefined> {
  try {
    return await work();
  } catch (error) {
    if (isDomException(error, 'NotFoundError')) return undefined;
    throw error;
  }
}

function isDomException(error: unknown, name: string): boolean {
  return error instanceof DOMException && error.name === name;
}

declare global {
  interface FileSystemFileHandle {
    /** Missing from the standard library's types. */
    move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
  }
}
