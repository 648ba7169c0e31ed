import type { Navigator } from '#runtime/navigation/index.ts';
import { provider } from '#runtime/providers/index.ts';
import type { PushNotificationOpen } from './push-notification-open.ts';

/** Leads to what a tapped notification is about, in the role that it is meant for. */
export interface PushNotificationNavigator {
  /** Ends when the page stands. Tells a failure itself; `isWanted` is asked after every wait. */
  open(navigator: Navigator, opening: PushNotificationOpen, isWanted: () => boolean): Promise<void>;
}

export const pushNotificationNavigatorProvider = provider<PushNotificationNavigator>(
  'pushNotificationNavigator',
  () => ({ open: async () => {} }),
);
