/** What other features and the application's root need of conversations. */
export {
  conversationsProvider,
  conversationWith,
  unreadMessagesProvider,
} from './application/conversations-controller.ts';
export { conversationRepositoryProvider } from './domain/conversation-repository.ts';
