import { useState } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { useStillHere } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import type { ChatDisplay } from '../../application/chat-display.ts';
import { createChatClientMessageId } from '../../application/client-message-id.ts';
import {
  type ConversationRepository,
  conversationRepositoryProvider,
} from '../../domain/conversation-repository.ts';

/** Hands one message to the store, which delivers it. */
export type Send = (repository: ConversationRepository, clientMessageId: string) => Promise<unknown>;

export interface ChatSending {
  /** Returns whether the message is stored. Why it isn't shows as a toast. */
  readonly send: (message: Send) => Promise<boolean>;
  /**
   * For what takes a while to get ready: one after the other, in the order in which they were chosen, also when the
   * person leaves the chat meanwhile. What `atOnce` does comes before its turn.
   */
  readonly sendInTurn: (message: Send, atOnce?: Send) => Promise<boolean>;
}

/** How an open chat sends something. The list follows it to the newest message. */
export function useChatSending(display: ChatDisplay): ChatSending {
  const providers = useProviders();
  const isStillHere = useStillHere();
  const [turns] = useState(() => new SerialQueue());

  const send = async (message: Send, id = createChatClientMessageId()) => {
    display.expectOwnMessage();
    try {
      await message(providers.read(conversationRepositoryProvider), id);
      return true;
    } catch (error) {
      display.expectOwnMessage(false);
      if (isStillHere()) CorvaneToast.show(errorText(error, '消息发送失败，请稍后重试'));
      return false;
    }
  };
  const sendInTurn = (message: Send, atOnce?: Send) => {
    const id = createChatClientMessageId();
    const begun = atOnce?.(providers.read(conversationRepositoryProvider), id);
    return turns.run(async () => {
      await begun;
      return send(message, id);
    });
  };
  return { send: (message) => send(message), sendInTurn };
}
