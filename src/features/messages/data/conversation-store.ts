/*
 * Keeps the conversation list of one account in SQLite and merges three sources into it: what the
 * backend lists, what has been applied of the message log, and what still waits to be sent. Reads
 * turn rows into models, while changes are lists of raw statements handed to the account's
 * `write`; their order matters, as later ones build on what earlier ones have set. Latest
 * sequences and read marks only rise here, so a late answer can't take them back. Clearing a
 * conversation hides its row instead of deleting it, which keeps those marks.
 */
import { type Selectable, sql } from 'kysely';
import type { ConversationModel, ConversationPageModel } from '#api/conversations-models.ts';
import { type AccountDatabase, dateOf, secondsOf } from '#core/chat/account-database.ts';
import type { ConversationTables } from '#core/chat/conversation-database.ts';
import { rowsAs } from '#platform/database/index.ts';
import type { Followable } from '#runtime/providers/index.ts';
import type { ConversationSyncState } from '../domain/conversation-repository.ts';
import { firstPendingPosition } from './message-row.ts';
import { leaveOwnIds, pathsIn, recountUnread, unreadMessages } from './message-statements.ts';

/** The conversation list of an account. */
export class ConversationStore {
  readonly #account: AccountDatabase;

  constructor(account: AccountDatabase) {
    this.#account = account;
  }

  async conversations(): Promise<readonly ConversationModel[]> {
    return (await this.#visible.execute()).map(conversationFromRow);
  }

  watchConversations(): Followable<readonly ConversationModel[]> {
    const { accountId, database } = this.#account;
    // The query is followed under the key `conversations`, which is unwrapped again below, so that
    // listeners get the bare list.
    const followed = database.follow(
      { conversations: rowsAs(this.#visible, conversationFromRow) },
      { cached_conversations: ['account_id', accountId] },
    );
    return (emit, fail) => followed(({ conversations }) => emit(conversations), fail);
  }

  /** How far the backend's list has been stored. */
  async conversationSyncState(): Promise<ConversationSyncState> {
    const { accountId, database } = this.#account;
    const state = await database
      .selectFrom('conversation_list_sync_states')
      .selectAll()
      .where('account_id', '=', accountId)
      .executeTakeFirst();
    // Zeros mean that no page of the list has been stored yet.
    return { page: state?.highest_loaded_page ?? 0, total: state?.remote_total ?? 0 };
  }

  /** The conversation, hidden or not. */
  async conversation(conversationId: string): Promise<ConversationModel | undefined> {
    const row = await this.#account.database
      .selectFrom('cached_conversations')
      .selectAll()
      .where('account_id', '=', this.#account.accountId)
      .where('conversation_id', '=', conversationId)
      .executeTakeFirst();
    return row && conversationFromRow(row);
  }

  async cacheConversationPage({
    items,
    page,
    total,
    suppressedConversationIds,
  }: ConversationPageModel): Promise<void> {
    const { accountId } = this.#account;
    // The suppressed ids come after the saved items, so a conversation named in both ends up
    // hidden. Loading page 1 starts the count of pages over, while other pages only raise it: with
    // 3 stored, page 2 leaves 3, and page 1 makes it 1.
    await this.#account.write([
      ...this.#saving(items),
      this.#suppressing(suppressedConversationIds),
      sql`insert into conversation_list_sync_states
        values (${accountId}, ${page}, ${total}, ${secondsOf(new Date())})
        on conflict do update
        set highest_loaded_page = iif(excluded.highest_loaded_page = 1, 1, max(highest_loaded_page, excluded.highest_loaded_page)),
          remote_total = excluded.remote_total,
          last_synced_at = excluded.last_synced_at`,
    ]);
  }

  /** Stores what the backend says of conversations, without a word on how much of the list is loaded. */
  async cacheConversations(
    conversations: readonly ConversationModel[],
    suppressedIds: readonly string[] = [],
  ) {
    // Without conversations only the hiding is left to do, and with no ids that matches no row.
    await this.#account.write([...this.#saving(conversations), this.#suppressing(suppressedIds)]);
  }

  /**
   * Storing a listed conversation leaves `is_hidden` of an existing row alone, so this is the only
   * method here that brings a hidden one back. An unknown id changes nothing.
   */
  async showConversation(conversationId: string): Promise<void> {
    const { accountId } = this.#account;
    await this.#account.write([
      sql`update cached_conversations set is_hidden = 0
        where account_id = ${accountId} and conversation_id = ${conversationId}`,
    ]);
  }

  /** Raises the read mark to a sequence, or to the newest message there is. Returns where it stands then. */
  async markRead(conversationId: string, throughSequence?: number): Promise<number> {
    const { accountId } = this.#account;
    // The recount has to follow the raised mark, and the last statement reads the result; the two
    // skipped entries belong to the statements before it. A mark at 12 stays there when 9 is
    // passed. With no sequence given, the newest sent message below the pending positions counts,
    // or 0 if there is none.
    const [, , marks] = await this.#account.write([
      sql`update cached_conversations set last_read_sequence = max(last_read_sequence, coalesce(
          ${throughSequence ?? null},
          (select position from cached_messages
            where account_id = ${accountId} and conversation_id = ${conversationId}
              and position < ${firstPendingPosition} and delivery_state = 'SENT'
            order by position desc limit 1),
          0
        ))
        where account_id = ${accountId} and conversation_id = ${conversationId}`,
      recountUnread(accountId, conversationId),
      sql`select last_read_sequence from cached_conversations
        where account_id = ${accountId} and conversation_id = ${conversationId}`,
    ]);
    // For a conversation that isn't stored there is no row to raise, so the requested sequence
    // comes back, or 0.
    return Number(marks?.[0]?.last_read_sequence ?? throughSequence ?? 0);
  }

  /**
   * Removes the messages from this device and what waits to be sent. Everything that the list knew of counts as applied,
   * so that nothing of it comes back, nor does what is just being sent. Returns the files that nobody needs any more.
   */
  async clearConversation(conversationId: string): Promise<readonly string[]> {
    const { accountId } = this.#account;
    // Begins at `from`, so that the same condition serves the selects and the final delete.
    const messages = sql`from cached_messages
      where account_id = ${accountId} and conversation_id = ${conversationId}`;
    // These are the keys under which the media file store notes a message's file and its
    // thumbnail.
    const mediaKeys = sql`
      select 'message:' || message_id ${messages}
      union all select 'thumbnail:' || message_id ${messages}`;
    // The paths are read first, while the rows that name them still exist. The messages go only
    // after the media rows, whose keys are looked up through them. With 40 applied and a latest
    // sequence of 55, the applied mark becomes 55. A conversation that isn't in the list gets no
    // such mark and doesn't lower the total.
    const [freed] = await this.#account.write([
      sql`select file_path from cached_conversation_media
          where account_id = ${accountId} and cache_key in (${mediaKeys})
        union select local_media_path ${messages} and local_media_path is not null`,
      sql`insert into conversation_message_sync_states
        select account_id, conversation_id, latest_sequence, ${secondsOf(new Date())} from cached_conversations
        where account_id = ${accountId} and conversation_id = ${conversationId}
        on conflict do update
        set last_applied_sequence = max(last_applied_sequence, excluded.last_applied_sequence)`,
      sql`delete from cached_conversation_media where account_id = ${accountId} and cache_key in (${mediaKeys})`,
      sql`delete from outgoing_message_jobs
        where account_id = ${accountId} and conversation_id = ${conversationId}`,
      leaveOwnIds(accountId, conversationId, 'UNTOLD'),
      sql`delete ${messages}`,
      sql`update conversation_list_sync_states set remote_total = max(remote_total - 1, 0)
        where account_id = ${accountId} and exists (
          select 1 from cached_conversations where account_id = ${accountId} and conversation_id = ${conversationId}
        )`,
      sql`update cached_conversations
        set is_hidden = 1, last_message_preview = null, last_message_at = null, unread_count = 0
        where account_id = ${accountId} and conversation_id = ${conversationId}`,
    ]);
    // Only paths are returned, each once even if it was noted in both tables; deleting the files
    // is left to the caller.
    return pathsIn(freed);
  }

  /**
   * Conversations updated at the same second would have no fixed order without the id as a second
   * criterion.
   */
  get #visible() {
    return this.#account.database
      .selectFrom('cached_conversations')
      .selectAll()
      .where('account_id', '=', this.#account.accountId)
      .where('is_hidden', '=', 0)
      .orderBy('updated_at', 'desc')
      .orderBy('conversation_id', 'desc');
  }

  /**
   * Builds the statements that merge listed conversations into the stored ones, for the caller to
   * pass to `write` along with its own.
   */
  #saving(conversations: readonly ConversationModel[]) {
    if (conversations.length === 0) return [];
    const { accountId } = this.#account;
    // The whole batch travels as one JSON parameter that SQLite unpacks. Dates become seconds
    // first, since `stringify` would write them as text. It also drops undefined fields, which
    // `->>` then reads as null: that is how a missing preview or avatar arrives.
    const json = JSON.stringify(
      conversations.map(({ lastMessage, updatedAt, ...conversation }) => ({
        ...conversation,
        preview: lastMessage?.preview,
        previewAt: lastMessage && secondsOf(lastMessage.createdAt),
        updatedAt: secondsOf(updatedAt),
      })),
    );
    // What waits to be sent is newer than everything that the backend knows.
    const waiting = sql`(select max(created_at) from cached_messages
      where account_id = excluded.account_id and conversation_id = excluded.conversation_id
        and position >= ${firstPendingPosition})`;
    // An answer that was long on its way knows less than what has been applied since.
    const isStale = sql`(excluded.latest_sequence between 1 and latest_sequence - 1)`;
    // With a stored latest sequence of 12, an answer with 10 lies between 1 and 11 and is stale,
    // while one with 12 is not. An answer with 0 isn't taken for stale either, though the stored
    // 12 still stands.
    const keepsPreview = sql`(excluded.last_message_at is null or ${waiting} is not null or ${isStale})`;
    // Without its last condition, SQLite would hold every stored chat against every listed one.
    const isApplied = sql`from json_each(${json}) listed
      join conversation_message_sync_states applied
        on applied.account_id = ${accountId} and applied.conversation_id = listed.value ->> '$.id'
      where cached_conversations.account_id = ${accountId}
        and cached_conversations.conversation_id = applied.conversation_id
        and last_applied_sequence > 0
        and cached_conversations.conversation_id in (select value ->> '$.id' from json_each(${json}))`;
    // Pending messages have the highest positions, so one that waits to be sent wins over
    // everything received. Without any message the result is null.
    const ofNewest = (column: 'content' | 'created_at') => sql`(
      select ${sql.ref(column)} from cached_messages
      where account_id = ${accountId} and conversation_id = cached_conversations.conversation_id
      order by position desc, message_id desc limit 1
    )`;
    // The upsert comes first, because both updates compare against the merged sequences. Its
    // `where true` keeps SQLite from reading `on conflict` as a join condition, and its `set`
    // expressions all see the row as it was, so raising `latest_sequence` doesn't disturb the test
    // for staleness. A local read mark of 20 against a listed 15 leads to a recount even if the
    // log is incomplete. After clearing, the log counts as applied but holds no messages, so the
    // last update empties the preview again; `coalesce` keeps `updated_at` from becoming null with
    // it.
    return [
      sql`insert into cached_conversations (
          account_id, conversation_id, counterpart_id, counterpart_display_name, counterpart_avatar_url,
          counterpart_is_worker, last_message_preview, last_message_at, unread_count, latest_sequence,
          last_read_sequence, updated_at
        )
        select ${accountId}, value ->> '$.id', value ->> '$.counterpart.id', value ->> '$.counterpart.displayName',
          value ->> '$.counterpart.avatarUrl', value ->> '$.counterpart.isWorker', value ->> '$.preview',
          value ->> '$.previewAt', value ->> '$.unreadCount', value ->> '$.latestSequence',
          value ->> '$.lastReadSequence', value ->> '$.updatedAt'
        from json_each(${json})
        where true
        on conflict do update
        set counterpart_id = excluded.counterpart_id,
          counterpart_display_name = excluded.counterpart_display_name,
          counterpart_avatar_url = excluded.counterpart_avatar_url,
          counterpart_is_worker = excluded.counterpart_is_worker,
          last_message_preview = iif(${keepsPreview}, last_message_preview, excluded.last_message_preview),
          last_message_at = iif(${keepsPreview}, last_message_at, excluded.last_message_at),
          unread_count = iif(${isStale}, unread_count, excluded.unread_count),
          latest_sequence = max(latest_sequence, excluded.latest_sequence),
          last_read_sequence = max(last_read_sequence, excluded.last_read_sequence),
          updated_at = iif(${isStale}, updated_at, max(excluded.updated_at, coalesce(${waiting}, 0)))`,
      // What is here is counted here, since the backend may not know yet what was read. Of what isn't, only it can tell.
      sql`update cached_conversations
        set unread_count = ${unreadMessages(accountId)}
        ${isApplied} and (
          last_applied_sequence >= latest_sequence
          or last_read_sequence > listed.value ->> '$.lastReadSequence'
        )`,
      // Once all of the log is here, so is the newest message, unless it was removed from this device.
      sql`update cached_conversations
        set last_message_preview = ${ofNewest('content')}, last_message_at = ${ofNewest('created_at')},
          updated_at = max(updated_at, coalesce(${ofNewest('created_at')}, 0))
        ${isApplied} and last_applied_sequence >= latest_sequence`,
    ];
  }

  /**
   * Only ever hides: an id that is absent from a later list stays hidden. An empty list becomes an
   * empty JSON array and matches nothing, so callers needn't check for it.
   */
  #suppressing(conversationIds: readonly string[]) {
    return sql`update cached_conversations set is_hidden = 1
      where account_id = ${this.#account.accountId}
        and conversation_id in (select value from json_each(${JSON.stringify(conversationIds)}))`;
  }
}

/**
 * Turns a stored row into the model, with seconds back to dates, 0 or 1 back to a boolean, and a
 * null avatar to undefined.
 */
function conversationFromRow(row: Selectable<ConversationTables['cached_conversations']>): ConversationModel {
  // A last message needs both its preview and its time; if either is null, the conversation has
  // none.
  const { last_message_preview: preview, last_message_at: previewAt } = row;
  // The `satisfies` at the end demands every key of the model, optional ones too, so a new field
  // can't be forgotten here without a compile error.
  return {
    id: row.conversation_id,
    counterpart: {
      id: row.counterpart_id,
      displayName: row.counterpart_display_name,
      avatarUrl: row.counterpart_avatar_url ?? undefined,
      isWorker: row.counterpart_is_worker === 1,
    },
    lastMessage:
      preview === null || previewAt === null ? undefined : { preview, createdAt: dateOf(previewAt) },
    unreadCount: row.unread_count,
    latestSequence: row.latest_sequence,
    lastReadSequence: row.last_read_sequence,
    updatedAt: dateOf(row.updated_at),
  } satisfies Record<keyof ConversationModel, unknown>;
}
