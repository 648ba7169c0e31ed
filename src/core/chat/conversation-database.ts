import { type Generated, sql } from 'kysely';
import { type DatabaseDefinition, databaseKey, openDatabase } from '#platform/database/index.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';

/*
 * Everything of chats that survives a restart. Accounts share the file, so each row says whose it is. Times are in
 * seconds since 1970, truth values 0 and 1.
 */

interface CachedConversation {
  readonly account_id: string;
  readonly conversation_id: string;
  readonly counterpart_id: string;
  readonly counterpart_display_name: string;
  readonly counterpart_avatar_url: string | null;
  readonly counterpart_is_worker: number;
  /** Left out of the list until something new is said. */
  readonly is_hidden: number;
  readonly last_message_preview: string | null;
  readonly last_message_at: number | null;
  readonly unread_count: number;
  /** Of the newest event that is known of. */
  readonly latest_sequence: number;
  readonly last_read_sequence: number;
  readonly updated_at: number;
}

export interface CachedMessage {
  readonly account_id: string;
  /** `local:` and the client message id, until the backend has given it one. */
  readonly message_id: string;
  readonly conversation_id: string;
  /**
   * Its sequence in the conversation. What waits to be sent stands above all of these, in the order of writing; what was
   * refused stands a fraction above the message after which it was written.
   */
  readonly position: number;
  /** Nothing for what the platform posts. */
  readonly sender_id: string | null;
  readonly sender_display_name: string | null;
  readonly sender_avatar_url: string | null;
  readonly sender_is_worker: number | null;
  readonly message_type: string;
  readonly content: string;
  /** JSON */
  readonly payload_json: string | null;
  readonly client_message_id: string | null;
  readonly created_at: number;
  readonly edited_at: number | null;
  readonly delivery_state: string;
  readonly failure_message: string | null;
  /** The file that it was sent from. */
  readonly local_media_path: string | null;
}

interface ConversationListSyncState {
  readonly account_id: string;
  readonly highest_loaded_page: number;
  readonly remote_total: number;
  readonly last_synced_at: number | null;
}

interface ConversationMessageSyncState {
  readonly account_id: string;
  readonly conversation_id: string;
  readonly last_applied_sequence: number;
  readonly last_synced_at: number | null;
}

/** A file that was fetched. The key says which one: `message:` or `thumbnail:`, and the message's id. */
export interface CachedConversationMedia {
  readonly account_id: string;
  readonly cache_key: string;
  readonly file_path: string;
  readonly file_size_bytes: number;
  readonly last_accessed_at: number;
}

/** A message on its way. */
export interface OutgoingMessageJob {
  readonly account_id: string;
  readonly client_message_id: string;
  readonly conversation_id: string;
  /** The same as its message has. */
  readonly position: number;
  readonly message_type: string;
  readonly content: string;
  /** JSON */
  readonly payload_json: string | null;
  readonly local_media_path: string | null;
  readonly thumbnail_path: string | null;
  readonly state: OutgoingJobState;
  readonly attempt_count: number;
  readonly next_attempt_at: number;
  readonly upload_id: string | null;
  readonly last_error: string | null;
  readonly created_at: number;
  readonly updated_at: number;
  /** The newest sequence of the time when it was written, or that of a message that waited before it and has arrived. */
  readonly written_after: number;
  /** 1 if only the network was missing. The app itself reads this, and no text, since texts are reworded. */
  readonly lacks_network: number;
}

/** All but `FAILED` go on by themselves, also after a restart. */
export type OutgoingJobState = 'QUEUED' | 'SENDING' | 'UPLOADING' | 'RETRY_WAIT' | 'FAILED';

interface CachedSupportConversation {
  readonly account_id: string;
  readonly conversation_id: string;
  /** The JSON of the backend, as it came. */
  readonly snapshot_json: string;
  readonly updated_at: number;
}

interface CachedSupportMessage {
  readonly account_id: string;
  readonly message_id: string;
  readonly conversation_id: string;
  readonly sequence: number;
  /** The JSON of the backend, as it came. */
  readonly snapshot_json: string;
}

/** Which of the support chat's messages have been fetched, and which this device keeps. */
export interface SupportChatSyncState {
  readonly account_id: string;
  readonly conversation_id: string;
  readonly synced_sequence: number;
  /** How far the customer had read when this device first opened the chat. */
  readonly initial_read_sequence: number;
  /** The newest message of that moment. */
  readonly live_after_sequence: number;
  readonly cleared_through_sequence: number;
}

/** What a customer has written to the staff and the backend hasn't confirmed yet. */
interface SupportOutboxMessage {
  /** In the order of writing. */
  readonly position: Generated<number>;
  readonly account_id: string;
  readonly client_message_id: string;
  readonly conversation_id: string;
  /** JSON */
  readonly draft_json: string;
  readonly written_at: number;
  /** Why it wasn't sent, as the customer reads it. It waits until they try again, or for a network alone. */
  readonly failure: string | null;
  /** As in `OutgoingMessageJob`. */
  readonly lacks_network: Generated<number>;
}

export interface ConversationTables {
  readonly cached_conversations: CachedConversation;
  readonly cached_messages: CachedMessage;
  readonly conversation_list_sync_states: ConversationListSyncState;
  readonly conversation_message_sync_states: ConversationMessageSyncState;
  readonly cached_conversation_media: CachedConversationMedia;
  readonly outgoing_message_jobs: OutgoingMessageJob;
  readonly cached_support_conversations: CachedSupportConversation;
  readonly cached_support_messages: CachedSupportMessage;
  readonly support_chat_sync_states: SupportChatSyncState;
  readonly support_outbox: SupportOutboxMessage;
}

export const conversationDefinition: DatabaseDefinition<ConversationTables> = {
  name: 'corvane_chat',
  key: () => databaseKey(secureStorage, 'chat.database.encryption-key.v1'),
  async create(transaction) {
    const statements = [
      sql`create table cached_conversations (
        account_id text not null,
        conversation_id text not null,
        counterpart_id text not null,
        counterpart_display_name text not null,
        counterpart_avatar_url text,
        counterpart_is_worker integer not null check (counterpart_is_worker in (0, 1)),
        is_hidden integer not null default 0 check (is_hidden in (0, 1)),
        last_message_preview text,
        last_message_at integer,
        unread_count integer not null default 0,
        latest_sequence integer not null default 0,
        last_read_sequence integer not null default 0,
        updated_at integer not null,
        primary key (account_id, conversation_id)
      )`,
      sql`create table cached_messages (
        account_id text not null,
        message_id text not null,
        conversation_id text not null,
        position integer not null,
        sender_id text,
        sender_display_name text,
        sender_avatar_url text,
        sender_is_worker integer check (sender_is_worker in (0, 1)),
        message_type text not null,
        content text not null,
        payload_json text,
        client_message_id text,
        created_at integer not null,
        edited_at integer,
        delivery_state text not null default 'SENT',
        failure_message text,
        local_media_path text,
        primary key (account_id, message_id)
      )`,
      sql`create table conversation_list_sync_states (
        account_id text not null primary key,
        highest_loaded_page integer not null default 0,
        remote_total integer not null default 0,
        last_synced_at integer
      )`,
      sql`create table conversation_message_sync_states (
        account_id text not null,
        conversation_id text not null,
        last_applied_sequence integer not null default 0,
        last_synced_at integer,
        primary key (account_id, conversation_id)
      )`,
      sql`create table cached_conversation_media (
        account_id text not null,
        cache_key text not null,
        file_path text not null,
        file_size_bytes integer not null,
        last_accessed_at integer not null,
        primary key (account_id, cache_key)
      )`,
      sql`create table outgoing_message_jobs (
        account_id text not null,
        client_message_id text not null,
        conversation_id text not null,
        position integer not null,
        message_type text not null,
        content text not null,
        payload_json text,
        local_media_path text,
        thumbnail_path text,
        state text not null default 'QUEUED',
        attempt_count integer not null default 0,
        next_attempt_at integer not null,
        upload_id text,
        last_error text,
        created_at integer not null,
        updated_at integer not null,
        written_after integer not null default 0,
        lacks_network integer not null default 0,
        primary key (account_id, client_message_id)
      )`,
      sql`create table cached_support_conversations (
        account_id text not null,
        conversation_id text not null,
        snapshot_json text not null,
        updated_at integer not null,
        primary key (account_id, conversation_id)
      )`,
      sql`create table cached_support_messages (
        account_id text not null,
        message_id text not null,
        conversation_id text not null,
        sequence integer not null,
        snapshot_json text not null,
        primary key (account_id, message_id)
      )`,
      sql`create table support_chat_sync_states (
        account_id text not null,
        conversation_id text not null,
        synced_sequence integer not null,
        initial_read_sequence integer not null,
        live_after_sequence integer not null,
        cleared_through_sequence integer not null default 0,
        primary key (account_id, conversation_id)
      )`,
      sql`create table support_outbox (
        position integer primary key autoincrement,
        account_id text not null,
        client_message_id text not null,
        conversation_id text not null,
        draft_json text not null,
        written_at integer not null,
        failure text,
        lacks_network integer not null default 0,
        unique (account_id, client_message_id)
      )`,
      sql`create index cached_conversations_account_updated_at on cached_conversations (account_id, updated_at)`,
      // With the sender in it, unread messages are counted without reading a single one.
      sql`create index cached_messages_account_conversation_position
        on cached_messages (account_id, conversation_id, position, message_id, sender_id)`,
      sql`create index outgoing_message_jobs_account_conversation_position
        on outgoing_message_jobs (account_id, conversation_id, position)`,
      sql`create index cached_support_messages_account_conversation_sequence
        on cached_support_messages (account_id, conversation_id, sequence)`,
    ];
    for (const statement of statements) await statement.execute(transaction);
  },
  upgrades: {
    // Earlier builds have left files at version 3, which would stay without these columns.
    async 4(transaction) {
      const statements = [
        sql`alter table outgoing_message_jobs add column lacks_network integer not null default 0`,
        sql`update outgoing_message_jobs set lacks_network = 1
          where last_error like 'ApiConnectionException%'`,
        sql`alter table support_outbox add column lacks_network integer not null default 0`,
        sql`update support_outbox set lacks_network = 1
          where failure = '网络连接失败，请检查网络后重试'`,
      ];
      for (const statement of statements) await statement.execute(transaction);
    },
  },
};

/** One for all accounts that use this device, and for support's chat. Nothing is opened before the first query. */
export const conversationDatabase = openDatabase(conversationDefinition);
