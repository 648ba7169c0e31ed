import {
  type ConversationEventModel,
  type ConversationMessageModel,
  isSentBy,
} from '#api/conversations-models.ts';
import { localId } from '../domain/local-id.ts';

/** What a piece of a conversation's log comes down to. */
export interface EventChanges {
  /** As they are at the end, edits included. */
  readonly created: readonly ConversationMessageModel[];
  /** What became of messages that were there before. */
  readonly edited: readonly ConversationMessageModel[];
  readonly removedIds: readonly string[];
  /** How far the account has read on another device. */
  readonly readSequence: number;
  readonly lastSequence: number;
}

/**
 * Follows the events after a sequence, in their order. One that isn't newer than the one before is known already; a gap
 * is passed over, since the backend has nothing more to say of it.
 */
export function changesOf(
  events: readonly ConversationEventModel[],
  accountId: string,
  appliedSequence: number,
): EventChanges {
  const created = new Map<string, ConversationMessageModel>();
  const edited = new Map<string, ConversationMessageModel>();
  const removed = new Set<string>();
  let readSequence = 0;
  let lastSequence = appliedSequence;

  const remove = (id: string | undefined, message = created.get(id ?? '')) => {
    if (!id) return;
    created.delete(id);
    edited.delete(id);
    removed.add(id);
    // What waits here to be sent as this message would otherwise wait for ever.
    const pendingId = message && pendingIdOf(message, accountId);
    if (pendingId) removed.add(pendingId);
  };

  for (const { sequence, type, message, payload, actorAccountId } of events) {
    if (sequence <= lastSequence) continue;
    lastSequence = sequence;
    if (type === 'MESSAGE_CREATED' && message) {
      if (message.deletedAt) remove(message.id, message);
      else {
        created.set(message.id, { ...message, sequence: message.sequence || sequence });
        edited.delete(message.id);
      }
    } else if (type === 'MESSAGE_EDITED' && message) {
      const known = created.get(message.id);
      const { content, payload, editedAt } = message;
      if (known) created.set(message.id, { ...known, content, payload, editedAt });
      else if (!removed.has(message.id)) edited.set(message.id, message);
    } else if (type === 'MESSAGE_DELETED') {
      remove(message?.id ?? (payload?.messageId === undefined ? undefined : `${payload.messageId}`));
    } else if (type === 'READ_UPDATED' && actorAccountId === accountId) {
      const through = payload?.lastReadSequence;
      // Whoever reads a chat without saying how far has seen all that came before.
      readSequence = Math.max(readSequence, typeof through === 'number' ? Math.trunc(through) : sequence);
    }
  }
  return {
    created: [...created.values()],
    edited: [...edited.values()],
    removedIds: [...removed],
    readSequence,
    lastSequence,
  };
}

/** The id of the row that waited to be sent as this message. */
export const pendingIdOf = (message: ConversationMessageModel, accountId: string) =>
  message.clientMessageId !== undefined && isSentBy(message, accountId)
    ? localId(message.clientMessageId)
    : undefined;
