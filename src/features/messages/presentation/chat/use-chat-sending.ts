import { useState } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { useStillHere } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import type { ChatDisplay } from '../../application/chat-display.ts';
import { createChatClientMessageId } from '../../application/client-message-id.ts';
import {
  type ChosenMedia,
  type ConversationRepository,
  conversationRepositoryProvider,
} from '../../domain/conversation-repository.ts';

/** Hands one message to the store, which delivers it. */
type Send = (repository: ConversationRepository, clientMessageId: string) => Promise<unknown>;

/** The same for something chosen, which is being kept meanwhile: at a path, if there is room for it. */
type SendChosen = (
  repository: ConversationRepository,
  clientMessageId: string,
  keeping: Promise<string | undefined>,
) => Promise<unknown>;

export interface ChatSending {
  /** Returns whether the message is stored. Why it isn't shows as a toast. */
  readonly send: (message: Send) => Promise<boolean>;
  /**
   * For what takes a while to get ready: one after the other, in the order in which they were chosen, also when the
   * person leaves the chat meanwhile. If the app is killed, its next start sends the rest.
   */
  readonly sendInTurn: (media: ChosenMedia, message: SendChosen) => Promise<boolean>;
}

/** How an open chat sends something. The list follows it to the newest message. */
export function useChatSending(conversationId: string, display: ChatDisplay): ChatSending {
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
  const sendInTurn = (media: ChosenMedia, message: SendChosen) => {
    const id = createChatClientMessageId();
    const repository = providers.read(conversationRepositoryProvider);
    const keeping = repository.keepChosen(conversationId, id, media).catch(() => undefined);
    return turns.run(async () => {
      const isSent = await send(() => message(repository, id, keeping), id);
      await keeping;
      await repository.forgetChosen(conversationId, id).catch(() => undefined);
      return isSent;
    });
  };
  return { send: (message) => send(message), sendInTurn };
}
