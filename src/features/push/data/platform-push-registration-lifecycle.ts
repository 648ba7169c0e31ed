import { SessionChangedException } from '#api/client/errors.ts';
import type { Deferred } from '#api/deferred-endpoint.ts';
import type { PushDevicesApi } from '#api/push-devices-api.ts';
import { RecentIds } from '#core/alerts/recent-ids.ts';
import type { AppEnvironment } from '#core/config/app-config.ts';
import type { DeviceHardwareInfo } from '#core/device/device-hardware-info.ts';
import type { DeviceIdProvider } from '#core/device/device-id-provider.ts';
import type { AuthorizedAccessToken } from '#core/session/authorized-access-token.ts';
import type { RefreshingAccessTokenProvider } from '#core/session/refreshing-access-token-provider.ts';
import type { Host } from '#platform/host/index.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import type { PushNotificationOpen } from '../domain/push-notification-open.ts';
import type { PushRegistrationLifecycle } from '../domain/push-registration-lifecycle.ts';
import { GetuiPushBridge } from './getui-push-bridge.ts';

const pushService = { provider: 'GETUI', platform: 'ANDROID' } as const;

interface Parts {
  readonly api: Deferred<PushDevicesApi>;
  readonly accessTokens: Pick<RefreshingAccessTokenProvider, 'authorized'>;
  readonly deviceIds: Pick<DeviceIdProvider, 'getOrCreate'>;
  readonly environment: AppEnvironment;
  readonly readHardware: () => Promise<DeviceHardwareInfo>;
  readonly host: Host;
  readonly askForNotifications: () => Promise<unknown>;
  readonly onReceived: (received: PushNotificationOpen) => void;
}

/** An account between two changes of the sign-in; the same person signed in again is another one. */
interface ServedAccount {
  readonly id: string;
  /** The device's token as the backend knows it. */
  registeredToken?: string;
}

export class PlatformPushRegistrationLifecycle implements PushRegistrationLifecycle {
  readonly #parts: Parts;
  readonly #bridge: GetuiPushBridge;
  readonly #registrations = new SerialQueue();
  readonly #badgeChanges = new SerialQueue();
  readonly #badgeRequests = new LatestOnly();
  readonly #openedDeliveries = new RecentIds(64);
  #account?: ServedAccount;
  #openHandler?: (opening: PushNotificationOpen) => void;

  constructor(parts: Parts) {
    this.#parts = parts;
    this.#bridge = new GetuiPushBridge({
      host: parts.host,
      askForNotifications: parts.askForNotifications,
      onToken: (token) => this.#register(token),
      onReceived: parts.onReceived,
      onOpened: (opening) => this.#receiveOpening(opening),
    });
  }

  async activate(accountId: string): Promise<void> {
    if (this.#account?.id !== accountId) this.#serve({ id: accountId });
    const account = this.#account;
    const token = await quietly('initialization', () => this.#bridge.initialize());
    if (account !== this.#account) return;
    if (token) await this.#register(token);
    await this.syncBadge();
  }

  suspend() {
    this.#serve(undefined);
  }

  async deactivateBeforeLogout(accessToken: string): Promise<void> {
    try {
      // In the queue, so that a registration which is under way doesn't arrive after its withdrawal.
      await this.#registrations.run(async () => {
        const installationId = await this.#parts.deviceIds.getOrCreate();
        await this.#parts.api.deactivate(accessToken, { ...pushService, installationId });
      });
    } finally {
      await this.#registerAgain();
    }
  }

  setNotificationOpenHandler(handler: ((opening: PushNotificationOpen) => void) | undefined) {
    this.#openHandler = handler;
  }

  /** Calls during a running request are answered together, by one more request. */
  async syncBadge(): Promise<void> {
    const account = this.#account;
    if (!account) return;
    const isLatest = this.#badgeRequests.begin();
    await this.#badgeChanges.run(() =>
      quietly('badge', async () => {
        if (!isLatest()) return;
        const count = await this.#authorized(account, (token) => this.#parts.api.unreadCount(token));
        if (isLatest()) await this.#bridge.setBadge(count);
      }),
    );
  }

  /** Not in the queue of the badge: a count that is still being fetched is dropped, and nobody waits for it. */
  async resetBadge(): Promise<void> {
    await quietly('badge reset', () => this.#bridge.resetBadge());
  }

  #serve(account: ServedAccount | undefined) {
    this.#account = account;
    this.#badgeRequests.cancel();
  }

  #register(token: string): Promise<void> {
    const account = this.#account;
    return this.#registrations.run(() =>
      quietly('registration', async () => {
        if (!account || account !== this.#account) return;
        const { api, deviceIds, environment, readHardware } = this.#parts;
        if (account.registeredToken === token) return;
        const installationId = await deviceIds.getOrCreate();
        const { model, androidVersion, osVersion } = await readHardware();
        await this.#authorized(account, (accessToken) =>
          api.register(accessToken, {
            ...pushService,
            installationId,
            providerToken: token,
            appEnvironment: environment,
            deviceModel: model ?? undefined,
            osVersion: androidVersion ?? osVersion ?? undefined,
          }),
        );
        account.registeredToken = token;
      }),
    );
  }

  /** A late withdrawal may also have removed the device of the person who is signed in by now. */
  async #registerAgain() {
    const token = this.#account?.registeredToken;
    if (!this.#account || !token) return;
    this.#account.registeredToken = undefined;
    await this.#register(token);
  }

  #receiveOpening(opening: PushNotificationOpen) {
    const account = this.#account;
    const { pushDeliveryId } = opening;
    if (!account) return;
    if (pushDeliveryId) {
      if (!this.#openedDeliveries.add(pushDeliveryId)) return;
      void quietly('opening report', () =>
        this.#authorized(account, (token) => this.#parts.api.markOpened(token, pushDeliveryId)),
      );
    }
    this.#openHandler?.(opening);
  }

  /** Sends a request for the account, unless it isn't the current one any more. */
  #authorized<T>(account: ServedAccount, ask: (token: AuthorizedAccessToken) => Promise<T>) {
    return this.#parts.accessTokens.authorized(async (token) => {
      if (account !== this.#account) throw new SessionChangedException();
      return ask(token);
    });
  }
}

/** Nobody waits for pushes: what fails is done again by the next activation. */
async function quietly<T>(step: string, action: () => Promise<T>): Promise<T | undefined> {
  try {
    return await action();
  } catch (error) {
    // The message could contain something personal.
    console.info(`Push ${step} deferred:`, error instanceof Error ? error.name : typeof error);
    return undefined;
  }
}
