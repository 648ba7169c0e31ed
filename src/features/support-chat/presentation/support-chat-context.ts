import { createContext, use } from 'react';

/** What every message of the open chat needs to know of it. */
export interface OpenSupportChat {
  readonly conversationId: string;
  readonly ownAvatarUrl: string | undefined;
  /** Something is being chosen or made ready to be sent. */
  readonly isBusy: boolean;
  /** Lets the customer choose the place where they want to be visited. */
  readonly chooseLocation: () => void;
}

export const SupportChatContext = createContext<OpenSupportChat | undefined>(undefined);

export function useOpenSupportChat(): OpenSupportChat {
  const chat = use(SupportChatContext);
  if (!chat) throw new Error('This component lies in no support chat');
  return chat;
}
