import { sql, type Transaction } from 'kysely';
import { type JsonObject, list, parseJson, record, text, wholeNumber } from '#api/json/index.ts';
import { SupportConversation, SupportMessage, SupportMessagePage } from '#api/support-chat-models.ts';
import type { ConversationTables, SupportChatSyncState } from '#core/chat/conversation-database.ts';
import { StateError } from '#core/errors/state-error.ts';
import type { Database } from '#platform/database/index.ts';

type Tables = ConversationTables;

const pageSize = 50;

const OpenedConversation = record({
  id: text,
  customerReadSequence: wholeNumber,
  latestSequence: wholeNumber,
});
const FetchedMessage = record({ id: text, sequence: wholeNumber, senderType: text });
const SentMessage = record({ id: text, sequence: wholeNumber });
const FetchedPage = record({ conversation: record({ id: text }), items: list(FetchedMessage) });

/**
 * What this device has of an account's chat with the platform's staff. Everything is kept as the backend wrote it.
 *
 * A device that opens the chat for the first time keeps no old messages, except those of the staff that the customer
 * hasn't read. What was cleared never comes back.
 */
export class SupportChatLocalStore {
  readonly #database: Database<Tables>;
  readonly #accountId: string;

  constructor(database: Database<Tables>, accountId: string) {
    this.#database = database;
    this.#accountId = accountId;
  }

  /** To be called with the conversation before anything else of it is stored or read. */
  async open(conversation: JsonObject): Promise<void> {
    const { id, customerReadSequence, latestSequence } = OpenedConversation.fromJson(conversation);
    await this.#database.batch([
      this.#database
        .insertInto('support_chat_sync_states')
        .values({
          ...this.#key(id),
          synced_sequence: customerReadSequence,
          initial_read_sequence: customerReadSequence,
          live_after_sequence: latestSequence,
          cleared_through_sequence: 0,
        })
        .onConflict((stored) => stored.doNothing()),
      this.#saveConversation(this.#database, id, conversation),
    ]);
  }

  async syncState(conversationId: string): Promise<SupportChatSyncState | undefined> {
    return this.#syncStateIn(this.#database, conversationId).executeTakeFirst();
  }

  /** Stores a page that was fetched, and returns it with those messages only that are kept. */
  saveSync(page: JsonObject): Promise<SupportMessagePage> {
    const { conversation, items } = FetchedPage.fromJson(page);
    const messages = page.items as readonly JsonObject[];
    return this.#database.transaction().execute(async (transaction) => {
      const state = await this.#requireState(transaction, conversation.id);
      const kept = messages.filter((_, place) => isKept(items[place] as FetchedMessage, state));
      const syncSequence = Math.max(state.synced_sequence, ...items.map(({ sequence }) => sequence));
      await this.#saveConversation(transaction, conversation.id, page.conversation as JsonObject).execute();
      await this.#saveMessages(transaction, conversation.id, kept);
      await transaction
        .updateTable('support_chat_sync_states')
        .set({ synced_sequence: syncSequence })
        .where('account_id', '=', this.#accountId)
        .where('conversation_id', '=', conversation.id)
        .execute();
      return SupportMessagePage.fromJson({ ...page, items: kept, syncSequence });
    });
  }

  /** Stores the backend's answer to a message that was sent. */
  async saveSent(conversationId: string, message: JsonObject): Promise<void> {
    const { sequence } = SentMessage.fromJson(message);
    await this.#database.transaction().execute(async (transaction) => {
      const state = await this.#requireState(transaction, conversationId);
      if (sequence > state.cleared_through_sequence) {
        await this.#saveMessages(transaction, conversationId, [message]);
      }
    });
  }

  /** The newest messages before a sequence, 50 at most; of the conversation that was written last, unless one is named. */
  readPage({
    before,
    conversationId,
  }: {
    before?: number;
    conversationId?: string;
  } = {}): Promise<SupportMessagePage | undefined> {
    return this.#database.transaction().execute(async (transaction) => {
      const conversation = await transaction
        .selectFrom('cached_support_conversations')
        .selectAll()
        .where('account_id', '=', this.#accountId)
        .$if(conversationId !== undefined, (query) =>
          query.where('conversation_id', '=', `${conversationId}`),
        )
        .orderBy('updated_at', 'desc')
        .executeTakeFirst();
      if (!conversation) return undefined;
      const { synced_sequence } = await this.#requireState(transaction, conversation.conversation_id);
      const rows = await transaction
        .selectFrom('cached_support_messages')
        .select('snapshot_json')
        .where('account_id', '=', this.#accountId)
        .where('conversation_id', '=', conversation.conversation_id)
        .$if(before !== undefined, (query) => query.where('sequence', '<', Number(before)))
        .orderBy('sequence', 'desc')
        .limit(pageSize + 1)
        .execute();
      return {
        conversation: SupportConversation.fromJson(parseJson(conversation.snapshot_json)),
        items: rows
          .slice(0, pageSize)
          .reverse()
          .map(({ snapshot_json }) => SupportMessage.fromJson(parseJson(snapshot_json))),
        hasMore: rows.length > pageSize,
        syncSequence: synced_sequence,
      };
    });
  }

  /** The line that stands for the conversation in a list: the newer one of what is stored and what the backend says. */
  async inboxPreview(
    conversationId: string,
    serverSequence: number,
    serverText: string | undefined,
  ): Promise<string | undefined> {
    const cleared = (await this.syncState(conversationId))?.cleared_through_sequence ?? 0;
    const newest = await this.#database
      .selectFrom('cached_support_messages')
      .select(['sequence', sql<string | null>`snapshot_json ->> '$.content'`.as('content')])
      .where('account_id', '=', this.#accountId)
      .where('conversation_id', '=', conversationId)
      .where('sequence', '>', cleared)
      // Nobody has written a position that the app shared by itself.
      .where(
        sql<boolean>`not (snapshot_json ->> '$.type' = 'LOCATION' and coalesce(snapshot_json ->> '$.payload.automatic', 0))`,
      )
      .orderBy('sequence', 'desc')
      .executeTakeFirst();
    if (serverText !== undefined && (newest?.sequence ?? cleared) < serverSequence) return serverText;
    return newest?.content ?? undefined;
  }

  /** For a sign-out. How far the chat was read and cleared stays, so that nothing comes back with the next sign-in. */
  async clearAccount(): Promise<void> {
    const accountId = this.#accountId;
    await this.#database.batch([
      sql`update support_chat_sync_states as state set (synced_sequence, cleared_through_sequence) = (
          select max(state.synced_sequence, coalesce(max(sequence), 0)), max(state.synced_sequence, coalesce(max(sequence), 0))
          from cached_support_messages
          where account_id = state.account_id and conversation_id = state.conversation_id
        )
        where account_id = ${accountId}`,
      this.#database.deleteFrom('cached_support_messages').where('account_id', '=', accountId),
      this.#database.deleteFrom('cached_support_conversations').where('account_id', '=', accountId),
    ]);
  }

  async #requireState(source: Queries, conversationId: string) {
    const state = await this.#syncStateIn(source, conversationId).executeTakeFirst();
    if (!state) throw new StateError('客服会话尚未打开');
    return state;
  }

  #syncStateIn(source: Queries, conversationId: string) {
    return source
      .selectFrom('support_chat_sync_states')
      .selectAll()
      .where('account_id', '=', this.#accountId)
      .where('conversation_id', '=', conversationId);
  }

  #saveConversation(target: Queries, conversationId: string, conversation: JsonObject) {
    return target.replaceInto('cached_support_conversations').values({
      ...this.#key(conversationId),
      snapshot_json: JSON.stringify(conversation),
      updated_at: Math.floor(Date.now() / 1000),
    });
  }

  async #saveMessages(target: Queries, conversationId: string, messages: readonly JsonObject[]) {
    if (messages.length === 0) return;
    const rows = messages.map((message) => {
      const { id, sequence } = SentMessage.fromJson(message);
      const snapshot_json = JSON.stringify(message);
      return { ...this.#key(conversationId), message_id: id, sequence, snapshot_json };
    });
    await target.replaceInto('cached_support_messages').values(rows).execute();
  }

  #key(conversationId: string) {
    return { account_id: this.#accountId, conversation_id: conversationId };
  }
}

type Queries = Pick<Transaction<Tables>, 'selectFrom' | 'insertInto' | 'replaceInto' | 'updateTable'>;
type FetchedMessage = ReturnType<typeof FetchedMessage.fromJson>;

const isKept = ({ sequence, senderType }: FetchedMessage, state: SupportChatSyncState) =>
  sequence > state.cleared_through_sequence &&
  (sequence > state.live_after_sequence ||
    (senderType === 'ADMIN' && sequence > state.initial_read_sequence));
