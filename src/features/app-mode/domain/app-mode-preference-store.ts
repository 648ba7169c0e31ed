import { port } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';

/** Remembers for each account how it was used last. */
export interface AppModePreferenceStore {
  read(accountId: string): Promise<AppMode | undefined>;
  write(accountId: string, mode: AppMode): Promise<void>;
}

export const appModePreferenceStoreProvider = port<AppModePreferenceStore>('AppModePreferenceStore');
