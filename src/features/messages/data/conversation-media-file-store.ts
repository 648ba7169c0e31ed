import { sql } from 'kysely';
import { type AccountDatabase, secondsOf } from '#core/chat/account-database.ts';
import { keepIfWanted } from '#core/media/keep-if-wanted.ts';
import type { Files } from '#platform/files/index.ts';

/**
 * What was fetched of an account's messages. It lies in a folder of the account's own; which file belongs to which
 * message is in the database.
 */
export class ConversationMediaFileStore {
  readonly #account: AccountDatabase;
  readonly #files: Files;

  constructor(account: AccountDatabase, files: Files) {
    this.#account = account;
    this.#files = files;
  }

  /** Has a message's file written to a path, and keeps it. */
  cacheDownloadedMessageUsing(
    messageId: string,
    extension: string | undefined,
    write: (path: string) => Promise<unknown>,
  ): Promise<string> {
    const suffix = extension?.replace(/[^A-Za-z0-9]/g, '') || 'media';
    return this.#keep('message', messageId, suffix, write);
  }

  cacheDownloadedThumbnail(messageId: string, bytes: Uint8Array<ArrayBuffer>): Promise<string> {
    return this.#keep('thumbnail', messageId, 'jpg', (path) => this.#files.write(path, bytes));
  }

  messagePath = (messageId: string) => this.#find(`message:${messageId}`);

  async readThumbnail(messageId: string): Promise<Uint8Array<ArrayBuffer> | undefined> {
    const path = await this.#find(`thumbnail:${messageId}`);
    const file = path && (await this.#files.read(path).catch(() => undefined));
    return file ? new Uint8Array(await file.arrayBuffer()) : undefined;
  }

  /** A file appears under its path only when it is whole. */
  async #keep(
    kind: 'message' | 'thumbnail',
    messageId: string,
    extension: string,
    write: (path: string) => Promise<unknown>,
  ): Promise<string> {
    const path = `${folderOf(this.#account.accountId)}/${kind}_${safeName(messageId)}.${extension}`;
    await keepIfWanted(
      write(path),
      () => this.#note(`${kind}:${messageId}`, messageId, path),
      () => this.#files.remove(path),
    );
    return path;
  }

  /** Returns false if the message was removed while its file was fetched. */
  async #note(key: string, messageId: string, path: string): Promise<boolean> {
    const size = await this.#files.size(path);
    if (!size) throw new Error('媒体缓存文件为空');
    const { accountId } = this.#account;
    const [noted = []] = await this.#account.write([
      sql`replace into cached_conversation_media
        select ${accountId}, ${key}, ${path}, ${size}, ${secondsOf(new Date())} from cached_messages
        where account_id = ${accountId} and message_id = ${messageId} and conversation_id != ''
        returning cache_key`,
    ]);
    return noted.length > 0;
  }

  /** Nothing for a file that isn't what it was any more. */
  async #find(key: string): Promise<string | undefined> {
    const { accountId, database } = this.#account;
    const known = await database
      .selectFrom('cached_conversation_media')
      .select(['file_path', 'file_size_bytes'])
      .where('account_id', '=', accountId)
      .where('cache_key', '=', key)
      .executeTakeFirst();
    const isWhole = known && (await this.#files.size(known.file_path)) === known.file_size_bytes;
    return isWhole ? known.file_path : undefined;
  }
}

/** Where the files of an account lie; it can be removed as a whole. */
export const folderOf = (accountId: string) => `conversation-outbox/${safeName(accountId)}`;

const safeName = (id: string) => id.replace(/[^A-Za-z0-9_-]/g, '_');
