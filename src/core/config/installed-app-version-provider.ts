import { asyncProvider } from '#runtime/providers/index.ts';
import { readInstalledAppVersion } from './installed-app-version.ts';

export const installedAppVersionProvider = asyncProvider('installedAppVersion', async (ref) => {
  const version = await readInstalledAppVersion();
  // Kept once it is known, so that every screen shows it at once. Until then each new screen reads it again.
  if (version) ref.hold();
  return version;
});
