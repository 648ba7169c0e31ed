import { type RawBuilder, sql } from 'kysely';
import { firstPendingPosition } from './message-row.ts';

/* What the stores of conversations and of messages both ask of the database. */

/** How much others have written in a conversation after the last message that was read. */
export const unreadMessages = (accountId: string) => sql`(
  select count(*) from cached_messages
  where account_id = ${accountId} and conversation_id = cached_conversations.conversation_id
    and position > cached_conversations.last_read_sequence and position < ${firstPendingPosition}
    and sender_id is not ${accountId}
)`;

export const recountUnread = (accountId: string, conversationId: string) => sql`update cached_conversations
  set unread_count = ${unreadMessages(accountId)}
  where account_id = ${accountId} and conversation_id = ${conversationId}`;

/** Lets the list show the newest message that is here, or none. */
export const showNewest = (
  accountId: string,
  conversationId: string | RawBuilder<unknown>,
  condition: RawBuilder<boolean> = sql`true`,
) => sql`update cached_conversations
  set last_message_preview = newest.content,
    last_message_at = newest.created_at,
    updated_at = max(updated_at, coalesce(newest.created_at, 0))
  from (select 1) left join (
    select content, created_at from cached_messages
    where account_id = ${accountId} and conversation_id = ${conversationId}
    order by position desc, message_id desc limit 1
  ) newest on true
  where account_id = ${accountId} and conversation_id = ${conversationId} and ${condition}`;

/** What is left of an own message that was removed from this device. */
export const removedId = (clientMessageId: string | RawBuilder<unknown>) =>
  sql`('removed:' || ${clientMessageId})`;

/**
 * Removes the account's own messages, but for their ids. The log may yet tell of an `UNTOLD` one, which must not come back
 * with it. Of the others the second copy of what waits may still know when the app is killed, and its next start would send
 * them.
 */
export const leaveOwnIds = (
  accountId: string,
  conversationId: string,
  waitingAs: 'REMOVED' | 'UNTOLD',
  condition: RawBuilder<boolean> = sql`true`,
) => sql`update or replace cached_messages
  set message_id = ${removedId(sql`client_message_id`)}, conversation_id = '', content = '', payload_json = null,
    local_media_path = null,
    delivery_state = case
      when delivery_state != 'SENT' then ${waitingAs}
      when position > coalesce((
        select last_applied_sequence from conversation_message_sync_states
        where account_id = ${accountId} and conversation_id = ${conversationId}
      ), 0) then 'UNTOLD'
      else 'REMOVED'
    end
  where account_id = ${accountId} and conversation_id = ${conversationId}
    and sender_id = ${accountId} and client_message_id is not null and ${condition}`;

export const pathsIn = (rows: readonly Readonly<Record<string, unknown>>[] | undefined) =>
  (rows ?? []).map(({ file_path }) => `${file_path}`);
