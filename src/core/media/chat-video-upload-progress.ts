import { Broadcast } from '#runtime/broadcast.ts';

/** Names one outgoing video: its conversation, and the id that the sender gave the message. */
export type VideoUploadKey = readonly [conversationId: string, clientMessageId: string];

/** The progress of the videos being uploaded, shown by their messages. */
export class ChatVideoUploadProgress {
  static readonly instance = new ChatVideoUploadProgress();

  readonly #uploads = new Map<string, { readonly percent?: number }>();
  readonly #changes = new Broadcast();
  /** Calls the listener after every change, until the returned function is called. */
  readonly listen = this.#changes.listen;

  /** Runs an upload, which reports the bytes sent and all bytes. A later one with the same key replaces it. */
  async track<Result>(
    key: VideoUploadKey,
    upload: (onProgress: (sentBytes: number, totalBytes: number) => void) => Promise<Result>,
  ): Promise<Result> {
    const name = nameOf(key);
    let own: { readonly percent?: number } = {};
    const isLatest = () => this.#uploads.get(name) === own;

    this.#uploads.set(name, own);
    this.#changes.emit();
    try {
      return await upload((sentBytes, totalBytes) => {
        if (!isLatest() || totalBytes <= 0) return;
        const percent = Math.min(Math.max(Math.trunc((sentBytes * 100) / totalBytes), 0), 100);
        if (percent === own.percent) return;
        own = { percent };
        this.#uploads.set(name, own);
        this.#changes.emit();
      });
    } finally {
      if (isLatest()) {
        this.#uploads.delete(name);
        this.#changes.emit();
      }
    }
  }

  /** The upload is under way but has sent nothing yet. */
  isPreparing(key: VideoUploadKey) {
    const upload = this.#uploads.get(nameOf(key));
    return upload !== undefined && upload.percent === undefined;
  }

  percent(key: VideoUploadKey) {
    return this.#uploads.get(nameOf(key))?.percent;
  }
}

const nameOf = (key: VideoUploadKey) => JSON.stringify(key);
