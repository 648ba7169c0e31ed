import type { ConversationMessageModel } from '#api/conversations-models.ts';
import type { DownloadProgress } from '#api/endpoint.ts';
import { StateError } from '#core/errors/state-error.ts';
import { uploadImages } from '#core/media/upload-image-preprocessor.ts';
import { videoCover } from '#core/media/video-cover.ts';
import { files } from '#platform/files/index.ts';
import { family, type Providers, provider } from '#runtime/providers/index.ts';
import { chatPayloadText } from '#shared/format/chat-payload.ts';
import { isLocalMessage, messageIdentity } from '../domain/chat-entries.ts';
import { conversationRepositoryProvider } from '../domain/conversation-repository.ts';

const cacheBytes = 64 * 1024 * 1024;

const extensions: Readonly<Record<string, string>> = {
  'audio/ogg': 'ogg',
  'audio/wav': 'wav',
  'audio/webm': 'webm',
  'audio/mp4': 'm4a',
  'video/quicktime': 'mov',
  'video/webm': 'webm',
  'video/mp4': 'mp4',
};

/**
 * The pictures, videos and voices of a chat. However many rows ask for one, it is loaded once at a time, and a picture
 * that was seen shows at once when its row comes back.
 */
class ChatMedia {
  readonly #providers: Providers;
  readonly #conversationId: string;
  readonly #loads = new Map<string, Promise<Blob>>();
  /** The least recently used one comes first. */
  readonly #seen = new Map<string, Blob>();
  #seenBytes = 0;

  constructor(providers: Providers, conversationId: string) {
    this.#providers = providers;
    this.#conversationId = conversationId;
  }

  /** What can be shown without any wait. */
  seen(message: ConversationMessageModel, size: 'thumbnail' | 'full'): Blob | undefined {
    const key = keyOf(message, size);
    const picture = this.#seen.get(key);
    if (picture) {
      this.#seen.delete(key);
      this.#seen.set(key, picture);
    }
    return picture;
  }

  /** A small picture of an image or a video. */
  thumbnail(message: ConversationMessageModel): Promise<Blob> {
    return this.#load(message, 'thumbnail', async () => {
      const local = await this.#localFile(message);
      if (local && message.type === 'VIDEO') return videoCover(local);
      if (local && message.localMediaPath) {
        const { bytes } = await uploadImages.prepareThumbnail(message.localMediaPath);
        return new Blob([bytes]);
      }
      const bytes = await this.#repository.messageThumbnail(this.#conversationId, message.id);
      return new Blob([bytes as Uint8Array<ArrayBuffer>]);
    });
  }

  /** The picture as it was sent. */
  image(message: ConversationMessageModel): Promise<Blob> {
    const read = async () => {
      const file = isLocalMessage(message)
        ? await this.#localFile(message)
        : await files.read(await this.path(message, 'jpg'));
      if (!file) throw new StateError('本机原图不可用');
      return file;
    };
    // The file of what waits to be sent moves once it is.
    return isLocalMessage(message) ? read() : this.#load(message, 'full', read);
  }

  /** The file of a voice or a video, downloaded if need be. */
  async path(message: ConversationMessageModel, extension: string, onProgress?: DownloadProgress) {
    if (message.localMediaPath && (await this.#localFile(message))) return message.localMediaPath;
    return this.#repository.messageFilePath(this.#conversationId, message.id, {
      fileExtension: extensions[chatPayloadText(message.payload, 'mimeType') ?? ''] ?? extension,
      ...(onProgress && {
        onDownloadProgress: onProgress,
        onDownloadStarted: () => onProgress(0, -1),
      }),
    });
  }

  get #repository() {
    return this.#providers.read(conversationRepositoryProvider);
  }

  async #localFile({ localMediaPath }: ConversationMessageModel) {
    return localMediaPath === undefined ? undefined : files.read(localMediaPath);
  }

  #load(message: ConversationMessageModel, size: 'thumbnail' | 'full', load: () => Promise<Blob>) {
    const key = keyOf(message, size);
    const seen = this.seen(message, size);
    if (seen) return Promise.resolve(seen);
    const running = this.#loads.get(key);
    if (running) return running;
    const loading = load()
      .then((picture) => {
        this.#keep(key, picture);
        return picture;
      })
      .finally(() => this.#loads.delete(key));
    this.#loads.set(key, loading);
    return loading;
  }

  #keep(key: string, picture: Blob) {
    this.#seen.set(key, picture);
    this.#seenBytes += picture.size;
    for (const [oldest, { size }] of this.#seen) {
      if (this.#seenBytes <= cacheBytes) break;
      this.#seen.delete(oldest);
      this.#seenBytes -= size;
    }
  }
}

/** The same before and after the message was sent. */
const keyOf = (message: ConversationMessageModel, size: 'thumbnail' | 'full') =>
  `${size}:${messageIdentity(message)}`;

export const chatMediaProvider = family((conversationId: string) =>
  provider('chatMedia', (ref) => new ChatMedia(ref, conversationId)),
);
