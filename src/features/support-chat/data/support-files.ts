import type { SupportAttachment, SupportMessage } from '#api/support-chat-models.ts';
import { keepIfWanted } from '#core/media/keep-if-wanted.ts';
import type { Files } from '#platform/files/index.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import type { SupportChatLocalStore } from './support-chat-local-store.ts';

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

/** The files of messages that have arrived in an account's support chat. */
export class SupportFiles {
  readonly #folder: string;
  readonly #files: Files;
  readonly #messages: Pick<SupportChatLocalStore, 'hasArrived'>;

  constructor(accountId: string, files: Files, messages: Pick<SupportChatLocalStore, 'hasArrived'>) {
    this.#folder = folderOf(accountId);
    this.#files = files;
    this.#messages = messages;
  }

  /** Where a message's file lies once it is on this device. */
  pathOf(conversationId: string, { id, payload }: SupportMessage, thumbnail = false): string {
    const extension = thumbnail ? '' : (extensions[String(payload?.mimeType)] ?? '');
    const name = safeName(`${conversationId}-${id}-${thumbnail ? 'thumbnail' : 'file'}`);
    return `${this.#folder}/messages/${name}${extension}`;
  }

  has = async (path: string) => ((await this.#files.size(path)) ?? 0) > 0;

  /** To be called with the writing of a message's file. A sign-out may remove the message meanwhile. */
  keep({ id }: SupportMessage, target: string, writing: Promise<unknown>): Promise<void> {
    return keepIfWanted(
      writing,
      () => this.#messages.hasArrived(id),
      () => this.#files.remove(target),
    );
  }

  /** What was sent is the message's own file now, and needs no download. */
  async adopt(conversationId: string, message: SupportMessage, attachment: SupportAttachment): Promise<void> {
    const { mediaType, path, thumbnailPath } = attachment;
    const target = this.pathOf(conversationId, message);
    if (mediaType === 'VIDEO') {
      await this.keep(message, target, this.#files.move(path, target));
      const cover = this.pathOf(conversationId, message, true);
      if (thumbnailPath) await this.keep(message, cover, this.#files.move(thumbnailPath, cover));
      return;
    }
    // Somebody may be opening it right now, so the small ones stay in the outbox until the next start.
    const file = await this.#files.read(path);
    if (file) await this.keep(message, target, this.#files.write(target, file));
  }
}

export const folderOf = (accountId: string) => `support-chat/${safeName(accountId)}`;
