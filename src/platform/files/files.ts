/**
 * Files by path (`chat-media/a1/voice.ogg`), below one folder of the app's own. Folders come into being with
 * their first file. A missing file reads as `undefined`, removing or listing what isn't there does nothing.
 */
export interface Files {
  /**
   * The file itself: its bytes stay on the disk until somebody reads them, so a video can be played or sent
   * without ever lying in memory. It becomes unreadable once the file is replaced; then read it again.
   */
  read(path: string): Promise<File | undefined>;
  /** Replaces the whole file or, when that fails, nothing. */
  write(path: string, content: FileContent): Promise<void>;
  /** For content that comes in pieces. The file appears, or is replaced, when the writer closes. */
  writer(path: string): Promise<FileWriter>;
  append(path: string, content: FileContent): Promise<void>;
  /** Replaces what lies at the target. */
  move(from: string, to: string): Promise<void>;
  /** Removes a file or a folder with all that it holds. */
  remove(path: string): Promise<void>;
  /** The files directly in a folder, by name. */
  list(folder: string): Promise<readonly FileEntry[]>;
  /** In bytes; `undefined` when there is no such file. */
  size(path: string): Promise<number | undefined>;
  /** A new path for a file that needs to live no longer than this run of the app. */
  temporary(extension: string): string;
  /** Removes the temporary files of earlier runs. For the start, once this window is the only one. */
  sweepTemporary(): Promise<void>;
}

export type FileContent = Blob | Uint8Array<ArrayBuffer> | string;

export type FileEntry = { readonly name: string; readonly path: string; readonly kind: 'file' | 'folder' };

export interface FileWriter {
  write(content: FileContent): Promise<void>;
  close(): Promise<void>;
  /** Gives up; the file stays as it was. */
  abort(): Promise<void>;
}
