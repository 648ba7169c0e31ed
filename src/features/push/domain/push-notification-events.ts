import { provider } from '#runtime/providers/index.ts';
import type { PushNotificationOpen } from './push-notification-open.ts';

/** Calls the listener for each push that arrives while the app runs, until the returned function is called. */
type PushNotificationEvents = (listener: (received: PushNotificationOpen) => void) => () => void;

export const pushNotificationEventsProvider = provider<PushNotificationEvents>(
  'pushNotificationEvents',
  () => () => () => {},
);
