import { type AccessToken, anything, Endpoint, path } from './endpoint.ts';
import { kind, property } from './json/index.ts';

/** The push service's name for this installation. */
export interface PushRegistration {
  readonly installationId: string;
  readonly provider: 'GETUI' | 'APNS';
  readonly platform: 'ANDROID' | 'IOS';
}

export interface PushDevice extends PushRegistration {
  readonly providerToken: string;
  readonly appEnvironment: string;
  readonly apnsEnvironment?: 'sandbox' | 'production';
  readonly deviceModel?: string;
  readonly osVersion?: string;
}

/** Goes with every request about pushes, also with those that have no body. */
const headers = { 'Content-Type': 'application/json' };

const count = kind<number>('a number', (json) => Number.isFinite(json) && Number(json) >= 0, Math.trunc);

/** Where push messages go, and what became of them. */
export class PushDevicesApi extends Endpoint {
  register(accessToken: AccessToken, device: PushDevice) {
    return this.call('POST', path`/account/push-devices`, anything, {
      accessToken,
      // The app can read an order out to its technician.
      headers: { 'X-Worker-Order-Voice': '1' },
      body: {
        ...pushRegistration(device),
        providerToken: device.providerToken,
        appEnvironment: device.appEnvironment,
        apnsEnvironment: device.apnsEnvironment,
        deviceModel: device.deviceModel,
        osVersion: device.osVersion,
      },
    });
  }

  /** Runs while the session ends, so its token is not refreshed any more. */
  deactivate(accessToken: AccessToken, registration: PushRegistration) {
    return this.call('POST', path`/account/push-devices/deactivate`, anything, {
      accessToken,
      authenticate: false,
      body: pushRegistration(registration),
      mayBeEmpty: true,
    });
  }

  markOpened(accessToken: AccessToken, id: string) {
    return this.call('POST', path`/account/push-notifications/${id}/opened`, anything, {
      accessToken,
      headers,
    });
  }

  /** Unread chat messages, for the badge on the app's icon. */
  unreadCount(accessToken: AccessToken) {
    return this.call('GET', path`/account/conversations/unread-count`, property('unreadCount', count), {
      accessToken,
      headers,
      failureTexts: { answer: '未读数量响应异常' },
    });
  }
}

const pushRegistration = ({ installationId, provider, platform }: PushRegistration) => ({
  installationId,
  provider,
  platform,
});
