import { asyncProvider } from '#runtime/providers/index.ts';
import { readInstalledAppVersion } from './installed-app-version.ts';

export const installedAppVersionProvider = asyncProvider('installedAppVersion', readInstalledAppVersion);
