import { slot } from '#runtime/providers/index.ts';

let last = 0;

/** A new one for each message. It always grows, though the clock counts milliseconds and may be set back. */
export function createChatClientMessageId() {
  last = Math.max(last + 1, Date.now() * 1000);
  return `c_${last}`;
}

/** Asks whether a message of the conversation has this id, be it sent or still waiting for that. */
export const writtenMessagesProvider =
  slot<(conversationId: string, clientMessageId: string) => Promise<boolean>>('writtenMessages');
