import type { AppMode } from '#shared/application/app-mode.ts';

/** What a push says that it is about. It comes from outside, so nothing in it is certain. */
export interface PushNotificationOpen {
  readonly pushDeliveryId?: string;
  /** In capitals, such as `ORDER_CHANGED`. */
  readonly type?: string;
  readonly orderId?: string;
  readonly conversationId?: string;
  readonly supportConversationId?: string;
  /** The role that it is meant for. */
  readonly targetMode?: AppMode;
}
