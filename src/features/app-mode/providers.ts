export { AppModeController, appModeProvider } from './application/app-mode-controller.ts';
export { appModePreferenceStoreProvider } from './domain/app-mode-preference-store.ts';
