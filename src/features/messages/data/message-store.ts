import { type RawBuilder, sql, type Transaction } from 'kysely';
import type { ConversationEventPageModel, ConversationMessageModel } from '#api/conversations-models.ts';
import { type AccountDatabase, secondsOf } from '#core/chat/account-database.ts';
import type { ConversationTables } from '#core/chat/conversation-database.ts';
import { StateError } from '#core/errors/state-error.ts';
import { rowsAs } from '#platform/database/index.ts';
import type { Followable } from '#runtime/providers/index.ts';
import type { ConversationMessageSnapshot } from '../domain/conversation-repository.ts';
import { clientMessageIdOf, isLocalId, localId } from '../domain/local-id.ts';
import { changesOf, pendingIdOf } from './event-changes.ts';
import { firstPendingPosition, messageFromRow, storedMessage } from './message-row.ts';
import { leaveOwnIds, pathsIn, recountUnread, removedId, showNewest } from './message-statements.ts';

type StoredMessage = ReturnType<typeof storedMessage>;

/**
 * The messages of an account, and how far each conversation's log of events has been applied to them. Whatever is done
 * to many messages is done by a handful of statements, whose number doesn't depend on how many they are.
 */
export class MessageStore {
  readonly #account: AccountDatabase;
  /** By conversation, the last event that has been applied: nobody else applies any. */
  readonly #applied = new Map<string, number>();

  constructor(account: AccountDatabase) {
    this.#account = account;
  }

  /** To be called when somebody else has changed how far logs were applied: a new database, for instance. */
  forgetProgress() {
    this.#applied.clear();
  }

  /** Has the queries of a chat ready before somebody opens one. */
  warmUp() {
    this.#account.database.warmUp([this.#page('', 1, 0), this.#count('')]);
  }

  /** The last event that has been applied. */
  async appliedSequence(conversationId: string): Promise<number> {
    const known = this.#applied.get(conversationId);
    if (known !== undefined) return known;
    const { accountId, database } = this.#account;
    const state = await database
      .selectFrom('conversation_message_sync_states')
      .select('last_applied_sequence')
      .where('account_id', '=', accountId)
      .where('conversation_id', '=', conversationId)
      .executeTakeFirst();
    return state?.last_applied_sequence ?? 0;
  }

  /**
   * Applies the page of events that follows the last applied one, whole or not at all. Returns the files that nobody
   * needs any more.
   */
  async applyDeliveryPage(
    conversationId: string,
    page: ConversationEventPageModel,
    appliedSequence: number,
  ): Promise<readonly string[]> {
    if (page.items.some((event) => event.conversationId !== conversationId)) {
      throw new StateError('消息投递会话不匹配');
    }
    const { accountId } = this.#account;
    const changes = changesOf(page.items, accountId, appliedSequence);
    const { created, edited, removedIds, readSequence, lastSequence } = changes;
    const applied = Math.max(page.cursorSequence, lastSequence);
    const edits = edited.map((message) => storedMessage(message));
    const [freed] = await this.#account.write(
      [
        ...this.#removal(conversationId, removedIds),
        ...this.#arrival(
          conversationId,
          created.map((message) => storedMessage(message, pendingIdOf(message, accountId))),
          this.#isWanted,
        ),
        edits.length > 0 &&
          sql`update cached_messages
          set content = edit.value ->> '$.content',
            payload_json = edit.value ->> '$.payload',
            edited_at = edit.value ->> '$.editedAt'
          from json_each(${JSON.stringify(edits)}) edit
          where account_id = ${accountId} and message_id = edit.value ->> '$.id'`,
        // By the cross join only the new messages are looked up, and not all of a long chat.
        sql`update cached_conversations
        set latest_sequence = max(latest_sequence, ${lastSequence}),
          last_read_sequence = max(last_read_sequence, ${readSequence}),
          is_hidden = is_hidden and not exists (
            select 1 from json_each(${JSON.stringify(created.map(({ id }) => id))}) created
            cross join cached_messages on message_id = created.value
            where account_id = ${accountId} and conversation_id = ${conversationId}
          )
        where account_id = ${accountId} and conversation_id = ${conversationId}`,
        // While a long log is caught up, its old messages are no news: the list keeps what the backend said of it.
        ...(page.hasMore
          ? []
          : [showNewest(accountId, conversationId), recountUnread(accountId, conversationId)]),
        // A page that doesn't follow the last one is refused as a whole, since this column takes no null. That happens when
        // the chat was cleared or the database lost while the page was fetched.
        sql`insert into conversation_message_sync_states
        select ${accountId}, ${conversationId},
          iif(coalesce(max(last_applied_sequence), 0) = ${appliedSequence}, ${applied}, null),
          ${secondsOf(new Date())}
        from conversation_message_sync_states
        where account_id = ${accountId} and conversation_id = ${conversationId}
        on conflict do update
        set last_applied_sequence = excluded.last_applied_sequence, last_synced_at = excluded.last_synced_at`,
      ].filter((statement) => statement !== false),
    );
    this.#applied.set(conversationId, applied);
    return removedIds.length > 0 ? pathsIn(freed) : [];
  }

  /**
   * Stores what the backend made of a message that was sent, in place of what waited for it: unless that was removed
   * meanwhile, or the log has brought the message already.
   */
  async saveSent(clientMessageId: string, message: ConversationMessageModel): Promise<void> {
    const isAwaited = sql<boolean>`exists (
      select 1 from outgoing_message_jobs
      where account_id = ${this.#account.accountId} and client_message_id = ${clientMessageId}
    )`;
    // An answer may leave its place open. Until the log tells, it stands below everything else.
    const sequence = message.sequence || firstPendingPosition;
    const sent = storedMessage({ ...message, clientMessageId, sequence }, localId(clientMessageId));
    await this.#account.write([
      ...this.#arrival(message.conversationId, [sent], isAwaited),
      showNewest(this.#account.accountId, message.conversationId),
    ]);
  }

  /** Removes a message from this device; one that waits to be sent isn't sent any more. */
  removeMessage(conversationId: string, messageId: string): Promise<readonly string[]> {
    const { accountId, database } = this.#account;
    return this.#account.change(() =>
      database.transaction().execute(async (transaction) => {
        const id = await this.#presentId(conversationId, messageId, transaction);
        const freed: string[] = [];
        for (const statement of [
          ...this.#removal(
            conversationId,
            [id],
            // Should it have arrived all the same, it comes back: the other side reads it.
            leaveOwnIds(accountId, conversationId, 'REMOVED', sql`message_id = ${id}`),
          ),
          showNewest(accountId, conversationId, sql`last_message_at is null`),
          recountUnread(accountId, conversationId),
        ]) {
          const { rows } = await statement.execute(transaction);
          freed.push(...pathsIn(rows as never));
        }
        return freed;
      }),
    );
  }

  /** The message may have arrived since somebody chose to delete it. While it is being sent, nobody can say whether it has. */
  async #presentId(
    conversationId: string,
    messageId: string,
    transaction: Transaction<ConversationTables>,
  ): Promise<string> {
    if (!isLocalId(messageId)) return messageId;
    const { accountId } = this.#account;
    const present = await transaction
      .selectFrom('cached_messages as message')
      .leftJoin('outgoing_message_jobs as job', (join) =>
        join
          .onRef('job.account_id', '=', 'message.account_id')
          .onRef('job.client_message_id', '=', 'message.client_message_id'),
      )
      .select(['message_id', 'state'])
      .where('message.account_id', '=', accountId)
      .where('message.conversation_id', '=', conversationId)
      .where('sender_id', '=', accountId)
      .where('message.client_message_id', '=', clientMessageIdOf(messageId))
      .executeTakeFirst();
    if (present?.state === 'SENDING') throw new StateError('消息正在发送，请稍后再删除');
    return present?.message_id ?? messageId;
  }

  /** Follows the newest messages, and how many there are. */
  watchMessageSnapshots(conversationId: string, limit: number): Followable<ConversationMessageSnapshot> {
    const followed = this.#account.database.follow(
      {
        newestFirst: rowsAs(this.#page(conversationId, limit, 0), messageFromRow),
        // A query of its own: as a column it would make every row a new one, and all would be drawn again.
        totals: rowsAs(this.#count(conversationId), ({ total }) => total),
      },
      { cached_messages: ['conversation_id', conversationId] },
    );
    return (emit, fail) =>
      followed(
        ({ newestFirst, totals: [total = 0] }) => emit({ messages: [...newestFirst].reverse(), total }),
        fail,
      );
  }

  /** Oldest first, counted from the newest. */
  async messages(
    conversationId: string,
    limit: number,
    offset: number,
  ): Promise<readonly ConversationMessageModel[]> {
    const rows = await this.#page(conversationId, limit, offset).execute();
    return rows.map(messageFromRow).reverse();
  }

  async messageCount(conversationId: string): Promise<number> {
    return (await this.#count(conversationId).executeTakeFirst())?.total ?? 0;
  }

  /** Writes the present status of orders into the cards that show them. */
  async updateOrderStatuses(
    conversationId: string,
    statuses: Readonly<Record<string, string>>,
  ): Promise<void> {
    await this.#account.write([
      sql`update cached_messages set payload_json = json_set(payload_json, '$.status', status.value)
        from json_each(${JSON.stringify(statuses)}) status
        where account_id = ${this.#account.accountId}
          and conversation_id = ${conversationId}
          and message_type = 'ORDER'
          and payload_json ->> '$.orderId' = status.key
          and payload_json ->> '$.status' is not status.value`,
    ]);
  }

  #page(conversationId: string, limit: number, offset: number) {
    return this.#account.database
      .selectFrom('cached_messages')
      .selectAll()
      .where('account_id', '=', this.#account.accountId)
      .where('conversation_id', '=', conversationId)
      .orderBy('position', 'desc')
      .orderBy('message_id', 'desc')
      .limit(limit)
      .offset(offset);
  }

  #count(conversationId: string) {
    return this.#account.database
      .selectFrom('cached_messages')
      .select(({ fn }) => fn.countAll<number>().as('total'))
      .where('account_id', '=', this.#account.accountId)
      .where('conversation_id', '=', conversationId);
  }

  /** Whether a message that has `arrived` is still wanted: the conversation may have been cleared while it was on its way. */
  get #isWanted() {
    return sql<boolean>`not exists (
      select 1 from cached_messages
      where account_id = ${this.#account.accountId} and delivery_state = 'UNTOLD'
        and arrived.value ->> '$.pendingId' is not null
        and message_id = ${removedId(sql`(arrived.value ->> '$.clientMessageId')`)}
    )`;
  }

  /** Stores messages of the backend, in place of what waited to be sent as them. */
  #arrival(conversationId: string, stored: readonly StoredMessage[], condition: RawBuilder<boolean>) {
    if (stored.length === 0) return [];
    const { accountId } = this.#account;
    const arrived = sql`json_each(${JSON.stringify(stored)}) arrived`;
    return [
      sql`insert into cached_messages (
          account_id, message_id, conversation_id, position, sender_id, sender_display_name, sender_avatar_url,
          sender_is_worker, message_type, content, payload_json, client_message_id, created_at, edited_at,
          local_media_path
        )
        select ${accountId}, value ->> '$.id', ${conversationId}, value ->> '$.position', value ->> '$.sender.id',
          value ->> '$.sender.displayName', value ->> '$.sender.avatarUrl', value ->> '$.sender.isWorker',
          value ->> '$.type', value ->> '$.content', value ->> '$.payload', value ->> '$.clientMessageId',
          value ->> '$.createdAt', value ->> '$.editedAt',
          (select local_media_path from cached_messages
            where account_id = ${accountId} and message_id = arrived.value ->> '$.pendingId')
        from ${arrived}
        where ${condition}
        on conflict do update
        set position = excluded.position, sender_id = excluded.sender_id,
          sender_display_name = excluded.sender_display_name, sender_avatar_url = excluded.sender_avatar_url,
          sender_is_worker = excluded.sender_is_worker, message_type = excluded.message_type,
          content = excluded.content, payload_json = excluded.payload_json,
          client_message_id = excluded.client_message_id, created_at = excluded.created_at,
          edited_at = excluded.edited_at,
          local_media_path = coalesce(cached_messages.local_media_path, excluded.local_media_path)`,
      ...this.#replacement(stored.filter(({ pendingId }) => pendingId !== undefined)),
    ];
  }

  /** Removes what waited to be sent as these messages. */
  #replacement(sent: readonly StoredMessage[]) {
    if (sent.length === 0) return [];
    const { accountId } = this.#account;
    const arrived = sql`json_each(${JSON.stringify(sent)}) arrived`;
    return [
      // What was written after them stays behind them, should it be refused.
      sql`update outgoing_message_jobs
        set written_after = max(outgoing_message_jobs.written_after, arrived.value ->> '$.position')
        from ${arrived}
        join outgoing_message_jobs sent on sent.account_id = ${accountId}
          and sent.client_message_id = arrived.value ->> '$.clientMessageId'
        where outgoing_message_jobs.account_id = ${accountId}
          and outgoing_message_jobs.conversation_id = sent.conversation_id
          and outgoing_message_jobs.position > sent.position
          and arrived.value ->> '$.position' < ${firstPendingPosition}`,
      sql`delete from cached_messages where account_id = ${accountId}
        and message_id in (select value ->> '$.pendingId' from ${arrived})`,
      sql`delete from outgoing_message_jobs where account_id = ${accountId}
        and client_message_id in (select value ->> '$.clientMessageId' from ${arrived})`,
    ];
  }

  /** The first of the statements returns the files that nobody needs any more. */
  #removal(
    conversationId: string,
    messageIds: readonly string[],
    ...beforeDeleting: readonly RawBuilder<unknown>[]
  ) {
    if (messageIds.length === 0) return [];
    const { accountId } = this.#account;
    const ids = sql`(select value from json_each(${JSON.stringify(messageIds)}))`;
    const unsentIds = messageIds.filter(isLocalId).map(clientMessageIdOf);
    return [
      sql`select file_path from cached_conversation_media
          where account_id = ${accountId} and cache_key in (${mediaKeysOf(messageIds)})
        union select local_media_path from cached_messages
          where account_id = ${accountId} and message_id in ${ids} and local_media_path is not null`,
      // The list shows the newest message: one that goes leaves its place to the one before.
      sql`update cached_conversations set last_message_preview = null, last_message_at = null
        where account_id = ${accountId} and conversation_id = ${conversationId} and (
          select message_id from cached_messages
          where account_id = ${accountId} and conversation_id = ${conversationId}
          order by position desc, message_id desc limit 1
        ) in ${ids}`,
      sql`delete from cached_conversation_media
        where account_id = ${accountId} and cache_key in (${mediaKeysOf(messageIds)})`,
      ...beforeDeleting,
      sql`delete from cached_messages
        where account_id = ${accountId} and message_id in ${ids} and conversation_id = ${conversationId}`,
      sql`delete from outgoing_message_jobs where account_id = ${accountId}
        and client_message_id in (select value from json_each(${JSON.stringify(unsentIds)}))`,
    ];
  }
}

/** The keys of the files that were fetched for messages. */
const mediaKeysOf = (messageIds: readonly string[]) =>
  sql`select value from json_each(${JSON.stringify(messageIds.flatMap((id) => [`message:${id}`, `thumbnail:${id}`]))})`;
