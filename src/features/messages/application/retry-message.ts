/*
 * Sends a failed chat message again by picking the repository call that fits its type and
 * rebuilding that call's arguments from the stored payload. The message's own client id goes along
 * unchanged, so no new one is made here. What can't be rebuilt, or isn't allowed in the current
 * mode, is refused with an error whose text people can read. Since the function is async, such a
 * refusal reaches the caller as a rejected promise, as does a failure of the repository.
 */
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import { ReadableError } from '#core/errors/readable-error.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import { chatPayloadDouble, chatPayloadInt, chatPayloadText } from '#shared/format/chat-payload.ts';
import type { ConversationRepository, OutgoingType } from '../domain/conversation-repository.ts';

/** Why a message can't be sent again, as people read it. */
export class MessageRetryException extends ReadableError {
  override readonly name = 'MessageRetryException';
}

/** Sends a failed message again, as the newest one. */
export async function retryMessage(
  repository: ConversationRepository,
  message: ConversationMessageModel,
  mode: AppMode,
): Promise<unknown> {
  const { conversationId, clientMessageId: id, payload } = message;
  // The cast only informs the compiler. A type it doesn't name still ends in the default branch at
  // run time.
  const kind = message.type as OutgoingType | 'COUPON' | 'SYSTEM';
  // Anything that isn't marked as failed ends quietly with undefined, before its payload is looked
  // at.
  if (id === undefined || message.deliveryState !== 'failed') return undefined;
  // Runs while the arguments of a send are being put together, so a missing value throws before
  // the repository is called.
  const required = (key: string, label: string) => {
    const value = chatPayloadText(payload, key);
    if (value === undefined) throw new MessageRetryException(`${label}信息不完整，无法重新发送`);
    return value;
  };
  // Called ahead of `required`: in the wrong mode people are told to switch, even if the payload
  // is incomplete too.
  const onlyForWorkers = (what: string) => {
    if (mode !== 'worker') throw new MessageRetryException(`请切换到技师模式后${what}`);
  };

  switch (kind) {
    case 'TEXT':
      return repository.send(conversationId, id, message.content);
    case 'IMAGE':
    case 'AUDIO':
    case 'VIDEO':
      return repository.sendMediaAgain(message);
    case 'LOCATION': {
      const latitude = chatPayloadDouble(payload, 'latitude');
      const longitude = chatPayloadDouble(payload, 'longitude');
      const name = chatPayloadText(payload, 'name');
      // Compared with undefined and not by truthiness, because 0 is a valid latitude or longitude.
      if (latitude === undefined || longitude === undefined || name === undefined) {
        throw new MessageRetryException('位置信息不完整，无法重新发送');
      }
      // Optional details are left out altogether when missing, while an accuracy of 0 is still
      // passed on.
      const address = chatPayloadText(payload, 'address');
      const accuracyMeters = chatPayloadInt(payload, 'accuracyMeters');
      return repository.sendLocation(conversationId, id, {
        latitude,
        longitude,
        name,
        ...(address !== undefined && { address }),
        ...(accuracyMeters !== undefined && { accuracyMeters }),
      });
    }
    case 'ORDER':
      return repository.sendOrder(conversationId, id, required('orderId', '订单'));
    case 'COUPON_GRANT':
      onlyForWorkers('发放优惠券');
      return repository.sendCouponGrant(conversationId, id, required('templateId', '技师券'));
    case 'SERVICE_ITEM':
      onlyForWorkers('发送服务项目');
      return repository.sendServiceItem(conversationId, id, required('serviceItemId', '服务项目'));
    case 'COUPON':
      throw new MessageRetryException('用户优惠券不支持通过聊天发送');
    default:
      // Checked by the compiler alone: an outgoing type added without a case of its own no longer
      // fits 'SYSTEM' and stops the build here.
      kind satisfies 'SYSTEM';
      throw new MessageRetryException('这条消息无法重新发送');
  }
}
