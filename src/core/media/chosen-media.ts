import { ApiConnectionException } from '#api/client/errors.ts';
import { errorText } from '#core/errors/error-text.ts';
import { ReadableError } from '#core/errors/readable-error.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import type { Files } from '#platform/files/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import type { CorvaneCameraCaptureResult } from './camera-capture.ts';

/*
 * What both kinds of chat do with a picture, a video or a voice: its message is stored as it was chosen, before anything
 * else happens, and it is made ready without waiting for its turn.
 */

export interface ChosenMedia {
  readonly type: keyof typeof mediaNames;
  readonly file: File;
  /** Where it lies, if nobody else needs it there: it is moved instead of copied. */
  readonly path?: string;
  /** A small picture of a video, if the phone has made one. */
  readonly cover?: Uint8Array | undefined;
  /** Of what was recorded here. */
  readonly durationSeconds?: number | undefined;
}

/** What came from the camera. */
export const capturedMedia = ({
  type,
  path,
  file,
  durationSeconds = 1,
}: CorvaneCameraCaptureResult): ChosenMedia =>
  type === 'video' ? { type: 'VIDEO', path, file, durationSeconds } : { type: 'IMAGE', path, file };

export type ChosenFile = Pick<ChosenMedia, 'file' | 'cover'>;

/** What this device does with it. */
export interface MediaTools {
  /** Makes a picture of the album small enough to be sent. */
  readonly adoptPicture: (picture: File) => Promise<{ readonly path: string }>;
  /** Finds out what is told of a video besides itself. */
  readonly describeVideo: (
    video: Omit<ChosenMedia, 'type'>,
  ) => Promise<{ readonly durationSeconds: number; readonly thumbnailPath: string }>;
}

export const mediaNames = { IMAGE: '图片', VIDEO: '视频', AUDIO: '语音' } as const;

/** Why something chosen can't be sent, as people read it. */
export class UnreadyMedia extends ReadableError {
  override readonly name = 'UnreadyMedia';
}

/** Nobody waits longer for work that has come to a standstill. */
const longestWorkMs = 60_000;
/** The album may have to fetch it from far away. */
const longestVideoCopyMs = 600_000;

/** Copies of what was chosen. Making one may take a while; the app may be killed before it is whole. */
export class ChosenFiles {
  readonly #files: Files;
  /** False once the sign-out has removed the account's files. */
  readonly #mayKeep: () => boolean;
  /** One after the other: the first is ready to be made smaller while the others are still being copied. */
  readonly #copies = new SerialQueue();
  /** By path, since this start of the app. */
  readonly #chosen = new Map<string, { cover: Uint8Array | undefined; file: Promise<File | undefined> }>();

  constructor(files: Files, mayKeep: () => boolean) {
    this.#files = files;
    this.#mayKeep = mayKeep;
  }

  keep(target: string, { type, file, path, cover }: ChosenMedia): void {
    const copy = async () => {
      await (path ? this.#files.move(path, target) : this.#files.write(target, file));
      if (!this.#mayKeep()) await this.#files.remove(target);
      const copied = await this.#files.read(target);
      // A phone may tell the type of a photo without an extension in its name.
      return copied && new File([copied], file.name, { type: file.type });
    };
    const limitMs = type === 'VIDEO' ? longestVideoCopyMs : longestWorkMs;
    const copying = this.#copies.run(() => withTimeLimit(limitMs, copy()));
    // Where there is no room for a photo, there may be some for the smaller one that is made from it.
    const kept = type === 'IMAGE' ? copying.catch(() => file) : copying;
    kept.catch(() => {});
    this.#chosen.set(target, { cover, file: kept });
  }

  /** Waits until it is whole. */
  async read(path: string): Promise<ChosenFile | undefined> {
    const { file, cover } = this.#chosen.get(path) ?? { file: this.#files.read(path) };
    const copy = await file;
    return copy && { file: copy, cover };
  }

  coverOf = (path: string) => this.#chosen.get(path)?.cover;

  /** Something else takes its place, or it isn't needed any more. Resolves when nobody writes there. */
  async forget(path: string): Promise<void> {
    await this.#chosen.get(path)?.file.catch(() => {});
    this.#chosen.delete(path);
  }
}

/**
 * What is being made ready, long before its turn to be sent: only then it can be seen. Each once, however many ask for it,
 * and one after the other, since a picture takes much memory.
 */
export class Preparations<Ready> {
  readonly #underWay = new Map<string, Promise<Ready>>();
  /** A picture doesn't wait for a video. */
  readonly #turns = { IMAGE: new SerialQueue(), VIDEO: new SerialQueue(), AUDIO: new SerialQueue() };

  run(id: string, type: ChosenMedia['type'], prepare: () => Promise<Ready>): Promise<Ready> {
    const known = this.#underWay.get(id);
    if (known) return known;
    const preparing = this.#turns[type].run(prepare).finally(() => this.#underWay.delete(id));
    this.#underWay.set(id, preparing);
    return preparing;
  }
}

/** An app that was killed so often while it made something ready has died of that. */
const mostDeaths = 2;

/**
 * Makes something chosen ready to be sent. `deaths` is how often the app was killed over that. Fails with an
 * `UnreadyMedia`, unless the network has lost the code that this takes.
 */
export async function prepareChosen<Ready>(
  { type, deaths }: Pick<ChosenMedia, 'type'> & { readonly deaths: number },
  chosen: () => Promise<ChosenFile | undefined>,
  prepare: (chosen: ChosenFile) => Promise<Ready>,
): Promise<Ready> {
  const name = mediaNames[type];
  try {
    if (deaths >= mostDeaths) throw new UnreadyMedia(`${name}没有发出，请重试`);
    const file = await chosen();
    if (!file) throw new UnreadyMedia(`${name}没有发出，请重新选择`);
    return await withTimeLimit(longestWorkMs, prepare(file));
  } catch (error) {
    if (error instanceof ApiConnectionException || error instanceof UnreadyMedia) throw error;
    throw new UnreadyMedia(errorText(error, `${name}没有发出，请重试`), { cause: error });
  }
}
