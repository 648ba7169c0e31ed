import { createContext, use } from 'react';
import type { ConversationModel } from '#api/conversations-models.ts';
import type { AppMode } from '#shared/application/app-mode.ts';

/** What every message of an open chat needs to know of it. */
export interface OpenChat {
  readonly conversation: ConversationModel;
  readonly mode: AppMode;
  readonly ownAvatarUrl: string | undefined;
  /** Shows the pictures of the chat one after the other, beginning with this message's. */
  readonly openPictures: (messageId: string) => void;
}

export const ChatContext = createContext<OpenChat | undefined>(undefined);

export function useOpenChat(): OpenChat {
  const chat = use(ChatContext);
  if (!chat) throw new Error('This component lies in no chat');
  return chat;
}
