import { ReadableError } from '#core/errors/readable-error.ts';
import { uploadFileFromPath } from '#core/media/upload-file.ts';
import type { ApiClient } from '../client/api-client.ts';
import { parseApiModel } from '../client/envelope.ts';
import { ApiException, ApiResponseException } from '../client/errors.ts';
import type { AccessToken } from '../endpoint.ts';
import { isJsonObject, type JsonObject } from '../json/index.ts';
import { ConversationUploadModel, type ConversationUploadPartModel } from './conversation-upload-models.ts';
import { hashVideo, readVideoUploadParts } from './read-video.ts';
import { UploadCollection } from './upload-collection.ts';

export interface VideoUploadOptions {
  /** The sender's id of the message. By it an upload that was begun earlier is found again. */
  readonly clientMessageId?: string;
  readonly consentAccepted?: boolean;
  /** The cover, a picture of the app's files. */
  readonly thumbnailPath?: string;
  readonly onStarted?: (uploadId: string) => unknown;
  readonly onProgress?: (sentBytes: number, totalBytes: number) => void;
  readonly onCompleting?: () => unknown;
}

/**
 * Sends a large video in parts. The backend remembers them, so an interrupted upload goes on where it stopped,
 * even after a restart of the app: nothing is kept here.
 */
export class ResumableVideoUpload {
  readonly #uploads: UploadCollection;

  /** The address is that of a collection of uploads, without a slash at the end. */
  constructor(client: Pick<ApiClient, 'send'>, collectionUrl: string, accessToken: AccessToken) {
    this.#uploads = new UploadCollection(client, collectionUrl, accessToken);
  }

  /** Answers what the backend made of the video: in a chat, the message. */
  async send(durationSeconds: number, file: File, options: VideoUploadOptions = {}): Promise<JsonObject> {
    if (file.size === 0) throw new ReadableError('视频文件为空');
    const { clientMessageId } = options;
    const video = {
      mediaType: 'VIDEO',
      mimeType: await videoMimeType(file),
      fileSizeBytes: file.size,
      durationSeconds,
      clientMessageId,
    };
    const begunEarlier = clientMessageId ? await this.#uploads.findBegun(video) : undefined;
    const upload = begunEarlier ?? (await this.#open(video, file));
    if (isJsonObject(upload.message)) return upload.message;

    const { uploadId } = upload;
    if (typeof uploadId !== 'string' || !uploadId) throw new ApiResponseException('服务端未返回上传编号');
    await options.onStarted?.(uploadId);

    const known = await this.#knownParts(uploadId, upload, file.size);
    const fileChecksum = await this.#sendMissingParts(uploadId, file, known, {
      verifying: begunEarlier !== undefined,
      onProgress: options.onProgress,
    });

    await options.onCompleting?.();
    return this.#complete(uploadId, fileChecksum, options);
  }

  async #open(video: { clientMessageId?: string }, file: File) {
    const fileSha256 = await hashVideo(file);
    return this.#uploads.open({ ...video, clientMessageId: video.clientMessageId ?? fileSha256, fileSha256 });
  }

  /** What the backend holds. Its first answer may leave that out. */
  async #knownParts(uploadId: string, upload: JsonObject, fileSize: number): Promise<KnownParts> {
    const tellsParts =
      Array.isArray(upload.uploadedParts) &&
      typeof upload.partSizeBytes === 'number' &&
      typeof upload.partCount === 'number';
    const whole = tellsParts ? upload : await this.#uploads.read(uploadId);
    return checkedParts(parseApiModel(whole, ConversationUploadModel.fromJson), fileSize);
  }

  async #sendMissingParts(
    uploadId: string,
    file: File,
    { partSizeBytes, uploaded }: KnownParts,
    { verifying, onProgress }: Pick<VideoUploadOptions, 'onProgress'> & { verifying: boolean },
  ) {
    let sentBytes = [...uploaded.values()].reduce((sum, part) => sum + part.fileSizeBytes, 0);
    onProgress?.(sentBytes, file.size);

    let fileChecksum: string | undefined;
    const uploadedParts = new Set(uploaded.keys());
    for await (const part of readVideoUploadParts({ file, partSizeBytes, uploadedParts, verifying })) {
      fileChecksum = part.fileChecksum;
      const held = uploaded.get(part.number);
      if (!held) {
        await this.#uploads.sendPart(uploadId, part);
        sentBytes += part.content.size;
        onProgress?.(sentBytes, file.size);
      } else if (part.checksum !== held.fileSha256) {
        throw new ApiException(409, {
          code: 'VIDEO_UPLOAD_SOURCE_CHANGED',
          message: '待发送视频已改变，请重新选择视频',
          requestId: '',
        });
      }
    }
    return fileChecksum;
  }

  async #complete(
    uploadId: string,
    fileChecksum: string | undefined,
    { thumbnailPath, consentAccepted }: VideoUploadOptions,
  ) {
    return this.#uploads.complete(
      uploadId,
      {
        ...(fileChecksum && { fileSha256: fileChecksum }),
        ...(consentAccepted && { consentAccepted: 'true' }),
      },
      thumbnailPath ? [await uploadFileFromPath('thumbnail', thumbnailPath)] : [],
    );
  }
}

interface KnownParts {
  readonly partSizeBytes: number;
  /** By number, from 1. */
  readonly uploaded: ReadonlyMap<number, ConversationUploadPartModel>;
}

/** All parts but the last have the same size; what the backend says must fit the file. */
function checkedParts(upload: ConversationUploadModel, fileSize: number): KnownParts {
  const { partSizeBytes, partCount, uploadedParts } = upload;
  if (partSizeBytes <= 0 || partCount !== Math.ceil(fileSize / partSizeBytes)) {
    throw new ApiResponseException('服务端分片信息异常，请重试');
  }
  const uploaded = new Map(uploadedParts.map((part) => [part.partNumber, part]));
  for (const [number, { fileSizeBytes }] of uploaded) {
    if (number < 1 || number > partCount) throw new ApiResponseException('服务端返回了无效的分片编号');
    if (fileSizeBytes !== Math.min(partSizeBytes, fileSize - partSizeBytes * (number - 1))) {
      throw new ApiResponseException('服务端返回的分片大小异常，请重试');
    }
  }
  return { partSizeBytes, uploaded };
}

/** Recognises a video by its first bytes, and only then by its name: cameras name their files as they like. */
async function videoMimeType(file: File) {
  const start = new TextDecoder('latin1').decode(await file.slice(0, 12).arrayBuffer());
  if (start.startsWith('\x1aEß£')) return 'video/webm';
  if (start.length < 12 || start.slice(4, 8) !== 'ftyp') return file.type || 'video/mp4';
  return start.slice(8).trim() === 'qt' ? 'video/quicktime' : 'video/mp4';
}
