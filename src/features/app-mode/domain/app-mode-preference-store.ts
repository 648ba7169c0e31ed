import { port } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';

/** Stores the last mode of each account. */
export interface AppModePreferenceStore {
  read(accountId: string): Promise<AppMode | undefined>;
  write(accountId: string, mode: AppMode): Promise<void>;
}

export const appModePreferenceStoreProvider = port<AppModePreferenceStore>('AppModePreferenceStore');
