import type { AccountDevice, AccountDevicesApi } from '#api/account-devices-api.ts';
import { SessionChangedException } from '#api/client/errors.ts';
import type { AppEnvironment } from '#core/config/app-config.ts';
import type { InstalledAppVersion } from '#core/config/installed-app-version.ts';
import type { DeviceHardwareInfo } from '#core/device/device-hardware-info.ts';
import type { DeviceIdProvider } from '#core/device/device-id-provider.ts';
import { CurrentSession } from '#core/session/current-session.ts';
import type { RefreshingAccessTokenProvider } from '#core/session/refreshing-access-token-provider.ts';
import type { SecureSessionStore } from '#core/session/secure-session-store.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import type { AccountDeviceLifecycle } from '../domain/account-device-lifecycle.ts';

const spacingMs = 300_000;

interface Parts {
  readonly api: Pick<AccountDevicesApi, 'sync'>;
  readonly accessTokens: Pick<RefreshingAccessTokenProvider, 'authorized'>;
  readonly sessions: SecureSessionStore;
  readonly deviceIds: Pick<DeviceIdProvider, 'getOrCreate'>;
  readonly environment: AppEnvironment;
  readonly readHardware: () => Promise<DeviceHardwareInfo>;
  readonly readVersion: () => Promise<InstalledAppVersion | undefined>;
}

/** An account between two changes of the sign-in; the same person signed in again is another one. */
interface Service {
  readonly accountId: string;
  lastReport?: number;
}

export class PlatformAccountDeviceLifecycle implements AccountDeviceLifecycle {
  readonly #parts: Parts;
  readonly #current: CurrentSession;
  readonly #reports = new SerialQueue();
  #service?: Service;

  constructor(parts: Parts) {
    this.#parts = parts;
    this.#current = new CurrentSession(parts.sessions);
  }

  activate(accountId: string): Promise<void> {
    if (this.#service?.accountId !== accountId) this.#service = { accountId };
    const service = this.#service;
    return this.#reports.run(async () => {
      if (service !== this.#service || Date.now() - (service.lastReport ?? 0) < spacingMs) return;
      try {
        if (await this.#report(service)) service.lastReport = Date.now();
      } catch (error) {
        // The message could contain something personal.
        console.info('Account device sync deferred:', error instanceof Error ? error.name : typeof error);
      }
    });
  }

  suspend() {
    this.#service = undefined;
  }

  /** Returns whether there was a session to report for. */
  async #report(service: Service) {
    const { api, accessTokens, sessions } = this.#parts;
    const session = await sessions.read();
    if (session?.accountId !== service.accountId) return false;
    const device = await this.#describe();
    await accessTokens.authorized(async (token) => {
      await this.#current.check(session);
      if (service !== this.#service) throw new SessionChangedException();
      await api.sync(token, device);
    });
    return true;
  }

  async #describe(): Promise<AccountDevice> {
    const { deviceIds, environment, readHardware, readVersion } = this.#parts;
    const hardware = await readHardware();
    const version = await readVersion();
    return {
      installationId: await deviceIds.getOrCreate(),
      platform: 'ANDROID',
      appEnvironment: environment,
      ...hardware,
      appVersion: version?.versionName ?? null,
      buildNumber: version?.buildNumber ?? null,
    };
  }
}
