import { createContext, use } from 'react';
import type { ConversationAccountModel, ConversationMessageModel } from '#api/conversations-models.ts';
import type { AppMode } from '#shared/application/app-mode.ts';

/** What the messages of an open chat have in common. */
export interface OpenChat {
  readonly conversationId: string;
  readonly counterpart: ConversationAccountModel;
  readonly mode: AppMode;
  readonly ownAvatarUrl: string | undefined;
  /** Leads to what a technician shows to everybody. */
  readonly openCounterpart: (() => void) | undefined;
  /** Shows the pictures of the chat one after the other, beginning with this message's. */
  readonly openPictures: (messageId: string) => void;
  /** Offers what can be done with a message, if there is anything. */
  readonly showActions: (message: ConversationMessageModel) => void;
}

export const ChatContext = createContext<OpenChat | undefined>(undefined);

export function useOpenChat(): OpenChat {
  const chat = use(ChatContext);
  if (!chat) throw new Error('This component lies in no chat');
  return chat;
}
