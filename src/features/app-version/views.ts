/** What other features draw with, and the hooks that go with it. */
export { AppVersionSettingsRow } from './presentation/app-version-settings-row.tsx';
