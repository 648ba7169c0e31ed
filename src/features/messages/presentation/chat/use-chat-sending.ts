import { errorText } from '#core/errors/error-text.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useUnsentNotice } from '#shared/ui/chat/use-unsent-notice.ts';
import type { ChatDisplay } from '../../application/chat-display.ts';
import { createChatClientMessageId } from '../../domain/client-message-id.ts';
import {
  type ConversationRepository,
  conversationRepositoryProvider,
} from '../../domain/conversation-repository.ts';

/**
 * Hands one message to the store, which delivers it. Returns whether it is stored; why it isn't shows as a toast.
 */
export type SendInChat = (
  message: (repository: ConversationRepository, clientMessageId: string) => Promise<unknown>,
) => Promise<boolean>;

/** How an open chat sends something. The list follows it to the newest message. */
export function useChatSending(display: ChatDisplay): SendInChat {
  const providers = useProviders();
  const tellUnsent = useUnsentNotice();
  return async (message) => {
    display.expectOwnMessage();
    try {
      await message(providers.read(conversationRepositoryProvider), createChatClientMessageId());
      return true;
    } catch (error) {
      display.expectOwnMessage(false);
      tellUnsent(errorText(error, '消息发送失败，请稍后重试'));
      return false;
    }
  };
}
