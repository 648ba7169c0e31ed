export { AppModeController, appModeProvider } from './application/app-mode-controller.ts';
export { appModePreferenceStoreProvider } from './data/app-mode-preference-store.ts';
