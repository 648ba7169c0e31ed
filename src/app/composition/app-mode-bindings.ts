import { SecureAppModePreferenceStore } from '#features/app-mode/data/secure-app-mode-preference-store.ts';
import { appModePreferenceStoreProvider } from '#features/app-mode/providers.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { type Binding, override } from '#runtime/providers/index.ts';

export const appModeBindings: readonly Binding[] = [
  override(appModePreferenceStoreProvider, new SecureAppModePreferenceStore(secureStorage)),
];
