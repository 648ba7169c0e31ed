import type { JsonObject } from '#api/json/index.ts';
import { StateError } from '#core/errors/state-error.ts';
import {
  type ChosenFile,
  type ChosenMedia,
  type MediaTools,
  Preparations,
  prepareChosen,
} from '#core/media/chosen-media.ts';
import { uploadImageDimensions } from '#core/media/upload-image.ts';
import type { UploadImagePreprocessor } from '#core/media/upload-image-preprocessor.ts';
import type { Files } from '#platform/files/index.ts';
import { base64Of } from './base64.ts';
import type { ConversationMediaFileStore } from './conversation-media-file-store.ts';
import { type OutboxStore, type OutgoingJob, payloadOf, type ReadyMedia } from './outbox-store.ts';

export interface MediaPreparationParts extends MediaTools {
  readonly media: ConversationMediaFileStore;
  readonly jobs: OutboxStore;
  readonly files: Files;
  readonly images: UploadImagePreprocessor;
}

export type PrepareMedia = (clientMessageId: string, type: ChosenMedia['type']) => Promise<OutgoingJob>;

/**
 * Makes what somebody has chosen ready to be sent, and stores it in place of that. Fails if the message was removed
 * meanwhile.
 */
export function mediaPreparation(parts: MediaPreparationParts): PrepareMedia {
  const { media, jobs } = parts;
  const preparations = new Preparations<OutgoingJob>();
  const prepare = async (id: string, type: ChosenMedia['type']) => {
    const job = await jobs.find(id);
    if (!job) throw new StateError('消息已删除');
    const { deaths: before, ...chosen } = payloadOf(job) ?? {};
    if (!chosen.isOriginal) return job;
    const path = job.local_media_path ?? '';
    const deaths = Number(before ?? 0);
    // Stays there if the app is killed now.
    await jobs.replaceMedia(id, { payload: { ...chosen, deaths: deaths + 1 } });
    try {
      const ready = await prepareChosen(
        { type, deaths },
        () => media.chosen.read(path),
        (file) => makeReady(parts, { id, type, path }, chosen, file),
      );
      const stored = await jobs.replaceMedia(id, ready);
      if (!stored) throw new StateError('消息已删除');
      return stored;
    } catch (error) {
      if (!(await jobs.replaceMedia(id, { payload: chosen }))) await media.removeOutgoing(id);
      throw error;
    }
  };
  return async (id, type) => {
    const job = await jobs.find(id);
    // What has become ready since its sender looked waits for no turn.
    if (job && !payloadOf(job)?.isOriginal) return job;
    return preparations.run(id, type, () => prepare(id, type));
  };
}

async function makeReady(
  { media, files, images, adoptPicture, describeVideo }: MediaPreparationParts,
  { id, type, path }: { readonly id: string; readonly type: ChosenMedia['type']; readonly path: string },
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
