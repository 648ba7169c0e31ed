import { sql } from 'kysely';
import { type AccountDatabase, secondsOf } from '#core/chat/account-database.ts';
import type { Files } from '#platform/files/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import type { ChosenMedia } from '../domain/conversation-repository.ts';
import { pathsIn } from './message-statements.ts';

/** The message that something chosen is to become. */
interface FutureMessage {
  readonly conversationId: string;
  readonly clientMessageId: string;
}

/** What an earlier run has kept. If it was killed before, the file is missing. */
export interface LeftMedia extends FutureMessage, Omit<ChosenMedia, 'file' | 'durationSeconds'> {
  readonly durationSeconds: number;
  readonly path: string;
}

const chosen = 'chosen:';
const chosenKey = ({ conversationId, clientMessageId }: FutureMessage) =>
  `${chosen}${conversationId}/${clientMessageId}/`;

/**
 * The files of an account's messages: those that wait to be sent, and those that were fetched. They lie in a folder of
 * the account's own; which one belongs to which message is in the database.
 */
export class ConversationMediaFileStore {
  readonly #account: AccountDatabase;
  readonly #files: Files;
  /** One after the other: the first is ready to be made smaller while the others are still being copied. */
  readonly #copies = new SerialQueue();

  constructor(account: AccountDatabase, files: Files) {
    this.#account = account;
    this.#files = files;
  }

  /** Keeps a file that is to be sent. One that nobody else needs is moved instead of copied. */
  async cacheOutgoing(clientMessageId: string, source: string, { owned = false } = {}): Promise<string> {
    const name = `outgoing_${safeName(clientMessageId)}${extensionOf(source) || '.media'}`;
    return this.#keep(`outgoing:${clientMessageId}`, name, (path) => this.#take(source, path, owned));
  }

  /** The picture that stands for a video until it is played. */
  async cacheOutgoingThumbnail(clientMessageId: string, source: string): Promise<string> {
    const name = `outgoing_thumbnail_${safeName(clientMessageId)}.jpg`;
    return this.#keep(`outgoing-thumbnail:${clientMessageId}`, name, (path) =>
      this.#take(source, path, false),
    );
  }

  /** Has a message's file written to a path, and keeps it. */
  cacheDownloadedMessageUsing(
    messageId: string,
    extension: string | undefined,
    write: (path: string) => Promise<unknown>,
  ): Promise<string> {
    const suffix = extension?.replace(/[^A-Za-z0-9]/g, '') || 'media';
    return this.#keep(`message:${messageId}`, `message_${safeName(messageId)}.${suffix}`, write);
  }

  cacheDownloadedThumbnail(messageId: string, bytes: Uint8Array<ArrayBuffer>): Promise<string> {
    return this.#keep(`thumbnail:${messageId}`, `thumbnail_${safeName(messageId)}.jpg`, (path) =>
      this.#files.write(path, bytes),
    );
  }

  /** Puts what is really sent in the place of the file that it was made from. */
  async cacheOutgoingBytes(
    clientMessageId: string,
    path: string,
    bytes: Uint8Array<ArrayBuffer>,
  ): Promise<void> {
    const name = path.slice(path.lastIndexOf('/') + 1);
    await this.#keep(`outgoing:${clientMessageId}`, name, (target) => this.#files.write(target, bytes));
  }

  /** Keeps something as it was chosen, until it can be sent. */
  async keepChosen(
    message: FutureMessage,
    { type, file, durationSeconds = 0 }: ChosenMedia,
  ): Promise<string> {
    const name = `chosen_${safeName(message.clientMessageId)}${extensionOf(file.name)}`;
    const key = `${chosenKey(message)}${type}/${durationSeconds}`;
    // Copying takes a while. Should the app be killed before, the person learns of it.
    await this.#note(key, this.#pathOf(name), 0);
    return this.#copies.run(() => this.#keep(key, name, (path) => this.#files.write(path, file)));
  }

  /** In the order in which they were chosen. */
  async chosen(): Promise<readonly LeftMedia[]> {
    const { accountId, database } = this.#account;
    const rows = await database
      .selectFrom('cached_conversation_media')
      .select(['cache_key', 'file_path'])
      .where('account_id', '=', accountId)
      .where('cache_key', 'like', `${chosen}%`)
      .orderBy('cache_key')
      .execute();
    return rows.map(({ cache_key, file_path }) => {
      const [conversationId = '', clientMessageId = '', type, seconds] = cache_key
        .slice(chosen.length)
        .split('/');
      return {
        conversationId,
        clientMessageId,
        type: type as ChosenMedia['type'],
        durationSeconds: Number(seconds),
        path: file_path,
      };
    });
  }

  /** Returns the file, which nobody removes otherwise. */
  async forgetChosen(message: FutureMessage): Promise<readonly string[]> {
    const [rows] = await this.#account.write([
      sql`delete from cached_conversation_media
        where account_id = ${this.#account.accountId}
          and instr(cache_key, ${chosenKey(message)}) = 1
        returning file_path`,
    ]);
    return pathsIn(rows);
  }

  outgoingPath = (clientMessageId: string) => this.#find(`outgoing:${clientMessageId}`);
  messagePath = (messageId: string) => this.#find(`message:${messageId}`);

  async readThumbnail(messageId: string): Promise<Uint8Array<ArrayBuffer> | undefined> {
    const path = await this.#find(`thumbnail:${messageId}`);
    const file = path && (await this.#files.read(path).catch(() => undefined));
    return file ? new Uint8Array(await file.arrayBuffer()) : undefined;
  }

  /** What can't be removed now goes with the account. */
  async deleteFilePaths(paths: readonly string[]): Promise<void> {
    await Promise.allSettled(paths.map((path) => this.#files.remove(path)));
  }

  async #take(source: string, path: string, owned: boolean): Promise<void> {
    if (source === path) return;
    if (owned) return this.#files.move(source, path);
    const file = await this.#files.read(source);
    if (file) await this.#files.write(path, file);
  }

  /** A file appears under its path only when it is whole. */
  async #keep(key: string, name: string, write: (path: string) => Promise<unknown>): Promise<string> {
    const path = this.#pathOf(name);
    await write(path);
    const size = await this.#files.size(path);
    if (!size) throw new Error('媒体缓存文件为空');
    try {
      await this.#note(key, path, size);
    } catch (error) {
      // The sign-out has removed the folder already.
      if (this.#account.isClosed) await this.deleteFilePaths([path]);
      throw error;
    }
    return path;
  }

  #pathOf(name: string) {
    return `${folderOf(this.#account.accountId)}/${name}`;
  }

  #note(key: string, path: string, size: number) {
    const { accountId } = this.#account;
    return this.#account.write([
      sql`replace into cached_conversation_media values (${accountId}, ${key}, ${path}, ${size}, ${secondsOf(new Date())})`,
    ]);
  }

  /** Forgets a file that isn't what it was any more. */
  async #find(key: string): Promise<string | undefined> {
    const { accountId, database } = this.#account;
    const known = await database
      .selectFrom('cached_conversation_media')
      .select(['file_path', 'file_size_bytes'])
      .where('account_id', '=', accountId)
      .where('cache_key', '=', key)
      .executeTakeFirst();
    if (!known) return undefined;
    const isWhole = (await this.#files.size(known.file_path)) === known.file_size_bytes;
    const row = sql`account_id = ${accountId} and cache_key = ${key}`;
    await this.#account.write([
      isWhole
        ? sql`update cached_conversation_media set last_accessed_at = ${secondsOf(new Date())} where ${row}`
        : sql`delete from cached_conversation_media where ${row}`,
    ]);
    return isWhole ? known.file_path : undefined;
  }
}

/** Where the files of an account lie; it can be removed as a whole. */
export const folderOf = (accountId: string) => `conversation-outbox/${safeName(accountId)}`;

const safeName = (id: string) => id.replace(/[^A-Za-z0-9_-]/g, '_');

/** With its dot; nothing for a name that only begins with one. */
function extensionOf(path: string) {
  const name = path.slice(path.lastIndexOf('/') + 1);
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(dot).replace(/[^A-Za-z0-9.]/g, '') : '';
}
