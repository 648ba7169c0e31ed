import type { FileEntry, Files, FileWriter } from './files.ts';
import { segmentsOf, splitPath } from './path.ts';
import { temporaryNames } from './temporary-names.ts';

/** Files in the browser's private file system (OPFS), below the folder `root` of it. */
export function browserFiles(root = 'files'): Files {
  const temporary = temporaryNames();

  const folderAt = async (path: readonly string[], create: boolean) => {
    let folder = await navigator.storage.getDirectory();
    for (const name of [root, ...path]) folder = await folder.getDirectoryHandle(name, { create });
    return folder;
  };

  const fileAt = async (path: string, create: boolean) => {
    const { folder, name } = splitPath(path);
    return (await folderAt(folder, create)).getFileHandle(name, { create });
  };

  const openWriter = async (path: string, keepExistingData: boolean): Promise<FileWriter> =>
    // The browser writes to a copy that takes the file's place when it is closed.
    (await fileAt(path, true)).createWritable({ keepExistingData });

  const files: Files = {
    read: (path) => unlessMissing(async () => (await fileAt(path, false)).getFile()),

    write: async (path, content) => {
      const writer = await openWriter(path, false);
      await writeAndClose(writer, () => writer.write(content));
    },

    writer: (path) => openWriter(path, false),

    append: async (path, content) => {
      const end = (await files.size(path)) ?? 0;
      const writable = await (await fileAt(path, true)).createWritable({ keepExistingData: true });
      await writeAndClose(writable, async () => {
        await writable.seek(end);
        await writable.write(content);
      });
    },

    move: async (from, to) => {
      const { folder, name } = splitPath(to);
      const source = await fileAt(from, false);
      await source.move(await folderAt(folder, true), name);
    },

    remove: async (path) => {
      const { folder, name } = splitPath(path);
      await unlessMissing(async () => (await folderAt(folder, false)).removeEntry(name, { recursive: true }));
    },

    list: async (path) =>
      (await unlessMissing(async () => {
        const folder = await folderAt(segmentsOf(path), false);
        const entries: FileEntry[] = [];
        for await (const [name, { kind }] of folder.entries()) {
          entries.push({ name, path: `${path}/${name}`, kind: kind === 'file' ? 'file' : 'folder' });
        }
        return entries.sort((a, b) => (a.name < b.name ? -1 : 1));
      })) ?? [],

    size: async (path) => (await files.read(path))?.size,

    temporary: temporary.next,

    sweepTemporary: async () => {
      for (const { name, path } of await files.list(temporary.folder)) {
        if (temporary.isLeftover(name)) await files.remove(path);
      }
    },
  };
  return files;
}

async function writeAndClose(writer: FileWriter, write: () => Promise<void>): Promise<void> {
  try {
    await write();
  } catch (error) {
    await writer.abort().catch(() => undefined);
    throw error;
  }
  await writer.close();
}

async function unlessMissing<T>(work: () => Promise<T>): Promise<T | undefined> {
  try {
    return await work();
  } catch (error) {
    if (error instanceof DOMException && error.name === 'NotFoundError') return undefined;
    throw error;
  }
}

declare global {
  interface FileSystemFileHandle {
    /** Not in the standard library's types yet. */
    move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
  }
}
