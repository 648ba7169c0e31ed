/*
 * Delivers a stored outgoing job through the API and resolves to the message that the backend
 * answers with. The function that messageTransfer returns switches on the job's type: kinds
 * without a file go straight to the API, media kinds look up their files first. Images and videos
 * also mark the job in the store before they can arrive, and stop if it is gone there. Between
 * calls only the time limits of small videos are kept, in the closure, so retries must go through
 * the same returned function.
 */
import { OperationTimeoutException } from '#api/client/errors.ts';
import type { ConversationsApi } from '#api/conversations-api.ts';
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { mediaTimeoutMs, videoTimeoutMs } from '#api/endpoint.ts';
import { type JsonObject, number, optional, record, text } from '#api/json/index.ts';
import { largeVideoBytes } from '#api/large-video.ts';
import type { VideoUploadOptions } from '#api/uploads/resumable-video-upload.ts';
import { StateError } from '#core/errors/state-error.ts';
import { ChatVideoUploadProgress } from '#core/media/chat-video-upload-progress.ts';
import type { MediaOutbox } from '#core/media/media-outbox.ts';
import { type PreparedUploadImage, uploadImageDimensions } from '#core/media/upload-image.ts';
import type { UploadImagePreprocessor } from '#core/media/upload-image-preprocessor.ts';
import type { Files } from '#platform/files/index.ts';
import { base64Of, bytesOfBase64 } from '#runtime/base64.ts';
import type { OutgoingType } from '../domain/conversation-repository.ts';
import type { Transfer } from './outbox.ts';
import { type OutboxStore, type OutgoingJob, payloadOf } from './outbox-store.ts';

export interface TransferParts {
  readonly media: MediaOutbox;
  readonly jobs: OutboxStore;
  readonly files: Files;
  readonly images: UploadImagePreprocessor;
  readonly api: SignedIn<ConversationsApi>;
  /** Goes on with an upload that was begun earlier. */
  readonly sendLargeVideo: (
    conversationId: string,
    video: File,
    durationSeconds: number,
    options: VideoUploadOptions & { readonly signal: AbortSignal },
  ) => Promise<ConversationMessageModel>;
}

const Place = record({
  latitude: number,
  longitude: number,
  name: text,
  address: optional(text),
  accuracyMeters: optional(number),
});
const Length = record({ durationSeconds: number });

/** What a picture's message shows before the picture is there. */
export async function describePicture(path: string, images: UploadImagePreprocessor): Promise<JsonObject> {
  // Width and height are read from the thumbnail's own bytes below, so they give the thumbnail's
  // size and not that of the photo.
  const { bytes } = await images.prepareImmediateThumbnail(path);
  const { width, height } = await uploadImageDimensions(bytes);
  return { width, height, immediateThumbnailBase64: base64Of(bytes) };
}

/** Sends each kind of message in its own way. */
export function messageTransfer(parts: TransferParts): Transfer {
  const { api, files, images, media, jobs } = parts;
  // A null path, an empty one and one where nothing can be read all end in a StateError with the
  // caller's text. Otherwise the path comes back as a plain string, so callers need no null check
  // of their own.
  const requireFile = async (path: string | null, failure: string) => {
    const file = path === null ? undefined : await files.read(path);
    if (!path || !file) throw new StateError(failure);
    return { path, file };
  };
  const requireMedia = ({ local_media_path }: OutgoingJob) =>
    requireFile(local_media_path, '待发送文件已被系统清理，请重新选择');

  /** From now on it may arrive at any moment, and can't be deleted any more. */
  const beginArrival = async (id: string, deliveryState: 'UPLOADING' | 'SENDING' = 'SENDING') => {
    // Await this before the request that makes the message arrive: a falsy answer means that the
    // job is gone, and the throw keeps it from being sent.
    const isWanted = await jobs.updateOutgoingJob(id, { state: 'SENDING', deliveryState });
    if (!isWanted) throw new StateError('消息已删除');
  };

  /**
   * By message, how long a small video may take. Texts wait for it, and its connection may be dead without anybody
   * noticing; so it gets all its time only step by step, on a network that is slow indeed.
   */
  const videoLimits = new Map<string, number>();

  async function sendImage(job: OutgoingJob, { immediateThumbnailBase64 }: JsonObject, signal: AbortSignal) {
    const { client_message_id: id, conversation_id: conversationId } = job;
    const { path } = await requireMedia(job);
    // Prepared before beginArrival, so a picture that can't be prepared fails while its job isn't
    // yet marked as sending.
    const [image, thumbnail] = await Promise.all([
      images.prepareChatImage(path),
      images.prepareChatThumbnail(path),
    ]);
    // The payload is loose JSON and may lack the thumbnail, which is then made anew. Stored bytes
    // are labelled as webp without a look at them, so only webp may be put into that field.
    const immediateThumbnail: PreparedUploadImage =
      typeof immediateThumbnailBase64 === 'string'
        ? { bytes: bytesOfBase64(immediateThumbnailBase64), fileName: 'chat-immediate.webp', format: 'webp' }
        : await images.prepareImmediateThumbnail(path);
    await beginArrival(id);
    const prepared = { image, thumbnail, immediateThumbnail };
    // The file at this path is overwritten only after the answer, so a failed try still has the
    // original to prepare from. Once the message is sent, a failed replacement must not fail the
    // job, hence the swallowed error.
    const message = await api.sendImage(conversationId, id, path, prepared, signal);
    // What was sent is smaller than the photo, and shows the same.
    await media.replace(path, files.write(path, image.bytes)).catch(() => {});
    return message;
  }

  // Below largeVideoBytes the video goes in one request and is marked before it. From that size on
  // it is marked only when the upload completes, so it can still be deleted while its bytes are on
  // their way.
  async function sendVideo(job: OutgoingJob, payload: JsonObject, signal: AbortSignal) {
    const { client_message_id: id, conversation_id: conversationId } = job;
    const { path, file } = await requireMedia(job);
    const thumbnail = await requireFile(job.thumbnail_path, '视频封面已被系统清理，请重新选择视频');
    const { durationSeconds } = Length.fromJson(payload);
    if (file.size < largeVideoBytes) {
      const timeoutMs = videoLimits.get(id) ?? mediaTimeoutMs;
      await beginArrival(id, 'UPLOADING');
      try {
        return await api.sendVideo(conversationId, id, path, durationSeconds, thumbnail.path, {
          signal,
          timeoutMs,
        });
      } catch (error) {
        // Object() lets cause be read even if null or a plain value was thrown. An abort from
        // outside says nothing about the network, so it doesn't raise the limit.
        const wasTooShort = Object(error).cause instanceof OperationTimeoutException && !signal.aborted;
        // Only the next try profits, as the error is thrown on. With a first limit of T the tries
        // get T, 2T, 4T and so on, up to videoTimeoutMs.
        if (wasTooShort) videoLimits.set(id, Math.min(timeoutMs * 2, videoTimeoutMs));
        throw error;
      }
    }
    return ChatVideoUploadProgress.instance.track([conversationId, id], (onProgress) =>
      parts.sendLargeVideo(conversationId, file, durationSeconds, {
        clientMessageId: id,
        thumbnailPath: thumbnail.path,
        signal,
        onProgress,
        // Noted in the store, as the upload's id has to outlive this call if a later try is to go
        // on with it.
        onStarted: (uploadId) => jobs.noteUpload(id, uploadId),
        onCompleting: () => beginArrival(id),
      }),
    );
  }

  return async (job, signal): Promise<ConversationMessageModel> => {
    const { client_message_id: id, conversation_id: conversationId } = job;
    const type = job.message_type as OutgoingType;
    // Without a payload a picture can still be sent, since sendImage makes the missing thumbnail
    // itself.
    const payload = payloadOf(job) ?? {};
    const required = (key: string) => text.fromJson(payload[key]);
    switch (type) {
      case 'TEXT':
        return api.send(conversationId, id, job.content);
      case 'IMAGE':
        return sendImage(job, payload, signal);
      case 'AUDIO': {
        const { path } = await requireMedia(job);
        return api.sendAudio(conversationId, id, path, Length.fromJson(payload).durationSeconds, signal);
      }
      case 'VIDEO':
        return sendVideo(job, payload, signal);
      case 'LOCATION':
        return api.sendLocation(conversationId, id, Place.fromJson(payload));
      case 'ORDER':
        return api.sendOrder(conversationId, id, required('orderId'));
      case 'COUPON_GRANT':
        return api.sendCouponGrant(conversationId, id, required('templateId'));
      case 'SERVICE_ITEM':
        return api.sendServiceItem(conversationId, id, required('serviceItemId'));
      default:
        // A new OutgoingType without a case of its own fails to compile here. At run time this
        // catches stored types that the cast above let through.
        throw new StateError(`不支持的待发送消息类型：${type satisfies never}`);
    }
  };
}
