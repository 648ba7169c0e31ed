import { type ConversationMessageModel, isPaymentReminder, isSentBy } from '#api/conversations-models.ts';
import { daysBetween, pastDayText } from '#shared/format/dates.ts';
import type { ChatMessageGroupPosition } from '#shared/ui/chat/corvane-chat-bubble.tsx';
import { isLocalId } from './local-id.ts';

/** What a chat shows one below the other: a message, or the day above its first message. */
export type ChatEntry = ChatDayEntry | ChatMessageEntry;

interface ChatDayEntry {
  readonly kind: 'day';
  readonly key: string;
  readonly label: string;
}

export interface ChatMessageEntry {
  readonly kind: 'message';
  readonly key: string;
  readonly message: ConversationMessageModel;
  readonly isMine: boolean;
  readonly position: ChatMessageGroupPosition;
}

/** Neighbours that are further apart don't belong together. */
const longestGapMs = 300_000;

/** The same message before and after the backend has given it an id. */
export const messageIdentity = ({ clientMessageId, id }: ConversationMessageModel) => clientMessageId ?? id;

/** Whether the message exists on this device only. */
export const isLocalMessage = ({ id }: ConversationMessageModel) => isLocalId(id);

/** Whether a picture, a video or a voice is still as it was chosen, and has yet to be made ready. */
export const isOriginal = ({ payload }: ConversationMessageModel) => payload?.isOriginal === true;

/** What stayed the same stays the same object, so that its row isn't drawn again. */
const made = new WeakMap<ConversationMessageModel, ChatMessageEntry>();

/** Puts days between the messages, which come oldest first, and groups what one side wrote in one go. */
export function chatEntries(
  messages: readonly ConversationMessageModel[],
  accountId: string,
): readonly ChatEntry[] {
  const entries: ChatEntry[] = [];
  const days = new Set<string>();
  const isMine = (message: ConversationMessageModel) => isSentBy(message, accountId);
  const belongTogether = (first?: ConversationMessageModel, second?: ConversationMessageModel) =>
    first !== undefined &&
    second !== undefined &&
    !standsAlone(first) &&
    !standsAlone(second) &&
    isMine(first) === isMine(second) &&
    daysBetween(first.createdAt, second.createdAt) === 0 &&
    second.createdAt.getTime() - first.createdAt.getTime() <= longestGapMs;

  for (const [index, message] of messages.entries()) {
    const previous = messages[index - 1];
    if (!previous || daysBetween(previous.createdAt, message.createdAt) !== 0) {
      const label = pastDayText(message.createdAt);
      // A clock that was wrong may bring the same day twice.
      const key = days.has(label) ? `${label}:${messageIdentity(message)}` : label;
      days.add(label);
      entries.push({ kind: 'day', key: `chat-date:${key}`, label });
    }
    const joinsPrevious = belongTogether(previous, message);
    const joinsNext = belongTogether(message, messages[index + 1]);
    const position = joinsPrevious ? (joinsNext ? 'middle' : 'bottom') : joinsNext ? 'top' : 'single';
    entries.push(messageEntry(message, isMine(message), position));
  }
  return entries;
}

function messageEntry(
  message: ConversationMessageModel,
  isMine: boolean,
  position: ChatMessageGroupPosition,
): ChatMessageEntry {
  const last = made.get(message);
  if (last?.isMine === isMine && last.position === position) return last;
  const key = `chat-message:${messageIdentity(message)}`;
  const entry: ChatMessageEntry = { kind: 'message', key, message, isMine, position };
  made.set(message, entry);
  return entry;
}

const standsAlone = (message: ConversationMessageModel) =>
  message.type === 'SYSTEM' || isPaymentReminder(message);
