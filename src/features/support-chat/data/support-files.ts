import type { SupportAttachment, SupportMessage } from '#api/support-chat-models.ts';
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

  constructor(accountId: string, files: Files) {
    this.#folder = folderOf(accountId);
    this.#files = files;
  }

  /** Where a message's file lies once it is on this device. */
  pathOf(conversationId: string, { id, payload }: SupportMessage, thumbnail = false): string {
    const extension = thumbnail ? '' : (extensions[String(payload?.mimeType)] ?? '');
    const name = safeName(`${conversationId}-${id}-${thumbnail ? 'thumbnail' : 'file'}`);
    return `${this.#folder}/messages/${name}${extension}`;
  }

  has = async (path: string) => ((await this.#files.size(path)) ?? 0) > 0;

  /** Takes the files of a message that is about to be sent: from then on they outlive the app. */
  async take(clientMessageId: string, attachment: SupportAttachment): Promise<SupportAttachment> {
    const { path, thumbnailPath } = attachment;
    const target = `${this.#outbox}/${safeName(clientMessageId)}`;
    const extension = /\.\w+$/.exec(path)?.[0] ?? '';
    await this.#files.move(path, target + extension);
    if (thumbnailPath) await this.#files.move(thumbnailPath, `${target}-cover.jpg`);
    return {
      ...attachment,
      path: target + extension,
      ...(thumbnailPath && { thumbnailPath: `${target}-cover.jpg` }),
    };
  }

  /** What was sent is the message's own file now, and needs no download. */
  async adopt(conversationId: string, message: SupportMessage, attachment: SupportAttachment): Promise<void> {
    const { mediaType, path, thumbnailPath } = attachment;
    const target = this.pathOf(conversationId, message);
    if (mediaType === 'VIDEO') {
      await this.#files.move(path, target);
      if (thumbnailPath) await this.#files.move(thumbnailPath, this.pathOf(conversationId, message, true));
      return;
    }
    // Somebody may be opening it right now, so the small ones stay until the next sweep.
    const file = await this.#files.read(path);
    if (file) await this.#files.write(target, file);
  }

  /** Removes files of messages that nobody sends any more. */
  async sweep(waiting: readonly SupportAttachment[]): Promise<void> {
    const needed = new Set(waiting.flatMap(({ path, thumbnailPath }) => [path, thumbnailPath]));
    for (const { path } of await this.#files.list(this.#outbox)) {
      if (!needed.has(path)) await this.#files.remove(path);
    }
  }

  get #outbox() {
    return `${this.#folder}/outbox`;
  }
}

const folderOf = (accountId: string) => `support-chat/${safeName(accountId)}`;

export const removeSupportFilesOf = (accountId: string) => files.remove(folderOf(accountId));
