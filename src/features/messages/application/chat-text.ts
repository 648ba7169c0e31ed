/*
 * Connects the shared keeper of texts to the conversation repository, which answers by
 * conversation and id whether one is written.
 */
import { keptTexts } from '#shared/ui/chat/chat-text-controller.ts';
import { conversationRepositoryProvider } from '../domain/conversation-repository.ts';

/** What somebody writes in a chat. */
export const chatTextProvider = keptTexts({
  isWritten: async (ref, conversationId, id) =>
    ref.read(conversationRepositoryProvider).isWritten(conversationId, id),
});
