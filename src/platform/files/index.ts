import { browserFiles } from './browser-files.ts';
import type { Files } from './files.ts';

export type { Files, FileWriter } from './files.ts';
export { memoryFiles } from './memory-files.ts';

/** The app's own files on this device. */
export const files: Files = browserFiles();
