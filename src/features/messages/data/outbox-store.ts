import { type Selectable, sql } from 'kysely';
import { ServerClock } from '#api/client/server-clock.ts';
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import type { JsonObject } from '#api/json/index.ts';
import { type AccountDatabase, secondsOf } from '#core/chat/account-database.ts';
import type { ConversationTables, OutgoingJobState } from '#core/chat/conversation-database.ts';
import type { ChosenMedia } from '#core/media/chosen-media.ts';
import type { MediaMessages, MessageMedia } from '#core/media/media-outbox.ts';
import { localId } from '../domain/local-id.ts';
import { firstPendingPosition, messageFromRow } from './message-row.ts';
import { removedId, showNewest } from './message-statements.ts';

/** Everything that it takes to send a message. */
export interface OutgoingMessage {
  readonly clientMessageId: string;
  readonly conversationId: string;
  readonly type: string;
  /** What the list of conversations shows of it. */
  readonly content: string;
  readonly payload?: JsonObject | undefined;
  readonly localMediaPath?: string | undefined;
  readonly thumbnailPath?: string | undefined;
}

export type OutgoingJob = Selectable<ConversationTables['outgoing_message_jobs']>;

/** How a job stands, and what its message shows of it. */
export interface JobProgress {
  readonly state: OutgoingJobState;
  readonly deliveryState: 'QUEUED' | 'UPLOADING' | 'SENDING' | 'FAILED';
  readonly failureMessage?: string | undefined;
  readonly error?: string | undefined;
  readonly lacksNetwork?: boolean;
  /** After a failure, and only then. */
  readonly retryAfterMs?: number | undefined;
}

/** Longer than any pause between two tries: the clock has been turned back since. */
const longestPauseSeconds = 300;

/** Who has written a message, as long as none has told the account's name. */
const unnamed = '我';

/** Messages that wait to be sent: each is a row that the chat shows, and a job that says how to send it. */
export class OutboxStore implements MediaMessages {
  readonly #account: AccountDatabase;

  constructor(account: AccountDatabase) {
    this.#account = account;
  }

  /** Stores messages and their jobs, all or none. One that has failed before is stored anew, at the end. */
  async add(...messages: readonly OutgoingMessage[]): Promise<readonly ConversationMessageModel[]> {
    const results = await this.#account.write(messages.flatMap((message) => this.#adding(message)));
    return results.filter((rows) => rows.length > 0).map(([stored]) => messageFromRow(stored as never));
  }

  /** Only one of the statements returns anything: the message as it is stored. */
  #adding(message: OutgoingMessage) {
    const { accountId } = this.#account;
    const { clientMessageId, conversationId, type, content, localMediaPath, thumbnailPath } = message;
    const id = localId(clientMessageId);
    const payload = message.payload ? JSON.stringify(message.payload) : null;
    const now = secondsOf(new Date());
    // The backend will date it by its own clock, and the two must not jump in the list then.
    const createdAt = secondsOf(ServerClock.instance.now());
    const ownMessage = sql`from cached_messages
      where account_id = ${accountId} and sender_id = ${accountId} and sender_display_name != ${unnamed}`;
    return [
      sql`delete from cached_messages
        where account_id = ${accountId} and message_id in (${id}, ${removedId(clientMessageId)})`,
      sql`insert into cached_messages (
          account_id, message_id, conversation_id, position, sender_id, sender_display_name, sender_avatar_url,
          sender_is_worker, message_type, content, payload_json, client_message_id, created_at, delivery_state,
          local_media_path
        )
        select ${accountId}, ${id}, ${conversationId},
          max(${firstPendingPosition}, coalesce((
            select max(position) from cached_messages
            where account_id = ${accountId} and conversation_id = ${conversationId}
          ), 0)) + 1,
          ${accountId}, coalesce(sender_display_name, ${unnamed}), sender_avatar_url, coalesce(sender_is_worker, 0),
          ${type}, ${content}, ${payload}, ${clientMessageId}, ${createdAt}, 'QUEUED', ${localMediaPath ?? null}
        from (select 1)
        left join (
          select * from (
            select sender_display_name, sender_avatar_url, sender_is_worker ${ownMessage}
            and conversation_id = ${conversationId} order by position desc limit 1
          )
          union all
          select sender_display_name, sender_avatar_url, sender_is_worker ${ownMessage}
          limit 1
        ) on true
        returning *`,
      sql`insert into outgoing_message_jobs (
          account_id, client_message_id, conversation_id, position, message_type, content, payload_json,
          local_media_path, thumbnail_path, next_attempt_at, created_at, updated_at, written_after
        )
        select ${accountId}, ${clientMessageId}, ${conversationId}, position, ${type}, ${content}, ${payload},
          ${localMediaPath ?? null}, ${thumbnailPath ?? null}, ${now}, ${now}, ${now},
          max(
            coalesce((
              select latest_sequence from cached_conversations
              where account_id = ${accountId} and conversation_id = ${conversationId}
            ), 0),
            coalesce((
              select cast(max(position) as integer) from cached_messages
              where account_id = ${accountId} and conversation_id = ${conversationId}
                and position < ${firstPendingPosition}
            ), 0)
          )
        from cached_messages where account_id = ${accountId} and message_id = ${id}
        on conflict do update
        set conversation_id = excluded.conversation_id, position = excluded.position,
          message_type = excluded.message_type, content = excluded.content, payload_json = excluded.payload_json,
          local_media_path = excluded.local_media_path, thumbnail_path = excluded.thumbnail_path,
          state = 'QUEUED', upload_id = null, last_error = null, next_attempt_at = excluded.next_attempt_at,
          created_at = excluded.created_at, updated_at = excluded.updated_at,
          written_after = excluded.written_after`,
      sql`update cached_conversations
        set last_message_preview = ${content}, last_message_at = ${createdAt}, updated_at = ${createdAt}
        where account_id = ${accountId} and conversation_id = ${conversationId}`,
    ];
  }

  /**
   * The next job of each conversation, the oldest first. Those behind it wait, so that messages arrive in order; only the
   * given ones hold up nobody.
   */
  async readyOutgoingJobs(passedIds: readonly string[] = []): Promise<readonly OutgoingJob[]> {
    const { accountId, database } = this.#account;
    return database
      .selectFrom('outgoing_message_jobs as job')
      .selectAll()
      .where('account_id', '=', accountId)
      .where('position', '=', (query) =>
        query
          .selectFrom('outgoing_message_jobs as first')
          .select(({ fn }) => fn.min('first.position').as('position'))
          .where('first.account_id', '=', accountId)
          .whereRef('first.conversation_id', '=', 'job.conversation_id')
          .where('first.state', '!=', 'FAILED')
          .where('first.client_message_id', 'not in', passedIds),
      )
      .where('state', '!=', 'FAILED')
      .orderBy('created_at')
      .execute();
  }

  /** Everything that hasn't arrived, in the order of writing. */
  async all(): Promise<readonly OutgoingMessage[]> {
    const { accountId, database } = this.#account;
    const jobs = await database
      .selectFrom('outgoing_message_jobs')
      .selectAll()
      .where('account_id', '=', accountId)
      .orderBy('conversation_id')
      .orderBy('position')
      .execute();
    return jobs.map((job) => ({
      clientMessageId: job.client_message_id,
      conversationId: job.conversation_id,
      type: job.message_type,
      content: job.content,
      payload: payloadOf(job),
      localMediaPath: job.local_media_path ?? undefined,
      thumbnailPath: job.thumbnail_path ?? undefined,
    }));
  }

  async find(clientMessageId: string): Promise<OutgoingJob | undefined> {
    const { accountId, database } = this.#account;
    return database
      .selectFrom('outgoing_message_jobs')
      .selectAll()
      .where('account_id', '=', accountId)
      .where('client_message_id', '=', clientMessageId)
      .executeTakeFirst();
  }

  /** Whether it waits to be sent, has arrived, or was removed a moment ago. */
  async isKnown({
    clientMessageId,
    conversationId,
  }: Pick<OutgoingMessage, 'clientMessageId' | 'conversationId'>): Promise<boolean> {
    if (await this.find(clientMessageId)) return true;
    const { accountId, database } = this.#account;
    const arrived = await database
      .selectFrom('cached_messages')
      .select('message_id')
      .where('account_id', '=', accountId)
      .where('conversation_id', 'in', [conversationId, ''])
      .where('client_message_id', '=', clientMessageId)
      .where('sender_id', '=', accountId)
      .executeTakeFirst();
    return arrived !== undefined;
  }

  /** The messages that were removed, and of which only their ids are left. */
  async removed(): Promise<readonly string[]> {
    const { accountId, database } = this.#account;
    const rows = await database
      .selectFrom('cached_messages')
      .select('message_id')
      .where('account_id', '=', accountId)
      .where('conversation_id', '=', '')
      .where('delivery_state', '=', 'REMOVED')
      .execute();
    return rows.map(({ message_id }) => message_id);
  }

  async forgetRemoved(messageIds: readonly string[]): Promise<void> {
    await this.#account.write([
      sql`delete from cached_messages where account_id = ${this.#account.accountId}
        and message_id in (select value from json_each(${JSON.stringify(messageIds)}))`,
    ]);
  }

  /** Notes how it goes on with a job. Returns whether there still is one. */
  async updateOutgoingJob(clientMessageId: string, progress: JobProgress): Promise<boolean> {
    const { accountId } = this.#account;
    const { state, deliveryState, failureMessage, error, lacksNetwork = false, retryAfterMs } = progress;
    const now = Date.now();
    const [updated = []] = await this.#account.write([
      sql`update outgoing_message_jobs
        set state = ${state}, last_error = ${error ?? null}, lacks_network = ${Number(lacksNetwork)},
          updated_at = ${secondsOf(new Date(now))},
          next_attempt_at = ${Math.ceil((now + (retryAfterMs ?? 0)) / 1000)},
          attempt_count = attempt_count + ${error === undefined ? 0 : 1}
        where account_id = ${accountId} and client_message_id = ${clientMessageId}
        returning client_message_id`,
      sql`update cached_messages
        set delivery_state = ${deliveryState}, failure_message = ${failureMessage ?? null}
        where account_id = ${accountId} and message_id = ${localId(clientMessageId)}`,
      ...(state === 'FAILED' ? this.#puttingInPlace(clientMessageId) : []),
    ]);
    return updated.length > 0;
  }

  /** What was refused doesn't wait below everything newer any more: it stands where it was written. */
  #puttingInPlace(clientMessageId: string) {
    const { accountId } = this.#account;
    const job = sql`outgoing_message_jobs
      where account_id = ${accountId} and client_message_id = ${clientMessageId}`;
    return [
      // A fraction keeps it above the next sequence, and behind what was refused there before.
      sql`update outgoing_message_jobs
        set position = 0.001 + coalesce((
          select max(position) from cached_messages
          where account_id = ${accountId} and conversation_id = outgoing_message_jobs.conversation_id
            and position >= written_after and position < written_after + 1
        ), written_after)
        where account_id = ${accountId} and client_message_id = ${clientMessageId}`,
      sql`update cached_messages set position = (select position from ${job})
        where account_id = ${accountId} and message_id = ${localId(clientMessageId)}`,
      showNewest(accountId, sql`(select conversation_id from ${job})`),
    ];
  }

  readonly mediaOf = async (clientMessageId: string): Promise<MessageMedia | undefined> => {
    const job = await this.find(clientMessageId);
    if (!job?.local_media_path) return undefined;
    const { isOriginal, deaths, durationSeconds, ...description } = payloadOf(job) ?? {};
    return {
      type: job.message_type as ChosenMedia['type'],
      path: job.local_media_path,
      thumbnailPath: job.thumbnail_path ?? undefined,
      durationSeconds: Number(durationSeconds) || undefined,
      description,
      isOriginal: isOriginal === true,
      deaths: Number(deaths ?? 0),
    };
  };

  readonly replaceMedia = async (clientMessageId: string, media: MessageMedia): Promise<boolean> => {
    const { accountId } = this.#account;
    const { description, isOriginal, deaths, durationSeconds, thumbnailPath } = media;
    const payload = JSON.stringify({ ...description, isOriginal, deaths, durationSeconds });
    const [replaced = []] = await this.#account.write([
      sql`update outgoing_message_jobs set payload_json = ${payload}, thumbnail_path = ${thumbnailPath ?? null}
        where account_id = ${accountId} and client_message_id = ${clientMessageId}
        returning client_message_id`,
      sql`update cached_messages set payload_json = ${payload}
        where account_id = ${accountId} and message_id = ${localId(clientMessageId)}`,
    ]);
    return replaced.length > 0;
  };

  /** What waits is asked first, and then the newest messages: no index knows their files. */
  readonly haveFile = async (path: string): Promise<boolean> => {
    const { accountId, database } = this.#account;
    const isOwner = sql`account_id = ${accountId} and local_media_path = ${path}`;
    const { rows } = await sql`
      select 1 from outgoing_message_jobs where ${isOwner}
      union all
      select 1 from (select 1 from cached_messages not indexed where ${isOwner} order by rowid desc limit 1)
      limit 1`.execute(database);
    return rows.length > 0;
  };

  async noteUpload(clientMessageId: string, uploadId: string): Promise<void> {
    const { accountId } = this.#account;
    await this.#account.write([
      sql`update outgoing_message_jobs set upload_id = ${uploadId}
        where account_id = ${accountId} and client_message_id = ${clientMessageId}`,
    ]);
  }

  /** There is a network again: what only waited for that needn't wait any longer. */
  async hurry(): Promise<void> {
    const { accountId } = this.#account;
    await this.#account.write([
      sql`update outgoing_message_jobs set next_attempt_at = 0
        where account_id = ${accountId} and state = 'RETRY_WAIT' and lacks_network = 1`,
    ]);
  }
}

export const payloadOf = ({ payload_json }: OutgoingJob): JsonObject | undefined =>
  payload_json === null ? undefined : JSON.parse(payload_json);

/** How long a job still has to wait. */
export function pauseBefore({ next_attempt_at }: OutgoingJob): number {
  const pauseMs = next_attempt_at * 1000 - Date.now();
  return pauseMs > longestPauseSeconds * 1000 ? 0 : Math.max(pauseMs, 0);
}
