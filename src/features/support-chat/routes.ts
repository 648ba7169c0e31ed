import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const supportChatPage = lazyPage(() =>
  import('./presentation/support-chat-page.tsx').then((module) => module.SupportChatPage),
);

/** The chat with the staff of the platform. */
export const openSupportChat = (navigator: Navigator) =>
  navigator.push(supportChatPage(), { name: 'supportChat', subject: 'own' });
