import type { FileContent, FileEntry, Files } from './files.ts';
import { segmentsOf, splitPath } from './path.ts';
import { temporaryNames } from './temporary-names.ts';

/** The same files in memory: for tests that run without a browser. */
export function memoryFiles(): Files {
  const contents = new Map<string, File>();
  const temporary = temporaryNames();
  const put = (path: string, parts: readonly FileContent[]) =>
    contents.set(path, new File([...parts], splitPath(path).name));

  const files: Files = {
    read: async (path) => contents.get(path),
    write: async (path, content) => void put(path, [content]),
    writer: async (path) => {
      segmentsOf(path);
      const parts: FileContent[] = [];
      return {
        write: async (content) => void parts.push(content),
        close: async () => void put(path, parts),
        abort: async () => undefined,
      };
    },
    append: async (path, content) => {
      const before = contents.get(path);
      put(path, before ? [before, content] : [content]);
    },
    move: async (from, to) => {
      const file = contents.get(from);
      if (file === undefined) throw new DOMException('There is no such file', 'NotFoundError');
      contents.delete(from);
      put(to, [file]);
    },
    remove: async (path) => {
      for (const other of contents.keys()) {
        if (other === path || other.startsWith(`${path}/`)) contents.delete(other);
      }
    },
    list: async (folder) => {
      const entries = new Map<string, FileEntry>();
      for (const path of contents.keys()) {
        if (!path.startsWith(`${folder}/`)) continue;
        const [name = '', ...below] = path.slice(folder.length + 1).split('/');
        entries.set(name, { name, path: `${folder}/${name}`, kind: below.length > 0 ? 'folder' : 'file' });
      }
      return [...entries.values()].sort((a, b) => (a.name < b.name ? -1 : 1));
    },
    size: async (path) => contents.get(path)?.size,
    temporary: temporary.next,
    sweepTemporary: async () => {
      for (const { name, path } of await files.list(temporary.folder)) {
        if (temporary.isLeftover(name)) await files.remove(path);
      }
    },
  };
  return files;
}
