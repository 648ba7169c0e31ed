import { asyncProvider } from '#runtime/providers/index.ts';
import { readInstalledAppVersion } from './installed-app-version.ts';

export const installedAppVersionProvider = asyncProvider('installedAppVersion', async (ref) => {
  const version = await readInstalledAppVersion();
  // Once known it stays, and every screen shows it at once. Until then each newcomer has it read again.
  if (version) ref.hold();
  return version;
});
