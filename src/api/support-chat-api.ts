import { ChatVideoUploadProgress } from '#core/media/chat-video-upload-progress.ts';
import { uploadFileFromPath } from '#core/media/upload-file.ts';
import { preparedUploadImageMultipartFile } from '#core/media/upload-image.ts';
import { uploadImages } from '#core/media/upload-image-preprocessor.ts';
import {
  ApiConnectionException,
  maxVideoUploadBytes,
  VideoUploadTooLargeException,
} from './client/errors.ts';
import type { UploadFilePart } from './client/multipart-form.ts';
import {
  type AccessToken,
  anything,
  type DownloadProgress,
  Endpoint,
  mediaTimeoutMs,
  type Path,
  path,
  shortTimeoutMs,
  videoTimeoutMs,
} from './endpoint.ts';
import { itemsOf, type JsonObject, jsonObject, mapped, optional, record } from './json/index.ts';
import { largeVideoBytes } from './large-video.ts';
import {
  type SupportAttachment,
  SupportConversation,
  type SupportLocation,
  SupportOrder,
  SupportUnreadPreview,
} from './support-chat-models.ts';
import { ResumableVideoUpload } from './uploads/resumable-video-upload.ts';

const maxAudioBytes = 5 * 1024 * 1024;

/** Finds the line that stands for a conversation in a list. */
type FindSupportPreview = (
  conversationId: string,
  unreadSequence: number,
  unreadText: string | undefined,
) => Promise<string | undefined>;

const SupportSummary = mapped(jsonObject, (json) => ({
  conversation: SupportConversation.fromJson(json),
  unread: record({ unreadPreview: optional(SupportUnreadPreview) }).fromJson(json).unreadPreview,
}));

const fileOf = (conversationId: string, messageId: string) =>
  path`/customer/support-chat/${conversationId}/messages/${messageId}/file`;

/**
 * The customer's conversation with the platform's staff. Conversations and messages arrive as the backend wrote
 * them: the app keeps them like that, and reads them with the models whenever it shows them.
 */
export class SupportChatApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;
  protected override readonly failureTexts = { timeout: '请求超时，请重试', format: '服务响应异常，请重试' };

  /** Nothing for a customer who never wrote. */
  async summary(
    accessToken: AccessToken,
    findPreview: FindSupportPreview,
  ): Promise<SupportConversation | undefined> {
    const summary = await this.call('GET', path`/customer/support-chat`, optional(SupportSummary), {
      accessToken,
    });
    if (!summary) return undefined;
    const { conversation, unread } = summary;
    const lastMessagePreview = await findPreview(conversation.id, unread?.sequence ?? 0, unread?.text);
    return { ...conversation, lastMessagePreview };
  }

  /** Begins the conversation, or goes on with it. */
  open(accessToken: AccessToken) {
    return this.call('POST', path`/customer/support-chat`, jsonObject, { accessToken });
  }

  /** A `SupportMessagePage` with what came after a message. */
  messages(accessToken: AccessToken, conversationId: string, after: number) {
    return this.call('GET', path`/customer/support-chat/${conversationId}/messages`, jsonObject, {
      accessToken,
      query: { after },
    });
  }

  sendText(accessToken: AccessToken, conversationId: string, clientMessageId: string, content: string) {
    return this.#send(accessToken, path`/customer/support-chat/${conversationId}/messages`, {
      clientMessageId,
      content,
    });
  }

  sendLocation(
    accessToken: AccessToken,
    conversationId: string,
    clientMessageId: string,
    { name, latitude, longitude, automatic }: SupportLocation,
  ) {
    return this.#send(accessToken, path`/customer/support-chat/${conversationId}/location`, {
      clientMessageId,
      name,
      latitude,
      longitude,
      coordinateSystem: 'GCJ02',
      automatic: automatic || undefined,
    });
  }

  sendOrder(accessToken: AccessToken, conversationId: string, clientMessageId: string, orderId: string) {
    return this.#send(accessToken, path`/customer/support-chat/${conversationId}/order`, {
      clientMessageId,
      orderId,
    });
  }

  /** Everything up to this message was read. */
  markRead(accessToken: AccessToken, conversationId: string, sequence: number) {
    return this.call('POST', path`/customer/support-chat/${conversationId}/read`, anything, {
      accessToken,
      body: { sequence },
    });
  }

  /** The orders that the customer can ask about, thirty at a time. */
  orders(accessToken: AccessToken, page: number) {
    return this.call('GET', path`/customer/support-chat/orders`, itemsOf(SupportOrder), {
      accessToken,
      query: { page, pageSize: 30 },
    });
  }

  async sendMedia(
    accessToken: AccessToken,
    conversationId: string,
    clientMessageId: string,
    attachment: SupportAttachment,
  ): Promise<JsonObject> {
    const { mediaType, thumbnailPath, durationSeconds } = attachment;
    const file = await mediaFile(attachment);
    if (mediaType === 'VIDEO' && file.content.size >= largeVideoBytes) {
      return this.#sendLargeVideo(accessToken, conversationId, clientMessageId, file, attachment);
    }
    return this.call('POST', path`/customer/support-chat/${conversationId}/media`, jsonObject, {
      accessToken,
      form: {
        fields: { clientMessageId, mediaType, durationSeconds: durationSeconds?.toString() },
        files: [file, ...(thumbnailPath ? [await uploadFileFromPath('thumbnail', thumbnailPath)] : [])],
      },
      ...(mediaType === 'VIDEO' && { timeoutMs: videoTimeoutMs }),
      failureTexts: { timeout: '文件发送超时，请重试', format: '服务响应异常，请稍后重试' },
    });
  }

  /** A message's file, or the small picture of it, for what shows without being kept. */
  file(accessToken: AccessToken, conversationId: string, messageId: string, { thumbnail = false } = {}) {
    return this.callForBytes(fileOf(conversationId, messageId), '*/*', {
      accessToken,
      query: { thumbnail: thumbnail ? 'true' : undefined },
      timeoutMs: mediaTimeoutMs,
    });
  }

  /** Brings the same to a path. */
  download(
    accessToken: AccessToken,
    conversationId: string,
    messageId: string,
    target: string,
    { thumbnail = false, onProgress }: { thumbnail?: boolean; onProgress?: DownloadProgress } = {},
  ) {
    return this.callForFile(fileOf(conversationId, messageId), target, onProgress, {
      accessToken,
      query: { thumbnail: thumbnail ? 'true' : undefined },
      timeoutMs: mediaTimeoutMs,
      failureTexts: { timeout: '请求超时，请稍后重试' },
    });
  }

  #send(accessToken: AccessToken, path: Path, body: object) {
    return this.call('POST', path, jsonObject, { accessToken, body });
  }

  #sendLargeVideo(
    accessToken: AccessToken,
    conversationId: string,
    clientMessageId: string,
    { content, fileName }: UploadFilePart,
    { durationSeconds, thumbnailPath }: SupportAttachment,
  ) {
    if (durationSeconds === undefined || !thumbnailPath) {
      throw new ApiConnectionException('视频缺少时长或封面', { effect: 'none' });
    }
    const uploads = this.address(path`/customer/support-chat/${conversationId}/uploads`);
    return ChatVideoUploadProgress.instance.track([conversationId, clientMessageId], (onProgress) =>
      new ResumableVideoUpload(this.client, uploads, accessToken).send(
        durationSeconds,
        new File([content], fileName),
        { clientMessageId, thumbnailPath, onProgress },
      ),
    );
  }
}

/** Pictures are made smaller; voice and videos go as they are and must not be too large. */
async function mediaFile({ mediaType, path }: SupportAttachment) {
  if (mediaType === 'IMAGE') {
    return preparedUploadImageMultipartFile('file', await uploadImages.prepareChatImage(path));
  }
  const file = await uploadFileFromPath('file', path);
  if (mediaType === 'AUDIO' && file.content.size > maxAudioBytes) {
    throw new ApiConnectionException('语音不能超过 5 MB', { effect: 'none' });
  }
  if (file.content.size > maxVideoUploadBytes) throw new VideoUploadTooLargeException();
  return file;
}
