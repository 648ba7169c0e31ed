import { provider } from '#runtime/providers/index.ts';
import type { PushNotificationOpen } from './push-notification-open.ts';

/** Keeps this device registered for the pushes of the signed-in account, and the launcher's badge up to date. */
export interface PushRegistrationLifecycle {
  activate(accountId: string): Promise<void>;
  /** Forgets the account here, without a request to the backend. */
  suspend(): void;
  /**
   * Withdraws the registration of the account that this access token belongs to. Fails if that couldn't be sent, and
   * may be called again when somebody else is signed in.
   */
  deactivateBeforeLogout(accessToken: string): Promise<void>;
  /** Called with every notification that the person taps; `undefined` removes the handler. */
  setNotificationOpenHandler(handler: ((opening: PushNotificationOpen) => void) | undefined): void;
  syncBadge(): Promise<void>;
  resetBadge(): Promise<void>;
}

export const pushRegistrationLifecycleProvider = provider<PushRegistrationLifecycle>(
  'pushRegistrationLifecycle',
  () => ({
    activate: async () => {},
    suspend: () => {},
    deactivateBeforeLogout: async () => {},
    setNotificationOpenHandler: () => {},
    syncBadge: async () => {},
    resetBadge: async () => {},
  }),
  { keep: true },
);

/** Calls the listener for each push that arrives while the app runs, until the returned function is called. */
type PushNotificationEvents = (listener: (received: PushNotificationOpen) => void) => () => void;

export const pushNotificationEventsProvider = provider<PushNotificationEvents>(
  'pushNotificationEvents',
  () => () => () => {},
);
