import type { ConversationMessageModel } from '#api/conversations-models.ts';
import type { DownloadProgress } from '#api/endpoint.ts';
import { StateError } from '#core/errors/state-error.ts';
import { videoCover } from '#core/media/video-cover.ts';
import { files } from '#platform/files/index.ts';
import { KeyedFlight } from '#runtime/async/keyed-flight.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { family, type Providers, provider } from '#runtime/providers/index.ts';
import { chatPayloadText } from '#shared/format/chat-payload.ts';
import { isLocalMessage, messageIdentity } from '../domain/chat-entries.ts';
import { conversationRepositoryProvider } from '../domain/conversation-repository.ts';
import { chatMediaMemoryCacheProvider } from './chat-media-memory-cache.ts';

const extensions = lookupTable({
  'audio/ogg': 'ogg',
  'audio/wav': 'wav',
  'audio/webm': 'webm',
  'audio/mp4': 'm4a',
  'video/quicktime': 'mov',
  'video/webm': 'webm',
  'video/mp4': 'mp4',
});

/** The pictures, videos and voices of a chat. However many rows ask for one, it is loaded once at a time. */
class ChatMedia {
  readonly #providers: Providers;
  readonly #conversationId: string;
  readonly #loads = new KeyedFlight<string>();
  /** By message. They are files, which take no memory. */
  readonly #images = new Map<string, Blob>();

  constructor(providers: Providers, conversationId: string) {
    this.#providers = providers;
    this.#conversationId = conversationId;
  }

  /** The small picture of an image or a video that was seen before, to show it without any wait. */
  seenThumbnail(message: ConversationMessageModel): Uint8Array | undefined {
    return this.#cache.read(this.#keyOf(message));
  }

  /** The album has shown this picture of a video that is being sent. */
  showCover(clientMessageId: string, cover: Uint8Array) {
    this.#cache.write(`${this.#conversationId}/${clientMessageId}`, cover);
  }

  /** The same, loaded if need be. */
  thumbnail(message: ConversationMessageModel): Promise<Uint8Array> {
    return this.#loads.run(`thumbnail/${messageIdentity(message)}`, async () => {
      const bytes = await this.#loadThumbnail(message);
      this.#cache.write(this.#keyOf(message), bytes);
      return bytes;
    });
  }

  /** The picture as it was sent, if the open chat has shown it before. */
  seenImage(message: ConversationMessageModel): Blob | undefined {
    return this.#images.get(messageIdentity(message));
  }

  /** The same, loaded if need be. */
  image(message: ConversationMessageModel): Promise<Blob> {
    return this.#loads.run(`image/${messageIdentity(message)}`, async () => {
      const file =
        (await localFile(message)) ??
        (isLocalMessage(message)
          ? undefined
          : await this.#repository.messageFile(this.#conversationId, message.id));
      if (!file) throw new StateError('本机原图不可用');
      this.#images.set(messageIdentity(message), file);
      return file;
    });
  }

  /** The file of a message, downloaded if need be. */
  async path(message: ConversationMessageModel, extension: string, onProgress?: DownloadProgress) {
    if (message.localMediaPath && (await localFile(message))) return message.localMediaPath;
    return this.#repository.messageFilePath(this.#conversationId, message.id, {
      fileExtension: extensions[chatPayloadText(message.payload, 'mimeType') ?? ''] ?? extension,
      ...(onProgress && {
        onDownloadProgress: onProgress,
        onDownloadStarted: () => onProgress(0, -1),
      }),
    });
  }

  async #loadThumbnail(message: ConversationMessageModel): Promise<Uint8Array> {
    const local = await localFile(message);
    if (local) {
      const picture = message.type === 'VIDEO' ? await videoCover(local) : local;
      return new Uint8Array(await picture.arrayBuffer());
    }
    return this.#repository.messageThumbnail(this.#conversationId, message.id);
  }

  get #repository() {
    return this.#providers.read(conversationRepositoryProvider);
  }

  get #cache() {
    return this.#providers.read(chatMediaMemoryCacheProvider);
  }

  /** The same before and after the message was sent. */
  #keyOf(message: ConversationMessageModel) {
    return `${this.#conversationId}/${messageIdentity(message)}`;
  }
}

const localFile = async ({ localMediaPath }: ConversationMessageModel) =>
  localMediaPath === undefined ? undefined : files.read(localMediaPath);

export const chatMediaProvider = family((conversationId: string) =>
  provider('chatMedia', (ref) => new ChatMedia(ref, conversationId)),
);
