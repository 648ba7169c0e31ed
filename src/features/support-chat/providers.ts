/** What other features and the app's root need of the chat with the platform's staff. */
export { supportSummaryProvider } from './application/support-chat.ts';
export { supportUnreadCountProvider } from './application/support-unread-count.ts';
export { supportChatRepositoryProvider } from './domain/support-chat-repository.ts';
