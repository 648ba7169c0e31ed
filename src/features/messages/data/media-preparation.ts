import { ApiConnectionException } from '#api/client/errors.ts';
import type { JsonObject } from '#api/json/index.ts';
import { errorText } from '#core/errors/error-text.ts';
import { StateError } from '#core/errors/state-error.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import type { ChosenVideo } from '#core/media/chat-video.ts';
import { uploadImageDimensions } from '#core/media/upload-image.ts';
import type { UploadImagePreprocessor } from '#core/media/upload-image-preprocessor.ts';
import type { Files } from '#platform/files/index.ts';
import type { ChosenMedia } from '../domain/conversation-repository.ts';
import { base64Of } from './base64.ts';
import type { ChosenFile, ConversationMediaFileStore } from './conversation-media-file-store.ts';
import { UnreadyMedia } from './outbox.ts';
import { type OutboxStore, type OutgoingJob, payloadOf, type ReadyMedia } from './outbox-store.ts';

export interface MediaPreparationParts {
  readonly media: ConversationMediaFileStore;
  readonly jobs: OutboxStore;
  readonly files: Files;
  readonly images: UploadImagePreprocessor;
  /** Makes a picture of the album small enough to be worked with. */
  readonly adoptPicture: (picture: File) => Promise<{ readonly path: string }>;
  /** Finds out what is told of a video besides itself. */
  readonly describeVideo: (
    video: ChosenVideo,
  ) => Promise<{ readonly durationSeconds: number; readonly thumbnailPath: string }>;
}

export const mediaNames = { IMAGE: '图片', VIDEO: '视频', AUDIO: '语音' } as const;

/** Nobody waits longer for work that has come to a standstill. */
const longestWorkMs = 60_000;
/** An app that has died so often while it made something ready has died of that. */
const mostDeaths = 2;

/**
 * Makes what somebody has chosen ready to be sent, and stores it in place of that. Fails if the message was removed
 * meanwhile.
 */
export function mediaPreparation(parts: MediaPreparationParts) {
  const { media, jobs } = parts;
  return async (job: OutgoingJob): Promise<OutgoingJob> => {
    const chosen = payloadOf(job) ?? {};
    if (!chosen.isOriginal) return job;
    const { client_message_id: id, local_media_path } = job;
    const path = local_media_path ?? '';
    const name = mediaNames[job.message_type as ChosenMedia['type']];
    const deaths = Number(chosen.deaths ?? 0);
    if (deaths >= mostDeaths) throw new UnreadyMedia(`${name}没有发出，请重试`);
    // Stays there if the app is killed now.
    await jobs.replaceMedia(id, { payload: { ...chosen, deaths: deaths + 1 } });
    try {
      const file = await media.chosenFile(path);
      if (!file) throw new UnreadyMedia(`${name}没有发出，请重新选择`);
      const ready = await withTimeLimit(longestWorkMs, makeReady(parts, job, path, chosen, file));
      const stored = await jobs.replaceMedia(id, ready);
      if (!stored) throw new StateError('消息已删除');
      return stored;
    } catch (error) {
      if (!(await jobs.replaceMedia(id, { payload: chosen }))) await media.removeOutgoing(id);
      // The network has lost the code that this takes.
      if (error instanceof ApiConnectionException) throw error;
      throw new UnreadyMedia(errorText(error, `${name}没有发出，请重试`), { cause: error });
    }
  };
}

async function makeReady(
  { media, files, images, adoptPicture, describeVideo }: MediaPreparationParts,
  { client_message_id: id, message_type: type }: OutgoingJob,
  path: string,
  chosen: JsonObject,
  { file, cover }: ChosenFile,
): Promise<ReadyMedia> {
  if (type === 'IMAGE') {
    const adopted = await adoptPicture(file);
    const { bytes } = await images.prepareImmediateThumbnail(adopted.path);
    const { width, height } = await uploadImageDimensions(bytes);
    await media.cacheOutgoing(id, path, (target) => files.move(adopted.path, target));
    return { payload: { width, height, immediateThumbnailBase64: base64Of(bytes) } };
  }
  await media.cacheOutgoing(id, path);
  const durationSeconds = typeof chosen.durationSeconds === 'number' ? chosen.durationSeconds : undefined;
  if (type === 'AUDIO') return { payload: { durationSeconds } };
  const video = await describeVideo({ file, cover, durationSeconds });
  return {
    payload: { durationSeconds: video.durationSeconds },
    thumbnailPath: await media.cacheOutgoingThumbnail(id, video.thumbnailPath),
  };
}
