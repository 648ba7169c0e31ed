import { readInstalledAppVersion } from '#core/config/installed-app-version.ts';
import { ApiResponseException } from './client/errors.ts';
import { ClientFeatureSettingsModel } from './client-feature-settings-models.ts';
import { Endpoint, path, shortTimeoutMs } from './endpoint.ts';

export class ClientFeatureSettingsApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;
  protected override readonly failureTexts = { timeout: '功能配置加载超时，请稍后重试' };

  /** The switches for the installed version. */
  async get() {
    const version = await readInstalledAppVersion();
    if (!version) throw new ApiResponseException('无法读取当前安装版本，请重试');
    return this.call('GET', path`/public/client-feature-settings`, ClientFeatureSettingsModel, {
      query: { appVersion: version.versionName, buildNumber: version.buildNumber },
    });
  }
}
