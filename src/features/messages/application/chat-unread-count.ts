import { signInProvider } from '#core/session/while-signed-in.ts';
import { consultationEnabledProvider } from '#features/client-features/providers.ts';
import { provider } from '#runtime/providers/index.ts';
import { unreadMessagesProvider } from './conversations-controller.ts';

/** The number on the tabs and on the launcher's icon: none while chats are switched off. */
export const chatUnreadCountProvider = provider('chatUnreadCount', (ref) =>
  ref.watch(signInProvider) && ref.watch(consultationEnabledProvider) ? ref.watch(unreadMessagesProvider) : 0,
);
