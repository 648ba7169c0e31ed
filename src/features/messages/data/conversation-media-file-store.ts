import { sql } from 'kysely';
import { type AccountDatabase, secondsOf } from '#core/chat/account-database.ts';
import { ChosenFiles, type ChosenMedia } from '#core/media/chosen-media.ts';
import type { Files } from '#platform/files/index.ts';
import { pathsIn } from './message-statements.ts';

/**
 * The files of an account's messages: those that wait to be sent, and those that were fetched. They lie in a folder of
 * the account's own; which one belongs to which message is in the database.
 */
export class ConversationMediaFileStore {
  readonly #account: AccountDatabase;
  readonly #files: Files;
  /** What was chosen, and isn't ready to be sent. */
  readonly chosen: ChosenFiles;

  constructor(account: AccountDatabase, files: Files) {
    this.#account = account;
    this.#files = files;
    this.chosen = new ChosenFiles(files, () => !account.isClosed);
  }

  /** Keeps something as it was chosen, and returns at once where it will lie. */
  takeChosen(clientMessageId: string, media: ChosenMedia): string {
    const extension = extensionOf(media.file.name) || '.media';
    const path = this.#pathOf(`outgoing_${safeName(clientMessageId)}${extension}`);
    this.chosen.keep(path, media);
    return path;
  }

  /**
   * The file of a message is ready to be sent. `write` puts what was made of it in its place, so that it stays at the
   * same path from the choice on.
   */
  async cacheOutgoing(
    clientMessageId: string,
    path: string,
    write: (path: string) => Promise<void> = async () => {},
  ): Promise<void> {
    await this.#keep(`outgoing:${clientMessageId}`, path.slice(path.lastIndexOf('/') + 1), write);
    await this.chosen.forget(path);
  }

  /** The picture that stands for a video until it is played. Nobody else needs it. */
  cacheOutgoingThumbnail(clientMessageId: string, source: string): Promise<string> {
    const name = `outgoing_thumbnail_${safeName(clientMessageId)}.jpg`;
    return this.#keep(`outgoing-thumbnail:${clientMessageId}`, name, (path) =>
      this.#files.move(source, path),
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

  /** Removes what was made ready for a message that is gone. */
  async removeOutgoing(clientMessageId: string): Promise<void> {
    const [rows] = await this.#account.write([
      sql`delete from cached_conversation_media
        where account_id = ${this.#account.accountId}
          and cache_key in (${`outgoing:${clientMessageId}`}, ${`outgoing-thumbnail:${clientMessageId}`})
        returning file_path`,
    ]);
    await this.deleteFilePaths(pathsIn(rows));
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
    await Promise.allSettled(
      paths.map(async (path) => {
        await this.chosen.forget(path);
        await this.#files.remove(path);
      }),
    );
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
