import { uploadFileFromPath } from '#core/media/upload-file.ts';
import { type PreparedUploadImage, preparedUploadImageMultipartFile } from '#core/media/upload-image.ts';
import { uploadImages } from '#core/media/upload-image-preprocessor.ts';
import type { ApiRequest } from './client/api-client.ts';
import {
  ConversationEventPageModel,
  ConversationMessageModel,
  ConversationModel,
  type ConversationOrderViewerRole,
  ConversationPageModel,
  ConversationServiceBookingModel,
  ConversationSharedOrderModel,
  ConversationSharedServiceItemModel,
} from './conversations-models.ts';
import {
  type AccessToken,
  type DownloadProgress,
  Endpoint,
  mediaTimeoutMs,
  nothing,
  type PageRequest,
  path,
  type RequestOptions,
  videoTimeoutMs,
} from './endpoint.ts';
import { itemsOf, list, mapped, oneOf, property, record, text, withDefault } from './json/index.ts';
import { ResumableVideoUpload } from './uploads/resumable-video-upload.ts';

export interface SharedPlace {
  readonly latitude: number;
  readonly longitude: number;
  readonly name: string;
  readonly address?: string;
  readonly accuracyMeters?: number;
}

/** The three sizes in which a picture is sent. */
interface PreparedMessageImages {
  readonly image?: PreparedUploadImage;
  readonly thumbnail?: PreparedUploadImage;
  readonly immediateThumbnail?: PreparedUploadImage;
}

const statusesByOrder = mapped(itemsOf(record({ orderId: text, status: text })), (orders) =>
  Object.fromEntries(orders.map(({ orderId, status }) => [orderId, status])),
);

const viewerRole = property('viewerRole', oneOf({ CUSTOMER: 'customer', WORKER: 'worker' }));

const fileOf = (conversationId: string, messageId: string) =>
  path`/account/conversations/${conversationId}/messages/${messageId}/file`;

/** The conversations between customers and technicians. */
export class ConversationsApi extends Endpoint {
  list(accessToken: AccessToken, query: PageRequest) {
    return this.call('GET', path`/account/conversations`, ConversationPageModel, {
      accessToken,
      query,
    });
  }

  /** The conversation with this person, whether there was one or not. */
  createDirect(accessToken: AccessToken, targetAccountId: string) {
    return this.call('POST', path`/account/conversations/direct`, ConversationModel, {
      accessToken,
      body: { targetAccountId },
    });
  }

  /** What happened after the last event that the caller knows, a hundred events at a time. */
  syncEvents(accessToken: AccessToken, conversationId: string, afterSequence: number) {
    return this.call(
      'GET',
      path`/account/conversations/${conversationId}/events`,
      ConversationEventPageModel,
      { accessToken, query: { afterSequence, limit: 100 } },
    );
  }

  /** Everything up to this event has arrived. `foreground` says that the conversation is on the screen. */
  acknowledgeEvents(
    accessToken: AccessToken,
    conversationId: string,
    afterSequence: number,
    foreground = false,
  ) {
    return this.call('POST', path`/account/conversations/${conversationId}/events/ack`, nothing, {
      accessToken,
      body: { afterSequence, foreground: foreground || undefined },
    });
  }

  /** Everything up to this event was read. */
  markRead(accessToken: AccessToken, conversationId: string, afterSequence: number) {
    return this.call('POST', path`/account/conversations/${conversationId}/read`, nothing, {
      accessToken,
      body: { afterSequence },
    });
  }

  send(accessToken: AccessToken, conversationId: string, clientMessageId: string, content: string) {
    return this.call(
      'POST',
      path`/account/conversations/${conversationId}/messages`,
      ConversationMessageModel,
      { accessToken, body: { clientMessageId, content } },
    );
  }

  sendLocation(
    accessToken: AccessToken,
    conversationId: string,
    clientMessageId: string,
    { latitude, longitude, name, address, accuracyMeters }: SharedPlace,
  ) {
    return this.#sendMessage(accessToken, conversationId, 'location', {
      body: {
        clientMessageId,
        latitude,
        longitude,
        name,
        address,
        accuracyMeters,
      },
    });
  }

  sendOrder(accessToken: AccessToken, conversationId: string, clientMessageId: string, orderId: string) {
    return this.#sendMessage(accessToken, conversationId, 'order', {
      body: { clientMessageId, orderId },
    });
  }

  sendCouponGrant(
    accessToken: AccessToken,
    conversationId: string,
    clientMessageId: string,
    templateId: string,
  ) {
    return this.#sendMessage(accessToken, conversationId, 'coupon-grant', {
      body: { clientMessageId, templateId },
    });
  }

  sendServiceItem(
    accessToken: AccessToken,
    conversationId: string,
    clientMessageId: string,
    serviceItemId: string,
  ) {
    return this.#sendMessage(accessToken, conversationId, 'service-item', {
      body: { clientMessageId, serviceItemId },
    });
  }

  /** Makes those sizes that the caller hasn't prepared. */
  async sendImage(
    accessToken: AccessToken,
    conversationId: string,
    clientMessageId: string,
    imagePath: string,
    prepared: PreparedMessageImages = {},
    signal?: AbortSignal,
  ) {
    const image = prepared.image ?? (await uploadImages.prepare(imagePath));
    const thumbnail = prepared.thumbnail ?? (await uploadImages.prepareThumbnail(imagePath));
    const immediate =
      prepared.immediateThumbnail ?? (await uploadImages.prepareImmediateThumbnail(imagePath));
    const files = [
      preparedUploadImageMultipartFile('file', image),
      preparedUploadImageMultipartFile('thumbnail', thumbnail),
      preparedUploadImageMultipartFile('immediateThumbnail', immediate),
    ];
    const form = { fields: { clientMessageId }, files };
    return this.#sendMedia(accessToken, conversationId, 'image', { form, signal });
  }

  async sendAudio(
    accessToken: AccessToken,
    conversationId: string,
    clientMessageId: string,
    audioPath: string,
    durationSeconds: number,
    signal?: AbortSignal,
  ) {
    const fields = { clientMessageId, durationSeconds: String(durationSeconds) };
    const form = { fields, files: [await uploadFileFromPath('file', audioPath)] };
    return this.#sendMedia(accessToken, conversationId, 'audio', { form, signal });
  }

  /** For small videos; `videoUpload` takes the large ones. */
  async sendVideo(
    accessToken: AccessToken,
    conversationId: string,
    clientMessageId: string,
    videoPath: string,
    durationSeconds: number,
    thumbnailPath?: string,
    { signal, timeoutMs = videoTimeoutMs }: Pick<RequestOptions, 'signal' | 'timeoutMs'> = {},
  ) {
    const fields = { clientMessageId, durationSeconds: String(durationSeconds) };
    const files = [
      await uploadFileFromPath('file', videoPath),
      ...(thumbnailPath ? [await uploadFileFromPath('thumbnail', thumbnailPath)] : []),
    ];
    return this.#sendMedia(accessToken, conversationId, 'video', {
      form: { fields, files },
      timeoutMs,
      signal,
    });
  }

  /** An upload in parts, which can go on after an interruption. Its answer is the message. */
  videoUpload(accessToken: AccessToken, conversationId: string, signal?: AbortSignal) {
    const uploads = this.address(path`/account/conversations/${conversationId}/uploads`);
    const client = { send: (request: ApiRequest) => this.client.send({ ...request, signal }) };
    return new ResumableVideoUpload(client, uploads, accessToken);
  }

  /** The status of each order by its id. Orders that the backend doesn't know are absent. */
  orderStatuses(accessToken: AccessToken, conversationId: string, orderIds: readonly string[]) {
    return this.call(
      'POST',
      path`/account/conversations/${conversationId}/orders/statuses`,
      statusesByOrder,
      { accessToken, body: { orderIds } },
    );
  }

  shareableOrders(accessToken: AccessToken, conversationId: string) {
    return this.call(
      'GET',
      path`/account/conversations/${conversationId}/orders`,
      property('items', withDefault(list(ConversationSharedOrderModel), [])),
      { accessToken },
    );
  }

  shareableServiceItems(accessToken: AccessToken, conversationId: string) {
    return this.call(
      'GET',
      path`/account/conversations/${conversationId}/service-items`,
      property('items', withDefault(list(ConversationSharedServiceItemModel), [])),
      { accessToken },
    );
  }

  orderViewerRole(
    accessToken: AccessToken,
    conversationId: string,
    orderId: string,
  ): Promise<ConversationOrderViewerRole> {
    return this.call(
      'GET',
      path`/account/conversations/${conversationId}/orders/${orderId}/access`,
      viewerRole,
      { accessToken, failureTexts: { answer: '无法确认订单查看身份' } },
    );
  }

  serviceBooking(accessToken: AccessToken, conversationId: string, messageId: string) {
    return this.call(
      'GET',
      path`/account/conversations/${conversationId}/messages/${messageId}/booking`,
      ConversationServiceBookingModel,
      { accessToken },
    );
  }

  messageThumbnail(accessToken: AccessToken, conversationId: string, messageId: string) {
    const thumbnail = path`/account/conversations/${conversationId}/messages/${messageId}/thumbnail`;
    return this.callForBytes(thumbnail, '*/*', {
      accessToken,
      failureTexts: { timeout: '媒体缩略图加载超时，请稍后重试' },
    });
  }

  /** For what shows without being kept; downloads go on for as long as something comes. */
  messageFile(accessToken: AccessToken, conversationId: string, messageId: string) {
    return this.callForBytes(fileOf(conversationId, messageId), '*/*', {
      accessToken,
      timeoutMs: mediaTimeoutMs,
    });
  }

  downloadMessageFile(
    accessToken: AccessToken,
    conversationId: string,
    messageId: string,
    target: string,
    onProgress?: DownloadProgress,
  ) {
    return this.callForFile(fileOf(conversationId, messageId), target, onProgress, {
      accessToken,
      failureTexts: { timeout: '文件加载超时，请稍后重试' },
    });
  }

  #sendMedia(
    accessToken: AccessToken,
    conversationId: string,
    kind: 'image' | 'audio' | 'video',
    content: Pick<RequestOptions, 'form' | 'timeoutMs' | 'signal'>,
  ) {
    return this.#sendMessage(accessToken, conversationId, kind, {
      ...content,
      failureTexts: { timeout: '文件发送超时，请稍后重试' },
    });
  }

  #sendMessage(
    accessToken: AccessToken,
    conversationId: string,
    kind: string,
    content: Pick<RequestOptions, 'body' | 'form' | 'timeoutMs' | 'signal' | 'failureTexts'>,
  ) {
    return this.call(
      'POST',
      path`/account/conversations/${conversationId}/messages/${kind}`,
      ConversationMessageModel,
      { accessToken, ...content },
    );
  }
}
