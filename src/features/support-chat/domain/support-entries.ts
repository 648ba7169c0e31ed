import type { SupportMessage } from '#api/support-chat-models.ts';
import { mediaNames } from '#core/media/chosen-media.ts';
import type { SupportChatSnapshot, SupportPendingMessage } from './support-chat-repository.ts';

/** A row of the chat. It stays the same row when its message has been sent. */
export interface SupportEntry {
  readonly key: string;
  readonly message: SupportMessage;
  /** The message isn't confirmed by the backend yet. */
  readonly pending?: SupportPendingMessage;
}

/**
 * The rows of the chat, the oldest first. What was refused stays where it was written, also among messages that aren't
 * loaded yet. What the app shares by itself is none.
 */
export function supportEntries({
  messages,
  hasEarlier,
  pending,
}: SupportChatSnapshot): readonly SupportEntry[] {
  const entries = messages.map(entryOf);
  for (const written of pending) {
    const next = written.failure === undefined ? -1 : entries.findIndex(isAfter(written));
    if (next === 0 && hasEarlier) continue;
    entries.splice(next < 0 ? entries.length : next, 0, pendingEntryOf(written));
  }
  return entries.filter(({ message }) => !message.location?.automatic);
}

const isAfter =
  ({ writtenAt }: SupportPendingMessage) =>
  ({ message, pending }: SupportEntry) =>
    // Those that wait come in their order, whatever the clock said.
    pending === undefined && message.createdAt > writtenAt;

/** The same message has the same entry, so that only what changes is drawn. */
const entries = new WeakMap<object, SupportEntry>();

function remembered(source: object, make: () => SupportEntry): SupportEntry {
  const entry = entries.get(source) ?? make();
  entries.set(source, entry);
  return entry;
}

const entryOf = (message: SupportMessage) =>
  remembered(message, () => ({ key: message.clientMessageId ?? message.id, message }));

const pendingEntryOf = (pending: SupportPendingMessage) =>
  remembered(pending, () => ({ key: pending.clientMessageId, message: messageOf(pending), pending }));

/** What is on its way, in words. */
export function wordsOf({ text = '', location, orderId, attachment }: SupportPendingMessage): string {
  if (attachment) return `[${mediaNames[attachment.mediaType]}]`;
  return location?.name ?? (orderId ? '[订单]' : text);
}

/** The same, as it will look. */
function messageOf(pending: SupportPendingMessage): SupportMessage {
  const { clientMessageId, writtenAt, location, attachment } = pending;
  const common = {
    id: `local:${clientMessageId}`,
    sequence: 0,
    senderType: 'CUSTOMER',
    createdAt: writtenAt,
    clientMessageId,
  };
  if (attachment) {
    const { mediaType, durationSeconds } = attachment;
    return { ...common, type: mediaType, content: '', payload: { durationSeconds } };
  }
  const content = wordsOf(pending);
  if (location) return { ...common, type: 'LOCATION', content, location };
  // The card of an order comes with the answer.
  return { ...common, type: 'TEXT', content };
}
