import type { SecureStorage } from '#platform/secure-storage/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import type { AppModePreferenceStore } from '../domain/app-mode-preference-store.ts';

const keyOf = (accountId: string) => `app.lastMode.${accountId}`;

export class SecureAppModePreferenceStore implements AppModePreferenceStore {
  readonly #storage: SecureStorage;

  constructor(storage: SecureStorage) {
    this.#storage = storage;
  }

  async read(accountId: string) {
    const stored = await this.#storage.read(keyOf(accountId));
    return stored === 'customer' || stored === 'worker' ? stored : undefined;
  }

  write(accountId: string, mode: AppMode) {
    return this.#storage.write(keyOf(accountId), mode);
  }
}
