/** What other features and the app's root need of conversations. */

export { chatMessageSoundPreferencesProvider } from './application/chat-message-sound-preferences.ts';
export { chatUnreadCountProvider } from './application/chat-unread-count.ts';
export { conversationsProvider } from './application/conversations-controller.ts';
export { conversationRepositoryProvider } from './domain/conversation-repository.ts';
