import { type AccessToken, anything, Endpoint, path } from './endpoint.ts';

/** This installation as the backend keeps it. What is unknown is `null`. */
export interface AccountDevice {
  readonly installationId: string;
  readonly platform: 'ANDROID';
  readonly appEnvironment: string;
  readonly brand: string | null;
  readonly manufacturer: string | null;
  readonly model: string | null;
  readonly modelName: string | null;
  readonly osName: string | null;
  readonly osVersion: string | null;
  readonly androidVersion: string | null;
  readonly appVersion: string | null;
  readonly buildNumber: number | null;
}

export class AccountDevicesApi extends Endpoint {
  protected override readonly failureTexts = { timeout: '设备信息同步超时', format: '设备信息同步响应异常' };

  sync(accessToken: AccessToken, body: AccountDevice) {
    return this.call('POST', path`/account/devices`, anything, { accessToken, body });
  }
}
