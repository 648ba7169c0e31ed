import type {
  ConversationMessageDeliveryState,
  ConversationMessageModel,
} from '#api/conversations-models.ts';
import { isJsonObject } from '#api/json/index.ts';
import { dateOf, secondsOf } from '#core/chat/account-database.ts';
import type { CachedMessage } from '#core/chat/conversation-database.ts';
import { lookupTable } from '#runtime/lookup-table.ts';

/** What waits to be sent stands above every sequence. */
export const firstPendingPosition = 2 ** 52;

type Columns = Omit<CachedMessage, 'account_id'>;

export function messageFromRow(row: Columns): ConversationMessageModel {
  return {
    id: row.message_id,
    conversationId: row.conversation_id,
    sender:
      row.sender_id === null
        ? undefined
        : {
            id: row.sender_id,
            displayName: row.sender_display_name ?? '',
            avatarUrl: row.sender_avatar_url ?? undefined,
            isWorker: row.sender_is_worker === 1,
          },
    type: row.message_type,
    content: row.content,
    payload: payloadOf(row.payload_json),
    clientMessageId: row.client_message_id ?? undefined,
    sequence: row.delivery_state === 'SENT' && row.position < firstPendingPosition ? row.position : 0,
    editedAt: row.edited_at === null ? undefined : dateOf(row.edited_at),
    deletedAt: undefined,
    createdAt: dateOf(row.created_at),
    deliveryState: deliveryStates[row.delivery_state] ?? 'sent',
    failureMessage: row.failure_message ?? undefined,
    localMediaPath: row.local_media_path ?? undefined,
  } satisfies Record<keyof ConversationMessageModel, unknown>;
}

/** A delivered message as `json_each` hands it to the statements that store many at once. */
export const storedMessage = (message: ConversationMessageModel, pendingId?: string) => ({
  id: message.id,
  position: message.sequence,
  sender: message.sender,
  type: message.type,
  content: message.content,
  payload: message.payload && JSON.stringify(message.payload),
  clientMessageId: message.clientMessageId,
  createdAt: secondsOf(message.createdAt),
  editedAt: message.editedAt && secondsOf(message.editedAt),
  /** The row that waited to be sent as this one. */
  pendingId,
});

/** Text that holds no object counts as none, and the rest of the message stays readable. */
function payloadOf(json: string | null) {
  try {
    const payload: unknown = json && JSON.parse(json);
    return isJsonObject(payload) ? payload : undefined;
  } catch {
    return undefined;
  }
}

const deliveryStates = lookupTable<ConversationMessageDeliveryState>({
  QUEUED: 'queued',
  UPLOADING: 'uploading',
  SENDING: 'sending',
  FAILED: 'failed',
});
