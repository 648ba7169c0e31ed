import type { Host } from '#platform/host/index.ts';
import { PushNotificationOpen } from '../domain/push-notification-open.ts';

const channel = 'cn.kestrafe.customer/getui_push';

interface Parts {
  readonly host: Host;
  /** Asks the person whether notifications may be shown. */
  readonly askForNotifications: () => Promise<unknown>;
  readonly onToken: (token: string) => Promise<void>;
  /** A notification came while the app runs. */
  readonly onReceived: (received: PushNotificationOpen) => void;
  /** The person has tapped a notification. */
  readonly onOpened: (opening: PushNotificationOpen) => void;
}

/** The phone's push service, as the host offers it. */
export class GetuiPushBridge {
  readonly #parts: Parts;
  #listening = false;
  #asked?: Promise<unknown>;

  constructor(parts: Parts) {
    this.#parts = parts;
  }

  /**
   * Starts the push service and returns this device's token, if there is one yet. Also reports the notification whose
   * tap has started the app.
   */
  async initialize(): Promise<string | undefined> {
    const { host } = this.#parts;
    this.#listen();
    // Whoever has tapped a notification doesn't wait for the push service.
    void host
      .invoke(channel, 'consumePendingNotificationOpen')
      .then((payload) => this.#reportOpened(payload))
      .catch(() => {});
    if ((await host.invoke(channel, 'isConfigured')) !== true) return undefined;
    await this.#askOnce();
    return (await host.invoke(channel, 'initialize')) || undefined;
  }

  async setBadge(count: number): Promise<void> {
    await this.#parts.host.invoke(channel, 'setBadge', { count: Math.max(0, count) });
  }

  async resetBadge(): Promise<void> {
    await this.#parts.host.invoke(channel, 'resetBadge');
  }

  /**
   * The system's question sends the app to the background and back, and coming back initializes again: only the first
   * time may ask. Pushes go on without the permission, and also when it couldn't be asked for.
   */
  #askOnce() {
    this.#asked ??= this.#parts.askForNotifications().catch(() => {});
    return this.#asked;
  }

  #listen() {
    if (this.#listening) return;
    this.#listening = true;
    const { host, onToken, onReceived } = this.#parts;
    host.handle(channel, 'deviceTokenAvailable', async (token: unknown) => {
      if (typeof token === 'string' && token) await onToken(token);
    });
    host.handle(channel, 'notificationReceived', (payload) => {
      const received = PushNotificationOpen.fromPayload(payload);
      if (received) onReceived(received);
    });
    host.handle(channel, 'notificationOpened', (payload) => this.#reportOpened(payload));
  }

  #reportOpened(payload: unknown) {
    const opening = PushNotificationOpen.fromPayload(payload);
    if (opening) this.#parts.onOpened(opening);
  }
}
