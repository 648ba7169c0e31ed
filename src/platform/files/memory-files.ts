import type { FileContent, FileEntry, Files } from './files.ts';
import { segmentsOf, splitPath } from './path.ts';
import { temporaryFolder } from './temporary-folder.ts';

/** The same files in memory: for tests that run without a browser. */
export function memoryFiles(): Files {
  const stored = new Map<string, File>();
  const put = (path: string, parts: readonly FileContent[]) => {
    stored.set(path, new File([...parts], splitPath(path).name));
  };

  const get = (path: string) => {
    segmentsOf(path);
    return stored.get(path);
  };

  const files: Files = {
    read: async (path) => {
      const file = get(path);
      return file?.size ? file : undefined;
    },
    write: async (path, content, signal) => {
      signal?.throwIfAborted();
      put(path, [content]);
    },
    writer: async (path) => {
      segmentsOf(path);
      const parts: FileContent[] = [];
      return {
        write: async (content) => void parts.push(content),
        close: async () => put(path, parts),
        abort: async () => undefined,
      };
    },
    move: async (from, to) => {
      const file = get(from);
      if (file === undefined) throw new DOMException('There is no such file', 'NotFoundError');
      stored.delete(from);
      put(to, [file]);
    },
    remove: async (path) => {
      for (const other of stored.keys()) {
        if (other === path || other.startsWith(`${path}/`)) stored.delete(other);
      }
    },
    list: async (folder) => {
      const entries = new Map<string, FileEntry>();
      for (const [path, { size, lastModified }] of stored) {
        if (size === 0 || !path.startsWith(`${folder}/`)) continue;
        const [name = '', ...below] = path.slice(folder.length + 1).split('/');
        const place = { name, path: `${folder}/${name}` };
        entries.set(
          name,
          below.length > 0 ? { kind: 'folder', ...place } : { kind: 'file', ...place, size, lastModified },
        );
      }
      return [...entries.values()].sort((a, b) => (a.name < b.name ? -1 : 1));
    },
    size: async (path) => (await files.read(path))?.size,
    ...temporaryFolder(() => files).temporary,
  };
  return files;
}
