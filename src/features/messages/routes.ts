/*
 * Gives the rest of the app its ways into the messages pages, whose code is imported lazily.
 */
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

export { openConversation } from './presentation/open-conversation.ts';

/**
 * One lazy page serves both tabs; only the mode passed to it differs.
 */
const inbox = lazyPage(() =>
  import('./presentation/inbox/messages-page.tsx').then((module) => module.MessagesPage),
);

/** The tabs with the conversations. */
export const customerMessagesPage = () => inbox({ mode: 'customer' });
export const workerMessagesPage = () => inbox({ mode: 'worker' });

/**
 * Has its own import, so the inbox doesn't bring the settings page along.
 */
const notificationSettingsPage = lazyPage(() =>
  import('./presentation/message-notification-settings-page.tsx').then(
    (module) => module.MessageNotificationSettingsPage,
  ),
);
export const openMessageNotificationSettings = (navigator: Navigator) =>
  navigator.push(notificationSettingsPage(), { name: 'messageNotificationSettings' });
