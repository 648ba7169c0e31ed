/*
 * Keeps one account's support conversations, their messages and its unsent messages in a local
 * database, and decides which messages may enter it. Opening a conversation writes a row of
 * sequence marks, and saveSync and saveSent check incoming messages against those marks, so they
 * throw until it is open. An unsent message waits in the outbox until a fetched page or the answer
 * to its sending carries its client id, or until it is given up. Readers get stored JSON parsed
 * back into models, either once or through a followed query. Signing out deletes the content but
 * keeps the marks, which hold back old messages afterwards.
 */
import { type Selectable, sql, type Transaction } from 'kysely';
import { type JsonObject, list, optional, parseJson, record, text, wholeNumber } from '#api/json/index.ts';
import { SupportConversation, SupportMessage, SupportMessagePage } from '#api/support-chat-models.ts';
import type { AccountDatabase } from '#core/chat/account-database.ts';
import type { ConversationTables, SupportChatSyncState } from '#core/chat/conversation-database.ts';
import { StateError } from '#core/errors/state-error.ts';
import type { MediaMessages, MessageMedia } from '#core/media/media-outbox.ts';
import { rowsAs } from '#platform/database/index.ts';
import type { Followable } from '#runtime/providers/index.ts';
import type { SupportChatSnapshot, SupportPendingMessage } from '../domain/support-chat-repository.ts';

type Tables = ConversationTables;

/**
 * These records check and read just the fields that the store itself needs. What gets stored is
 * the whole JSON object, so fields not named here are kept too.
 */
const OpenedConversation = record({
  id: text,
  customerReadSequence: wholeNumber,
  latestSequence: wholeNumber,
});
const FetchedMessage = record({
  id: text,
  sequence: wholeNumber,
  senderType: text,
  clientMessageId: optional(text),
});
const SentMessage = record({ id: text, sequence: wholeNumber, clientMessageId: optional(text) });
const FetchedPage = record({ conversation: record({ id: text }), items: list(FetchedMessage) });

/**
 * What this device has of an account's chat with the platform's staff. Everything is kept as the backend wrote it.
 *
 * A device that opens the chat for the first time keeps no old messages, except those of the staff that the customer
 * hasn't read. What was cleared never comes back.
 */
export class SupportChatLocalStore implements MediaMessages {
  /**
   * Writes go through this object's write and change, while reads query its database directly.
   */
  readonly #account: AccountDatabase;

  constructor(account: AccountDatabase) {
    this.#account = account;
  }

  get #database() {
    return this.#account.database;
  }

  get #accountId() {
    return this.#account.accountId;
  }

  /** To be called with the conversation before anything else of it is stored or read. */
  async open(conversation: JsonObject) {
    const opened = OpenedConversation.fromJson(conversation);
    const { id, customerReadSequence, latestSequence } = opened;
    // The marks are set on the first opening only: doNothing leaves them as they are later, even
    // after a sign-out. The conversation itself is replaced each time. Opened first with read 5
    // and latest 9, then with 8 and 20, the marks stay 5 and 9.
    await this.#account.write([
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
    return opened;
  }

  /**
   * Undefined until the conversation has been opened on this device.
   */
  async syncState(conversationId: string): Promise<SupportChatSyncState | undefined> {
    return this.#syncStateIn(this.#database, conversationId).executeTakeFirst();
  }

  /** Stores a page that was fetched, and returns it with those messages only that are kept. */
  saveSync(page: JsonObject): Promise<SupportMessagePage> {
    const { conversation, items } = FetchedPage.fromJson(page);
    // The raw messages, in the same order as the parsed items, so that one index finds both forms
    // of a message.
    const messages = page.items as readonly JsonObject[];
    return this.#change(async (transaction) => {
      const state = await this.#requireState(transaction, conversation.id);
      // The parsed form is tested, but the raw one is kept, with all its fields.
      const kept = messages.filter((_, place) => isKept(items[place] as FetchedMessage, state));
      // Messages that aren't kept count as well, since the mark says how far the chat was fetched
      // and not what is stored. It never moves back, and an empty page leaves it where it is.
      const syncSequence = Math.max(state.synced_sequence, ...items.map(({ sequence }) => sequence));
      await this.#saveConversation(transaction, conversation.id, page.conversation as JsonObject).execute();
      await this.#saveMessages(transaction, conversation.id, kept);
      // Takes all items and not just the kept ones: a message that isn't stored here has still
      // reached the backend and mustn't be sent again.
      await this.#forgetPending(transaction, items);
      // Moved in the same transaction that stores the messages. If storing fails, the mark stays
      // too, and the page isn't taken for fetched.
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
    const sent = SentMessage.fromJson(message);
    // The synced mark stays where it is. When 12 is sent while the mark is at 10, message 11 may
    // not have been fetched yet, and a mark of 12 would pass over it.
    await this.#change(async (transaction) => {
      const state = await this.#requireState(transaction, conversationId);
      // Only the cleared mark counts here, unlike in isKept: the answer to a sending is stored
      // even if its sequence isn't above live_after_sequence.
      if (sent.sequence > state.cleared_through_sequence) {
        await this.#saveMessages(transaction, conversationId, [message]);
      }
      // Outside the condition, because the message has been sent whether or not it is stored.
      await this.#forgetPending(transaction, [sent]);
    });
  }

  /** The conversation that was written last. */
  async conversationId(): Promise<string | undefined> {
    const known = await this.#database
      .selectFrom('cached_support_conversations')
      .select('conversation_id')
      .where('account_id', '=', this.#accountId)
      .orderBy('updated_at', 'desc')
      .executeTakeFirst();
    return known?.conversation_id;
  }

  /** The newest messages, so many of them, and what waits to be sent. */
  watchChat(conversationId: string, count: number): Followable<SupportChatSnapshot> {
    const conversation = this.#database
      .selectFrom('cached_support_conversations')
      .select('snapshot_json')
      .where('account_id', '=', this.#accountId)
      .where('conversation_id', '=', conversationId);
    const messages = this.#database
      .selectFrom('cached_support_messages')
      .select('snapshot_json')
      .where('account_id', '=', this.#accountId)
      .where('conversation_id', '=', conversationId)
      .orderBy('sequence', 'desc')
      // One more says whether there are any.
      .limit(count + 1);
    // The second argument names the three tables that the queries read, each narrowed to this
    // conversation. A query on a further table needs an entry there as well.
    const follow = this.#database.follow(
      {
        conversation: rowsAs(conversation, (row) =>
          SupportConversation.fromJson(parseJson(row.snapshot_json)),
        ),
        messages: rowsAs(messages, (row) => SupportMessage.fromJson(parseJson(row.snapshot_json))),
        pending: rowsAs(this.#pendingIn(conversationId), pendingFromRow),
      },
      {
        cached_support_conversations: ['conversation_id', conversationId],
        cached_support_messages: ['conversation_id', conversationId],
        support_outbox: ['conversation_id', conversationId],
      },
    );
    return (emit, fail) =>
      follow(({ conversation: [known], messages, pending }) => {
        // Nothing is emitted while no conversation is stored, so a follower must be ready to wait
        // for its first snapshot.
        if (!known) return;
        // The rows come newest first and one more than asked for. With 52 stored and a count of
        // 50, the query gives 52 down to 2. The slice drops 2, the reversal gives 3 to 52, and the
        // 51 rows show that there are earlier ones.
        emit({
          conversation: known,
          messages: messages.slice(0, count).reverse(),
          hasEarlier: messages.length > count,
          pending,
        });
      }, fail);
  }

  async addPending(conversationId: string, written: readonly SupportPendingMessage[]): Promise<void> {
    // The client id and the time get columns of their own, and a failure is dropped, as a new
    // message hasn't failed yet. The rest becomes the draft, which pendingFromRow puts together
    // again.
    const rows = written.map(({ clientMessageId, writtenAt, failure: _, ...draft }) => ({
      ...this.#key(conversationId),
      client_message_id: clientMessageId,
      draft_json: JSON.stringify(draft),
      written_at: writtenAt.getTime(),
      failure: null,
    }));
    await this.#account.write([this.#database.insertInto('support_outbox').values(rows)]);
  }

  /** What waits to be sent, in the order of writing. */
  async pending(conversationId: string): Promise<readonly SupportPendingMessage[]> {
    return (await this.#pendingIn(conversationId).execute()).map(pendingFromRow);
  }

  /** Whether a message is among those that have arrived. */
  async hasArrived(messageId: string): Promise<boolean> {
    const message = await this.#database
      .selectFrom('cached_support_messages')
      .select('message_id')
      .where('account_id', '=', this.#accountId)
      .where('message_id', '=', messageId)
      .executeTakeFirst();
    return message !== undefined;
  }

  /**
   * An arrow function in a field, like the two below, so that it can be handed on by itself and
   * still finds its store. The result is undefined both when nothing waits under this id and when
   * the waiting message has no attachment.
   */
  readonly mediaOf = async (clientMessageId: string): Promise<MessageMedia | undefined> => {
    const waiting = await this.#database
      .selectFrom('support_outbox')
      .selectAll()
      .where('account_id', '=', this.#accountId)
      .where('client_message_id', '=', clientMessageId)
      .executeTakeFirst();
    const { attachment, isOriginal, deaths } = waiting ? pendingFromRow(waiting) : {};
    if (!attachment) return undefined;
    const { mediaType: type, ...file } = attachment;
    return { type, ...file, isOriginal, deaths };
  };

  readonly replaceMedia = async (
    clientMessageId: string,
    { type: mediaType, isOriginal, deaths, ...file }: MessageMedia,
  ): Promise<boolean> => {
    // The inverse of the renaming in mediaOf. The draft is written anew from these three fields,
    // so nothing else of the old one is carried over.
    const draft = { attachment: { mediaType, ...file }, isOriginal, deaths };
    const [replaced = []] = await this.#account.write([
      this.#database
        .updateTable('support_outbox')
        .set({ draft_json: JSON.stringify(draft) })
        .where('account_id', '=', this.#accountId)
        .where('client_message_id', '=', clientMessageId)
        .returning('client_message_id'),
    ]);
    // False means that no such message waits any more, for instance because it was removed while
    // its media were being worked on.
    return replaced.length > 0;
  };

  /**
   * A draft without an attachment yields null for the path, which equals nothing, so text messages
   * never match.
   */
  readonly haveFile = async (path: string): Promise<boolean> => {
    const waiting = await this.#database
      .selectFrom('support_outbox')
      .select('client_message_id')
      .where('account_id', '=', this.#accountId)
      .where(sql<boolean>`draft_json ->> '$.attachment.path' = ${path}`)
      .executeTakeFirst();
    return waiting !== undefined;
  };

  /** Notes why a message wasn't sent; nothing, once it is tried again. Returns false if it was given up meanwhile. */
  async setFailure(clientMessageId: string, failure: string | null, lacksNetwork = false): Promise<boolean> {
    // Both columns are set each time, so a retry that passes null for the failure also resets
    // lacks_network to 0 by its default. The flag is stored as 0 or 1, and pendingFromRow compares
    // it with 1.
    const [changed = []] = await this.#account.write([
      this.#database
        .updateTable('support_outbox')
        .set({ failure, lacks_network: Number(lacksNetwork) })
        .where('account_id', '=', this.#accountId)
        .where('client_message_id', '=', clientMessageId)
        .returning('client_message_id'),
    ]);
    return changed.length > 0;
  }

  /** Returns the paths of its files. */
  async removePending(clientMessageId: string): Promise<readonly string[]> {
    // The path is returned by the deletion itself, since the draft can't be read once the row is
    // gone.
    const [removed = []] = await this.#account.write([
      this.#database
        .deleteFrom('support_outbox')
        .where('account_id', '=', this.#accountId)
        .where('client_message_id', '=', clientMessageId)
        .returning(sql<string | null>`draft_json ->> '$.attachment.path'`.as('path')),
    ]);
    // A message without a file has a null path and gives an empty list.
    return removed.flatMap(({ path }) => (path as string | null) ?? []);
  }

  /** The line that stands for the conversation in a list: the newer one of what is stored and what the backend says. */
  async inboxPreview(
    conversationId: string,
    serverSequence: number,
    serverText: string | undefined,
  ): Promise<string | undefined> {
    const cleared = (await this.syncState(conversationId))?.cleared_through_sequence ?? 0;
    // The coalesce matters for a location without the automatic field: the condition would
    // otherwise be null rather than true, and a position that somebody did send would be left out.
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
    // With nothing stored, the cleared mark stands in for the newest sequence. After clearing
    // through 3, a backend text at 3 is held back and the result is undefined, while one at 4 is
    // shown. On a tie the stored message wins: with 51 stored, the backend's text is used from 52
    // on.
    if (serverText !== undefined && (newest?.sequence ?? cleared) < serverSequence) return serverText;
    return newest?.content ?? undefined;
  }

  /** For a sign-out. How far the chat was read and cleared stays, so that nothing comes back with the next sign-in. */
  async clearAccount(): Promise<void> {
    const accountId = this.#accountId;
    // The update must come before the deletions, as it reads the highest stored sequence. That can
    // lie beyond the synced mark, because saveSent doesn't move it: synced 1 and a sent 3 make
    // both marks 3. Without stored messages the inner max is null, coalesce turns it into 0, and
    // the synced mark decides.
    await this.#account.write([
      sql`update support_chat_sync_states as state set (synced_sequence, cleared_through_sequence) = (
          select max(state.synced_sequence, coalesce(max(sequence), 0)), max(state.synced_sequence, coalesce(max(sequence), 0))
          from cached_support_messages
          where account_id = state.account_id and conversation_id = state.conversation_id
        )
        where account_id = ${accountId}`,
      this.#database.deleteFrom('support_outbox').where('account_id', '=', accountId),
      this.#database.deleteFrom('cached_support_messages').where('account_id', '=', accountId),
      this.#database.deleteFrom('cached_support_conversations').where('account_id', '=', accountId),
    ]);
  }

  /**
   * Reads and writes that depend on each other share one transaction, and an error undoes all its
   * writes. The callback must use the transaction it is given, not the database.
   */
  #change<Result>(carryOut: (transaction: Transaction<Tables>) => Promise<Result>) {
    return this.#account.change(() => this.#database.transaction().execute(carryOut));
  }

  /**
   * Used by both watchChat and pending, so that the order shown is also the order of sending.
   */
  #pendingIn(conversationId: string) {
    return this.#database
      .selectFrom('support_outbox')
      .selectAll()
      .where('account_id', '=', this.#accountId)
      .where('conversation_id', '=', conversationId)
      .orderBy('position');
  }

  /** The backend has them, however anybody learned of it. */
  async #forgetPending(
    transaction: Transaction<Tables>,
    messages: readonly { readonly clientMessageId?: string | undefined }[],
  ) {
    // Messages without a client id drop out here, and if none has one, there is nothing to delete.
    const ids = messages.flatMap(({ clientMessageId }) => clientMessageId ?? []);
    if (ids.length === 0) return;
    await transaction
      .deleteFrom('support_outbox')
      .where('account_id', '=', this.#accountId)
      .where('client_message_id', 'in', ids)
      .execute();
  }

  async #requireState(source: Queries, conversationId: string) {
    const state = await this.#syncStateIn(source, conversationId).executeTakeFirst();
    // Without marks nobody can tell which messages to keep. Thrown within a change, this stores
    // nothing of the page or message.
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

  /**
   * Only builds the query: open hands it to write, while saveSync executes it within its
   * transaction. The new updated_at also makes this the conversation that conversationId finds, as
   * long as no other is written later.
   */
  #saveConversation(target: Queries, conversationId: string, conversation: JsonObject) {
    return target.replaceInto('cached_support_conversations').values({
      ...this.#key(conversationId),
      snapshot_json: JSON.stringify(conversation),
      updated_at: Math.floor(Date.now() / 1000),
    });
  }

  async #saveMessages(target: Queries, conversationId: string, messages: readonly JsonObject[]) {
    // An insert needs at least one row, and a page may have none that are kept.
    if (messages.length === 0) return;
    const rows = messages.map((message) => {
      const { id, sequence } = SentMessage.fromJson(message);
      const snapshot_json = JSON.stringify(message);
      return { ...this.#key(conversationId), message_id: id, sequence, snapshot_json };
    });
    // Replaces instead of inserting, as the same message can come twice, first as the answer to
    // its sending and later in a fetched page.
    await target.replaceInto('cached_support_messages').values(rows).execute();
  }

  /**
   * Part of every inserted row, which ties it to the account. Queries that read, update or delete
   * must filter by account_id themselves.
   */
  #key(conversationId: string) {
    return { account_id: this.#accountId, conversation_id: conversationId };
  }
}

/**
 * What the database and a transaction have in common, so that the helpers work both inside and
 * outside of a change.
 */
type Queries = Pick<Transaction<Tables>, 'selectFrom' | 'insertInto' | 'replaceInto' | 'updateTable'>;
type FetchedMessage = ReturnType<typeof FetchedMessage.fromJson>;

function pendingFromRow({
  client_message_id,
  draft_json,
  written_at,
  failure,
  lacks_network,
}: Selectable<Tables['support_outbox']>): SupportPendingMessage {
  // The draft is spread first, so the columns win over fields of the same name in it. That matters
  // for failure and lacksNetwork, which setFailure changes in the columns alone.
  return {
    ...JSON.parse(draft_json),
    clientMessageId: client_message_id,
    writtenAt: new Date(written_at),
    failure: failure ?? undefined,
    lacksNetwork: lacks_network === 1,
  };
}

/**
 * All comparisons are strict, and the cleared mark overrules the rest. With read 5, latest 9 and
 * nothing cleared, message 10 is kept from anybody, 7 only from ADMIN, and 5 from nobody, since it
 * was already read.
 */
const isKept = ({ sequence, senderType }: FetchedMessage, state: SupportChatSyncState) =>
  sequence > state.cleared_through_sequence &&
  (sequence > state.live_after_sequence ||
    (senderType === 'ADMIN' && sequence > state.initial_read_sequence));
