/**
 * Files by path (`chat-media/a1/voice.ogg`) in a folder of the app's own. Folders come into being with their first
 * file. Removing or listing what isn't there does nothing.
 *
 * An empty file counts as missing: that is what a first write leaves behind when the phone dies in the middle.
 */
export interface Files {
  /**
   * The file itself, or `undefined`. Its bytes stay on the disk until somebody reads them, so a video is shown
   * or sent without ever lying in memory. Once the file is replaced or moved, read it again.
   */
  read(path: string): Promise<File | undefined>;
  /** Replaces the whole file or, when that fails or the signal ends it before, nothing. */
  write(path: string, content: FileContent, signal?: AbortSignal): Promise<void>;
  /** For content that comes in pieces. The file appears, or is replaced, when the writer closes. */
  writer(path: string): Promise<FileWriter>;
  /** Replaces what lies at the target. */
  move(from: string, to: string): Promise<void>;
  /** Removes a file, or a folder with all that it holds. Fails if something of that is being written: only this stays. */
  remove(path: string): Promise<void>;
  /** What lies directly in a folder, by name. */
  list(folder: string): Promise<readonly FileEntry[]>;
  /** In bytes. */
  size(path: string): Promise<number | undefined>;
  /** A new path for a file that is needed no longer than this run of the app. */
  temporary(extension: string): string;
  /** Removes what earlier runs left in the temporary folder. For the start, once this window is the only one. */
  sweepTemporary(): Promise<void>;
  /** Removes the temporary files of this run, photos that somebody picked for instance. For a sign-out. */
  clearTemporary(): Promise<void>;
}

export type FileContent = Blob | Uint8Array<ArrayBuffer> | string;

export type FileEntry =
  | { readonly kind: 'folder'; readonly name: string; readonly path: string }
  | {
      readonly kind: 'file';
      readonly name: string;
      readonly path: string;
      readonly size: number;
      /** Milliseconds since the epoch. */
      readonly lastModified: number;
    };

export interface FileWriter {
  write(content: FileContent): Promise<void>;
  close(): Promise<void>;
  /** Gives up; the file stays as it was. */
  abort(): Promise<void>;
}
