import { ApiConnectionException } from '#api/client/errors.ts';
import type { JsonObject } from '#api/json/index.ts';
import { errorText } from '#core/errors/error-text.ts';
import { StateError } from '#core/errors/state-error.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import type { Files } from '#platform/files/index.ts';
import { KeyedFlight } from '#runtime/async/keyed-flight.ts';
import { KeyedQueue } from '#runtime/async/keyed-queue.ts';
import { loadOnce } from '#runtime/async/load-once.ts';
import { type ChosenMedia, type MediaTools, mediaNames, UnreadyMedia } from './chosen-media.ts';
import { keepIfWanted } from './keep-if-wanted.ts';

/** What a message that waits to be sent says of its picture, video or voice. */
export interface MessageMedia {
  readonly type: ChosenMedia['type'];
  readonly path: string;
  readonly durationSeconds?: number | undefined;
  /** The picture that stands for a video, once that is ready. */
  readonly thumbnailPath?: string | undefined;
  /** What `describePicture` has told of a picture, once that is ready. */
  readonly description?: JsonObject | undefined;
  /** It is as it was chosen, and has yet to be made ready. */
  readonly isOriginal?: boolean | undefined;
  /** How often the app was killed over that. */
  readonly deaths?: number | undefined;
}

/** What the outbox asks of a chat's messages. It reads them also when the session is over. */
export interface MediaMessages {
  /** Nothing, if the message doesn't wait to be sent any more. */
  readonly mediaOf: (clientMessageId: string) => Promise<MessageMedia | undefined>;
  /** Returns whether there still was a message. */
  readonly replaceMedia: (clientMessageId: string, media: MessageMedia) => Promise<boolean>;
  /** Whether a message names this file: one that waits, or one that has arrived. */
  readonly haveFile: (path: string) => Promise<boolean>;
}

interface MediaOutboxParts extends MediaTools {
  readonly folder: string;
  readonly files: Files;
  readonly messages: MediaMessages;
  /** What else is told of a picture that is ready. */
  readonly describePicture?: (path: string) => Promise<JsonObject>;
}

export interface OutgoingMedia extends ChosenMedia {
  readonly clientMessageId: string;
}

type ChosenFile = Pick<ChosenMedia, 'file' | 'cover'>;

interface Copy {
  readonly chosen: ChosenMedia;
  /** Resolves when it is whole. Whoever asks after a failure, such as a full disk, has it copied again. */
  readonly whole: () => Promise<unknown>;
  /** Nobody needs it any longer: the message is gone, or has something smaller. */
  readonly end: () => void;
}

/** Nobody waits longer for work that has come to a standstill. */
const longestWorkMs = 60_000;
/** The album may have to fetch it from far away. */
const longestVideoCopyMs = 600_000;
/** An app that was killed so often while it made something ready has died of that. */
const mostDeaths = 2;

/**
 * By path, who copies or reads a file. A copy outlives its session: whoever was signed out elsewhere, and is back soon,
 * has a message whose file isn't whole yet.
 */
const fileTurns = new WeakMap<Files, KeyedQueue<string>>();

const coverSuffix = '-cover.jpg';
const gone = () => new StateError('消息已删除');

/**
 * The pictures, videos and voices of a chat's messages, from the choice until they are sent. Each is copied as it was
 * chosen, so that it outlives the app, and made ready long before its turn.
 *
 * **A file stays as long as a message names it** (`keepIfWanted`), also around a sign-out: that removes the messages
 * first, and then the folder.
 *
 * ```ts
 * const outbox = new MediaOutbox({ folder, files, messages: store, adoptPicture, describeVideo });
 *
 * // Somebody chooses: messages name their files before these are there.
 * const storing = store.add(chosen.map((media) => ({ ...media, path: outbox.pathOf(media), isOriginal: true })));
 * outbox.take(chosen, storing);
 * await storing;
 *
 * const { path } = await outbox.prepare(clientMessageId);   // its turn to be sent
 * outbox.remove(await store.removeMessage(id));             // somebody deletes it
 * ```
 */
export class MediaOutbox {
  readonly #parts: MediaOutboxParts;
  /** What was chosen since the start of the app, and isn't ready. */
  readonly #copies = new Map<string, Copy>();
  /** One after the other: the first picture is ready while the last is still being copied. None waits for a video. */
  readonly #copyTurns = new KeyedQueue<ChosenMedia['type']>();
  readonly #fileTurns: KeyedQueue<string>;
  /** By client message id. */
  readonly #preparations = new KeyedFlight<string>();
  /** A picture takes much memory while it is made smaller. */
  readonly #workTurns = new KeyedQueue<ChosenMedia['type']>();

  constructor(parts: MediaOutboxParts) {
    this.#parts = parts;
    this.#fileTurns = fileTurns.get(parts.files) ?? new KeyedQueue();
    fileTurns.set(parts.files, this.#fileTurns);
  }

  /** Where the file of a message lies, known before anything is written. */
  pathOf({ clientMessageId, file }: Pick<OutgoingMedia, 'clientMessageId' | 'file'>): string {
    const extension = /[^/]\.(\w+)$/.exec(file.name)?.[1] ?? 'media';
    return `${this.#parts.folder}/outgoing_${clientMessageId.replace(/[^\w-]/g, '_')}.${extension}`;
  }

  /** Copies what was chosen at once, while the chat stores its messages, and then makes it ready. */
  take(chosen: readonly OutgoingMedia[], storing: Promise<unknown>): void {
    for (const media of chosen) {
      const path = this.pathOf(media);
      const copy = this.#copyOf(media, path, storing);
      this.#copies.set(path, copy);
      copy.whole().catch(() => {});
      // What fails is tried again in its turn to be sent, and told then.
      storing.then(() => this.prepare(media.clientMessageId)).catch(() => {});
    }
  }

  /**
   * Makes the file of a message ready to be sent, once, however many ask for it. Fails with an `UnreadyMedia` if it can't
   * be sent, unless the network has lost the code that this takes.
   */
  prepare(clientMessageId: string): Promise<MessageMedia> {
    return this.#preparations.run(clientMessageId, () => this.#prepare(clientMessageId));
  }

  /** The album's picture of a video that isn't ready. */
  coverOf = (path: string): Uint8Array | undefined => this.#copies.get(path)?.chosen.cover;

  /** Whether there is anything that a failed message could be sent with. */
  has = async (path: string): Promise<boolean> =>
    this.#copies.has(path) ||
    (await this.#fileTurns.run(path, () => this.#parts.files.size(path))) !== undefined;

  /** For whoever writes something else in the place of a message's file: `replace(path, files.write(path, smaller))`. */
  replace(path: string, writing: Promise<unknown>): Promise<void> {
    // If nobody can tell, it stays: it may be the only one.
    const isWanted = () => this.#parts.messages.haveFile(path).catch(() => true);
    return keepIfWanted(writing, isWanted, () => this.remove([path]));
  }

  /** Removes the files of messages that are gone. Nobody waits for it: what can't be removed now goes with the account. */
  remove(paths: readonly string[]): void {
    for (const path of paths) {
      this.#copies.get(path)?.end();
      this.#copies.delete(path);
      for (const each of [path, `${path}${coverSuffix}`]) this.#parts.files.remove(each).catch(() => {});
    }
  }

  /** Removes what earlier starts of the app have left. It asks for every file, so it is for a chat that has few. */
  async sweep(): Promise<void> {
    const { folder, files, messages } = this.#parts;
    for (const { path } of await files.list(folder)) {
      const owner = path.replace(coverSuffix, '');
      if (!this.#copies.has(owner) && !(await messages.haveFile(owner))) this.remove([path]);
    }
  }

  #copyOf(chosen: ChosenMedia, target: string, storing: Promise<unknown>): Copy {
    const { files } = this.#parts;
    const { type, file, path } = chosen;
    const ending = new AbortController();
    const ended = new Promise((_, reject) => {
      ending.signal.addEventListener('abort', () => reject(gone()));
    });
    ended.catch(() => {});
    const copy = () => {
      ending.signal.throwIfAborted();
      const writing = path ? files.move(path, target) : files.write(target, file, ending.signal);
      this.replace(target, Promise.allSettled([writing, storing])).catch(() => {});
      const limitMs = type === 'VIDEO' ? longestVideoCopyMs : longestWorkMs;
      return withTimeLimit(limitMs, Promise.race([writing, ended]));
    };
    const inTurn = path ? copy : () => this.#copyTurns.run(type, copy);
    return {
      chosen,
      whole: loadOnce(() => this.#fileTurns.run(target, inTurn)),
      end: () => ending.abort(),
    };
  }

  async #prepare(clientMessageId: string): Promise<MessageMedia> {
    const { messages } = this.#parts;
    const media = await messages.mediaOf(clientMessageId);
    if (!media) throw gone();
    if (!media.isOriginal) return media;
    const { deaths = 0, ...original } = media;
    const store = async (changed: MessageMedia) => {
      if (!(await messages.replaceMedia(clientMessageId, changed))) throw gone();
    };
    const { type, path } = original;
    const chosen = await readably(type, this.#read(original));
    return this.#workTurns.run(type, async () => {
      const failing = new AbortController();
      // Stays there if the app is killed now.
      await store({ ...original, deaths: deaths + 1 });
      try {
        if (deaths >= mostDeaths) throw new UnreadyMedia(`${mediaNames[type]}没有发出，请重试`);
        const ready = await readably(
          type,
          withTimeLimit(longestWorkMs, this.#make(original, chosen, failing.signal)),
        );
        await store(ready);
        this.#copies.delete(path);
        return ready;
      } catch (error) {
        failing.abort();
        await messages.replaceMedia(clientMessageId, original).catch(() => {});
        throw error;
      }
    });
  }

  /** What was chosen, once it is whole. */
  async #read({ type, path }: MessageMedia): Promise<ChosenFile> {
    const copy = this.#copies.get(path);
    try {
      await copy?.whole();
    } catch (error) {
      // Where there is no room for a photo, there may be some for the smaller one that is made from it.
      if (copy && type === 'IMAGE') return copy.chosen;
      throw error;
    }
    const file = await this.#fileTurns.run(path, () => this.#parts.files.read(path));
    if (!file) throw new UnreadyMedia(`${mediaNames[type]}没有发出，请重新选择`);
    if (!copy) return { file };
    const { file: chosen, cover } = copy.chosen;
    // A phone may tell the type of a photo without an extension in its name.
    return { file: new File([file], chosen.name, { type: chosen.type }), cover };
  }

  async #make(
    { type, path, durationSeconds }: MessageMedia,
    { file, cover }: ChosenFile,
    failed: AbortSignal,
  ): Promise<MessageMedia> {
    const { files, adoptPicture, describePicture, describeVideo } = this.#parts;
    if (type === 'AUDIO') return { type, path, durationSeconds };
    if (type === 'IMAGE') {
      const smaller = await adoptPicture(file);
      const description = await describePicture?.(smaller.path);
      // The next try has the file to itself.
      failed.throwIfAborted();
      // A copy that nobody has waited for may still be on its way.
      this.#copies.get(path)?.end();
      await this.replace(path, files.move(smaller.path, path));
      return { type, path, description };
    }
    const video = await describeVideo({ file, cover, durationSeconds });
    failed.throwIfAborted();
    const thumbnailPath = `${path}${coverSuffix}`;
    await this.replace(path, files.move(video.thumbnailPath, thumbnailPath));
    return { type, path, durationSeconds: video.durationSeconds, thumbnailPath };
  }
}

/** Fails with what people can read, unless the network has lost the code that this takes. */
async function readably<Result>(type: ChosenMedia['type'], work: Promise<Result>): Promise<Result> {
  try {
    return await work;
  } catch (error) {
    if (error instanceof ApiConnectionException || error instanceof UnreadyMedia) throw error;
    throw new UnreadyMedia(errorText(error, `${mediaNames[type]}没有发出，请重试`), { cause: error });
  }
}
