import { withTimeLimit } from '#core/errors/time-limit.ts';
import type { PackageInfo } from '#platform/host/contract.ts';
import { host } from '#platform/host/index.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { asyncProvider } from '#runtime/providers/index.ts';

export interface InstalledAppVersion {
  readonly versionName: string;
  readonly buildNumber: number;
}

const loadLimitMs = 2_000;
const largestBuildNumber = 2 ** 31 - 1;

/** Reads the installed version once; while it can't be read, every call tries again. */
export class InstalledAppVersionReader {
  readonly #load: () => Promise<PackageInfo>;
  readonly #loading = new SingleFlight<InstalledAppVersion | undefined>();
  #version?: InstalledAppVersion;

  constructor(load: () => Promise<PackageInfo>) {
    this.#load = load;
  }

  /** Never fails: an unknown version is `undefined`. */
  async read() {
    this.#version ??= await this.#loading.run(async () => {
      try {
        return validVersion(await withTimeLimit(loadLimitMs, this.#load()));
      } catch {
        return undefined;
      }
    });
    return this.#version;
  }
}

function validVersion(info: PackageInfo): InstalledAppVersion | undefined {
  const versionName = info.versionName.trim();
  const buildNumber = /^\d+$/.test(info.buildNumber) ? Number(info.buildNumber) : 0;
  const isValid =
    versionName.length >= 1 &&
    versionName.length <= 32 &&
    buildNumber >= 1 &&
    buildNumber <= largestBuildNumber;
  return isValid ? { versionName, buildNumber } : undefined;
}

const installed = new InstalledAppVersionReader(() =>
  host.invoke('cn.kestrafe.customer/platform', 'getPackageInfo'),
);

export const readInstalledAppVersion = () => installed.read();

export const installedAppVersionProvider = asyncProvider('installedAppVersion', async (ref) => {
  const version = await readInstalledAppVersion();
  // Kept once it is known, so that every screen shows it at once. Until then each new screen reads it again.
  if (version) ref.hold();
  return version;
});
