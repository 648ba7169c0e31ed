import type { AppVersionsApi } from '#api/app-versions-api.ts';
import type { Deferred } from '#api/deferred-endpoint.ts';
import { readInstalledAppVersion } from '#core/config/installed-app-version.ts';
import type { AppVersionLifecycle } from '../domain/app-version-lifecycle.ts';

export class PlatformAppVersionLifecycle implements AppVersionLifecycle {
  readonly #api: Deferred<AppVersionsApi>;

  constructor(api: Deferred<AppVersionsApi>) {
    this.#api = api;
  }

  async check() {
    const installed = await readInstalledAppVersion();
    if (!installed) return undefined;
    try {
      return await this.#api.check('ANDROID', installed.versionName, installed.buildNumber);
    } catch {
      return undefined;
    }
  }
}
