import { keptTexts } from '#shared/ui/chat/chat-text-controller.ts';
import { supportChatRepositoryProvider } from '../domain/support-chat-repository.ts';

/** What somebody writes to the staff. */
export const supportTextProvider = keptTexts({
  createId: () => crypto.randomUUID(),
  isWritten: async (ref, conversationId, id) =>
    ref.read(supportChatRepositoryProvider).isWritten(conversationId, id),
});
