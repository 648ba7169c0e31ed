import type { ConversationModel } from '#api/conversations-models.ts';
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const chatPage = lazyPage(() =>
  import('./chat/account-chat-page.tsx').then((module) => module.AccountChatPage),
);

export const openConversation = (navigator: Navigator, conversation: ConversationModel) =>
  navigator.push(chatPage({ conversation }), { name: 'chat', subject: conversation.id });

/** For the inbox: the first tap opens a chat as fast as any other. */
export const preloadConversation = chatPage.preload;
