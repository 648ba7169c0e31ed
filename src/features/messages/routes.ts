import type { ConversationModel } from '#api/conversations-models.ts';
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { conversationsProvider, conversationWith } from './application/conversations-controller.ts';

const inbox = lazyPage(() =>
  import('./presentation/inbox/messages-page.tsx').then((module) => module.MessagesPage),
);

/** The tabs with the conversations. */
export const customerMessagesPage = () => inbox({ mode: 'customer' });
export const workerMessagesPage = () => inbox({ mode: 'worker' });

const chatPage = lazyPage(() =>
  import('./presentation/chat/account-chat-page.tsx').then((module) => module.AccountChatPage),
);

export const openConversation = (navigator: Navigator, conversation: ConversationModel) =>
  navigator.push(chatPage({ conversation }), { name: 'chat' });

/** The chat with somebody, whether the two have written to each other or not. */
export async function openChatWith(providers: Providers, navigator: Navigator, accountId: string) {
  const page = navigator.top;
  const controller = providers.notifier(conversationsProvider);
  const known = conversationWith(providers.read(conversationsProvider).value?.items ?? [], accountId);
  const conversation = await controller.prepareDirectChat(known, () => page.isTop(), accountId);
  if (conversation) await openConversation(navigator, conversation);
}

const notificationSettingsPage = lazyPage(() =>
  import('./presentation/message-notification-settings-page.tsx').then(
    (module) => module.MessageNotificationSettingsPage,
  ),
);
export const openMessageNotificationSettings = (navigator: Navigator) =>
  navigator.push(notificationSettingsPage(), { name: 'messageNotificationSettings' });
