import type { Navigator } from '#runtime/navigation/index.ts';
import { provider, type Target } from '#runtime/providers/index.ts';
import type { AppMode } from './app-mode.ts';

/*
 * What the application's root, its shells and its pushes need of features. Each slot is empty until its feature
 * binds it in src/app/composition.
 */

/** What features read from the device before the first screen shows; each may take 300 ms at most. */
export const startupLoadsProvider = provider<readonly (() => Promise<unknown>)[]>('startupLoads', () => []);

/** The customer's first screen has its data, or has failed to get it: the splash waits for it a while. */
export const homeDataSettledProvider = provider('homeDataSettled', () => true);

/** Numbers on the tabs and on the launcher's icon. */
export const chatUnreadCountProvider = provider('chatUnreadCount', () => 0);
export const supportUnreadCountProvider = provider('supportUnreadCount', () => 0);
export const workerOrderAttentionCountProvider = provider('workerOrderAttentionCount', () => 0);

type Refresh = () => void;

/** What a shell brings up to date when the app returns to the foreground, in this order. */
export const customerRefreshesProvider = provider<readonly Refresh[]>('customerRefreshes', () => []);
export const workerRefreshesProvider = provider<readonly Refresh[]>('workerRefreshes', () => []);

/** What belongs to an account and is forgotten when another one, or nobody, is signed in. */
export const accountScopedProvider = provider<readonly Target[]>('accountScoped', () => []);

/** Opens what a notification is about; fails when it can't be opened. `isWanted` is asked after every wait. */
export interface NotificationTargets {
  openOrder(navigator: Navigator, mode: AppMode, orderId: string, isWanted: () => boolean): Promise<void>;
  openConversation(navigator: Navigator, conversationId: string, isWanted: () => boolean): Promise<void>;
  openSupport(navigator: Navigator, supportConversationId: string, isWanted: () => boolean): Promise<void>;
}

export const notificationTargetsProvider = provider<Partial<NotificationTargets>>(
  'notificationTargets',
  () => ({}),
);
