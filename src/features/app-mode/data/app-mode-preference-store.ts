import { secureStorage } from '#platform/secure-storage/index.ts';
import { provider } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';

const keyOf = (accountId: string) => `app.lastMode.${accountId}`;

/** Stores the last mode of each account. */
export const appModePreferenceStoreProvider = provider(
  'appModePreferenceStore',
  () => ({
    async read(accountId: string): Promise<AppMode | undefined> {
      const stored = await secureStorage.read(keyOf(accountId));
      return stored === 'customer' || stored === 'worker' ? stored : undefined;
    },
    write: (accountId: string, mode: AppMode) => secureStorage.write(keyOf(accountId), mode),
  }),
  { keep: true },
);
