import { AppVersionCheckModel } from './app-versions-models.ts';
import { Endpoint, path, shortTimeoutMs } from './endpoint.ts';

export class AppVersionsApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;
  protected override readonly failureTexts = { timeout: '版本检查超时', format: '版本检查响应异常' };

  /** Whether there is something newer than the installed version. */
  check(platform: string, versionName: string, buildNumber: number) {
    return this.call('GET', path`/public/app-versions/check`, AppVersionCheckModel, {
      query: { platform, versionName, buildNumber },
    });
  }
}
