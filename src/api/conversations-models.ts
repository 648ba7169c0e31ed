import { CustomerWorkerModel } from './customer-workers-models.ts';
import {
  anyAsText,
  boolean,
  dropped,
  jsonObject,
  lenient,
  list,
  listOfReadable,
  type ModelOf,
  mapped,
  optional,
  optionalPageMeta,
  record,
  text,
  timestamp,
  wholeNumber,
  withDefault,
} from './json/index.ts';

/** The other person of a conversation, or the sender of a message. */
export const ConversationAccountModel = record({
  id: text,
  displayName: text,
  avatarUrl: optional(text),
  isWorker: withDefault(boolean, false),
});
export type ConversationAccountModel = ModelOf<typeof ConversationAccountModel>;

export const ConversationLastMessageModel = record({
  preview: withDefault(text, ''),
  createdAt: timestamp,
});
export type ConversationLastMessageModel = ModelOf<typeof ConversationLastMessageModel>;

/**
 * A conversation as the list shows it. The backend numbers the events of each conversation; a read mark is the
 * number of the last event that it covers.
 */
export const ConversationModel = record({
  id: text,
  counterpart: ConversationAccountModel,
  lastMessage: optional(ConversationLastMessageModel),
  unreadCount: wholeNumber,
  latestSequence: withDefault(wholeNumber, 0),
  lastReadSequence: withDefault(wholeNumber, 0),
  updatedAt: timestamp,
});
export type ConversationModel = ModelOf<typeof ConversationModel>;

export const ConversationPageModel = mapped(
  record({
    meta: optionalPageMeta,
    items: withDefault(list(ConversationModel), []),
    /** Conversations that the list must hide. */
    suppressedConversationIds: list(text),
  }),
  ({ meta, ...page }) => ({ ...page, ...meta }),
);
export type ConversationPageModel = ModelOf<typeof ConversationPageModel>;

/**
 * How far a message is on its way to the backend: `queued` waits in the outbox, `uploading` is a video under
 * way, `failed` isn't tried again by itself.
 */
export type ConversationMessageDeliveryState = 'queued' | 'uploading' | 'sending' | 'sent' | 'failed';

const StoredMessage = record({
  id: text,
  conversationId: text,
  /** Absent for what the platform itself posts. */
  sender: optional(ConversationAccountModel),
  /** An `OutgoingType`, such as `TEXT`, or from the backend alone `COUPON` and `SYSTEM`. */
  type: text,
  /** All that an app shows of a kind that it doesn't know. */
  content: text,
  payload: lenient(jsonObject),
  /** The id that the sending client chose before the backend gave one. */
  clientMessageId: optional(text),
  sequence: withDefault(wholeNumber, 0),
  editedAt: optional(timestamp),
  deletedAt: optional(timestamp),
  createdAt: timestamp,
});

export interface ConversationMessageModel extends ModelOf<typeof StoredMessage> {
  readonly deliveryState: ConversationMessageDeliveryState;
  readonly failureMessage?: string;
  readonly localMediaPath?: string;
}

export const ConversationMessageModel = mapped(
  StoredMessage,
  (message): ConversationMessageModel => ({ ...message, deliveryState: 'sent' }),
);

export function isSentBy({ sender }: ConversationMessageModel, accountId: string) {
  return sender?.id === accountId;
}

/** An order card that the platform posted, to remind of its payment. */
export function isPaymentReminder({ type, sender }: ConversationMessageModel) {
  return type === 'ORDER' && !sender;
}

/** A page out of the local store. */
export interface MessagePageModel {
  readonly items: readonly ConversationMessageModel[];
  readonly page: number;
  readonly total: number;
}

export const ConversationEventModel = record({
  id: dropped(text),
  conversationId: text,
  sequence: wholeNumber,
  /** `MESSAGE_CREATED`, `MESSAGE_EDITED`, `MESSAGE_DELETED`, `READ_UPDATED`; others only count as seen. */
  type: text,
  actorAccountId: optional(anyAsText),
  message: optional(ConversationMessageModel),
  payload: optional(jsonObject),
  createdAt: dropped(timestamp),
});
export type ConversationEventModel = ModelOf<typeof ConversationEventModel>;

export const ConversationEventPageModel = record({
  /** One that can't be read must not keep back all that come after it. */
  items: withDefault(listOfReadable(ConversationEventModel), []),
  /** Ask after this one for the next page. */
  cursorSequence: withDefault(wholeNumber, 0),
  latestSequence: withDefault(wholeNumber, 0),
  hasMore: withDefault(boolean, false),
});
export type ConversationEventPageModel = ModelOf<typeof ConversationEventPageModel>;

/** Which part the signed-in account has in an order that was shared in a conversation. */
export type ConversationOrderViewerRole = 'customer' | 'worker';

/** What it takes to book the service of a message. */
export const ConversationServiceBookingModel = record({ worker: CustomerWorkerModel, serviceItemId: text });
export type ConversationServiceBookingModel = ModelOf<typeof ConversationServiceBookingModel>;

export const ConversationSharedServiceItemModel = record({
  serviceItemId: text,
  name: text,
  subtitle: optional(text),
  durationMinutes: wholeNumber,
  priceCents: wholeNumber,
  coverImageUrl: optional(text),
});
export type ConversationSharedServiceItemModel = ModelOf<typeof ConversationSharedServiceItemModel>;

export const ConversationSharedOrderModel = record({
  orderId: text,
  orderNo: text,
  status: text,
  serviceName: text,
  serviceCoverImageUrl: optional(text),
  appointmentStartAt: timestamp,
  workerDisplayName: dropped(text),
  paidTotalCents: wholeNumber,
});
export type ConversationSharedOrderModel = ModelOf<typeof ConversationSharedOrderModel>;
