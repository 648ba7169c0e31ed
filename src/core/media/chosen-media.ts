import { ReadableError } from '#core/errors/readable-error.ts';
import type { CorvaneCameraCaptureResult } from './camera-capture.ts';

/** A picture, a video or a voice that somebody sends in a chat, as it was chosen. `MediaOutbox` takes it. */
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
