import type { Files } from '#platform/files/index.ts';
import type {
  ChosenMedia,
  ConversationRepository,
  OutgoingVideo,
} from '../domain/conversation-repository.ts';
import type { ConversationMediaFileStore, LeftMedia } from './conversation-media-file-store.ts';
import type { OutboxStore } from './outbox-store.ts';

export interface ChosenMediaParts {
  readonly media: ConversationMediaFileStore;
  readonly jobs: OutboxStore;
  readonly files: Files;
  /** Makes a picture of the album small enough to be worked with. */
  readonly adoptPicture: (picture: File) => Promise<{ readonly path: string }>;
  /** Finds out what is told of a video besides itself. */
  readonly describeVideo: (video: File) => Promise<Omit<OutgoingVideo, 'path'>>;
  /** Sends what is ready. */
  readonly repository: Pick<ConversationRepository, 'sendAudio' | 'sendImage' | 'sendVideo'>;
  readonly isClosed: () => boolean;
}

/** Keeps what somebody has chosen until it can be sent, and sends what an earlier run has left when it was killed. */
export class ChosenMediaKeeper {
  readonly #parts: ChosenMediaParts;
  /** Read before anything new is kept. */
  readonly #left: Promise<readonly LeftMedia[]>;

  constructor(parts: ChosenMediaParts) {
    this.#parts = parts;
    this.#left = parts.media.chosen().catch(() => []);
  }

  async keep(conversationId: string, clientMessageId: string, chosen: ChosenMedia) {
    await this.#left;
    return this.#parts.media.keepChosen({ conversationId, clientMessageId }, chosen);
  }

  async forget(conversationId: string, clientMessageId: string) {
    const { media } = this.#parts;
    await media.deleteFilePaths(await media.forgetChosen({ conversationId, clientMessageId }));
  }

  async sendLeft() {
    const { media, jobs, files, isClosed } = this.#parts;
    for (const left of await this.#left) {
      try {
        if (!(await jobs.isKnown(left))) await this.#send(left);
        await media.forgetChosen(left);
        await files.remove(left.path);
      } catch (error) {
        if (!isClosed()) console.warn('Something chosen was not sent', error);
      }
    }
  }

  async #send(left: LeftMedia) {
    const { media, jobs, files, repository, adoptPicture, describeVideo } = this.#parts;
    const { conversationId, clientMessageId, type, durationSeconds, path } = left;
    const file = await files.read(path);
    if (type === 'AUDIO') {
      if (file) await repository.sendAudio(conversationId, clientMessageId, { path, durationSeconds });
      return;
    }
    // It may be what the app has died of. Should it fail again, the person sees it, and decides.
    const name = type === 'VIDEO' ? '视频' : '图片';
    const message = { conversationId, clientMessageId, type, content: `[${name}]`, localMediaPath: path };
    await jobs.add(message, {
      state: 'FAILED',
      deliveryState: 'FAILED',
      failureMessage: `${name}没有发出，请${file ? '重试' : '重新选择'}`,
    });
    await media.forgetChosen(left);
    if (!file) return;
    if (type === 'VIDEO') {
      const video = await describeVideo(file);
      await repository.sendVideo(conversationId, clientMessageId, { ...video, path });
      await files.remove(video.thumbnailPath);
    } else {
      const adopted = await adoptPicture(file);
      await repository.sendImage(conversationId, clientMessageId, adopted.path);
      await files.remove(adopted.path);
    }
  }
}
