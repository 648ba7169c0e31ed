import type { SupportAttachment, SupportMessage } from '#api/support-chat-models.ts';
import { ChosenFiles, type ChosenMedia } from '#core/media/chosen-media.ts';
import { type Files, files } from '#platform/files/index.ts';
import { lookupTable } from '#runtime/lookup-table.ts';

const extensions = lookupTable({
  'video/mp4': '.mp4',
  'video/webm': '.webm',
  'video/quicktime': '.mov',
  'audio/mp4': '.m4a',
  'audio/ogg': '.ogg',
  'audio/wav': '.wav',
  'audio/webm': '.webm',
});

const safeName = (text: string) => text.replace(/[^\w-]/g, '_');

/** The files of an account's support chat: those that wait to be sent, and those of its messages. */
export class SupportFiles {
  readonly #folder: string;
  readonly #files: Files;
  /** False once the sign-out has removed the account's files. */
  readonly #mayKeep: () => boolean;
  /** What was chosen, and isn't ready to be sent. */
  readonly chosen: ChosenFiles;

  constructor(accountId: string, files: Files, mayKeep: () => boolean) {
    this.#folder = folderOf(accountId);
    this.#files = files;
    this.#mayKeep = mayKeep;
    this.chosen = new ChosenFiles(files, mayKeep);
  }

  /** Where a message's file lies once it is on this device. */
  pathOf(conversationId: string, { id, payload }: SupportMessage, thumbnail = false): string {
    const extension = thumbnail ? '' : (extensions[String(payload?.mimeType)] ?? '');
    const name = safeName(`${conversationId}-${id}-${thumbnail ? 'thumbnail' : 'file'}`);
    return `${this.#folder}/messages/${name}${extension}`;
  }

  has = async (path: string) => ((await this.#files.size(path)) ?? 0) > 0;

  /** Keeps what a message was made with, as it was chosen: from then on it outlives the app. */
  take(clientMessageId: string, media: ChosenMedia): SupportAttachment {
    const { type: mediaType, file, durationSeconds } = media;
    const path = `${this.#outbox}/${safeName(clientMessageId)}${/\.\w+$/.exec(file.name)?.[0] ?? ''}`;
    this.chosen.keep(path, media);
    return { mediaType, path, ...(durationSeconds !== undefined && { durationSeconds }) };
  }

  /** Puts a picture that was made smaller in the place of the one that was chosen. */
  async replace({ path }: SupportAttachment, smaller: string): Promise<void> {
    await this.#keep(path, this.#files.move(smaller, path));
    await this.chosen.forget(path);
  }

  /** The picture that stands for a video lies beside it. */
  async takeCover({ path }: SupportAttachment, cover: string): Promise<string> {
    const target = `${path}-cover.jpg`;
    await this.#keep(target, this.#files.move(cover, target));
    await this.chosen.forget(path);
    return target;
  }

  /** What was sent is the message's own file now, and needs no download. */
  async adopt(conversationId: string, message: SupportMessage, attachment: SupportAttachment): Promise<void> {
    const { mediaType, path, thumbnailPath } = attachment;
    const target = this.pathOf(conversationId, message);
    if (mediaType === 'VIDEO') {
      await this.#keep(target, this.#files.move(path, target));
      const cover = this.pathOf(conversationId, message, true);
      if (thumbnailPath) await this.#keep(cover, this.#files.move(thumbnailPath, cover));
      return;
    }
    // Somebody may be opening it right now, so the small ones stay until the next sweep.
    const file = await this.#files.read(path);
    if (file) await this.#keep(target, this.#files.write(target, file));
  }

  /** Removes files of messages that nobody sends any more. */
  async sweep(waiting: readonly SupportAttachment[]): Promise<void> {
    const needed = new Set(waiting.flatMap(({ path, thumbnailPath }) => [path, thumbnailPath]));
    for (const { path } of await this.#files.list(this.#outbox)) {
      if (!needed.has(path)) await this.#files.remove(path);
    }
  }

  /** For what may end after the sign-out has removed the account's files. */
  async #keep(target: string, writing: Promise<void>): Promise<void> {
    await writing;
    if (!this.#mayKeep()) await this.#files.remove(target);
  }

  get #outbox() {
    return `${this.#folder}/outbox`;
  }
}

const folderOf = (accountId: string) => `support-chat/${safeName(accountId)}`;

export const removeSupportFilesOf = (accountId: string) => files.remove(folderOf(accountId));
