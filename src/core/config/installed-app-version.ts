import { PhoneFact } from '#core/device/phone-fact.ts';
import type { PackageInfo } from '#platform/host/contract.ts';
import { host } from '#platform/host/index.ts';
import { asyncProvider } from '#runtime/providers/index.ts';

export interface InstalledAppVersion {
  readonly versionName: string;
  readonly buildNumber: number;
}

const largestBuildNumber = 2 ** 31 - 1;

export function validVersion(info: PackageInfo): InstalledAppVersion | undefined {
  const versionName = info.versionName.trim();
  const buildNumber = /^\d+$/.test(info.buildNumber) ? Number(info.buildNumber) : 0;
  const isValid =
    versionName.length >= 1 &&
    versionName.length <= 32 &&
    buildNumber >= 1 &&
    buildNumber <= largestBuildNumber;
  return isValid ? { versionName, buildNumber } : undefined;
}

const installed = new PhoneFact(async () =>
  validVersion(await host.invoke('cn.kestrafe.customer/platform', 'getPackageInfo')),
);

/** Never fails: an unknown version is `undefined`. */
export const readInstalledAppVersion = () => installed.read();

export const installedAppVersionProvider = asyncProvider('installedAppVersion', async (ref) => {
  const version = await readInstalledAppVersion();
  // Kept once it is known, so that every screen shows it at once. Until then each new screen reads it again.
  if (version) ref.hold();
  return version;
});
