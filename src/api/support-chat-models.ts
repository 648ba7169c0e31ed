import { WorkerOfferedServiceModel } from './customer-workers-models.ts';
import {
  boolean,
  dropped,
  integer,
  jsonObject,
  lenient,
  list,
  type ModelOf,
  mapped,
  number,
  optional,
  record,
  text,
  timestamp,
  trueOnlyWhenTrue,
  whereReadable,
  withDefault,
} from './json/index.ts';

/** A named point, in GCJ-02. */
export const SupportLocation = record({
  id: dropped(optional(text)),
  /** Shared by the app and not by hand. */
  automatic: trueOnlyWhenTrue,
  name: text,
  latitude: number,
  longitude: number,
});
export type SupportLocation = ModelOf<typeof SupportLocation>;

const StoredSupportConversation = record({
  id: text,
  status: text,
  latestSequence: dropped(integer),
  unreadCount: integer,
  assignedAdminDisplayName: optional(text),
  location: whereReadable(SupportLocation),
});

/** A customer's one conversation with the platform's staff. */
export interface SupportConversation extends ModelOf<typeof StoredSupportConversation> {
  readonly lastMessagePreview?: string;
}
export const SupportConversation = mapped(
  StoredSupportConversation,
  (conversation): SupportConversation => conversation,
);

/** What the newest message that nobody has read says. */
export const SupportUnreadPreview = record({
  sequence: withDefault(integer, 0),
  text: optional(text),
});

/** A technician whom the staff recommends, and for where. */
export const SupportRecommendation = mapped(
  record({
    gold: withDefault(boolean, false),
    location: SupportLocation,
    locationMessageId: dropped(text),
    worker: record({
      workerNo: text,
      displayName: text,
      avatarUrl: optional(text),
      distanceMeters: dropped(optional(integer)),
      averageRating: dropped(optional(number)),
      yearsExperience: dropped(optional(integer)),
      realPersonSimilarityPercent: dropped(optional(integer)),
      services: dropped(list(WorkerOfferedServiceModel)),
    }),
  }),
  ({ gold, location, worker }) => ({ gold, location, ...worker }),
);
export type SupportRecommendation = ModelOf<typeof SupportRecommendation>;

const StoredSupportMessage = record({
  id: text,
  sequence: integer,
  /** `CUSTOMER` or `ADMIN`. */
  senderType: text,
  senderDisplayName: lenient(text),
  /**
   * `TEXT`, `IMAGE`, `VIDEO`, `AUDIO`, `LOCATION`, `ORDER`, `WORKER_RECOMMENDATION`, `LOCATION_REQUEST` or
   * `SYSTEM`.
   */
  type: text,
  content: lenient(text, ''),
  createdAt: timestamp,
  /** The id that the sending client chose. */
  clientMessageId: optional(text),
  payload: lenient(jsonObject),
});

/** One whose payload isn't what its type promises has neither, and is read as its plain text. */
export interface SupportMessage extends ModelOf<typeof StoredSupportMessage> {
  readonly location?: SupportLocation | undefined;
  readonly recommendation?: SupportRecommendation | undefined;
  /** Where a copy of the message's picture lies. */
  readonly cachedImagePath?: string;
}

export const SupportMessage = mapped(
  StoredSupportMessage,
  (message): SupportMessage => ({
    ...message,
    ...(message.type === 'LOCATION' && {
      location: whereReadable(SupportLocation).fromJson(message.payload),
    }),
    ...(message.type === 'WORKER_RECOMMENDATION' && {
      recommendation: whereReadable(SupportRecommendation).fromJson(message.payload),
    }),
  }),
);

export const SupportMessagePage = record({
  conversation: SupportConversation,
  items: list(SupportMessage),
  hasMore: boolean,
  /** Everything up to this message was delivered. */
  syncSequence: integer,
});
export type SupportMessagePage = ModelOf<typeof SupportMessagePage>;

/** An order as the support chat shows it. What a message doesn't say of it stays empty. */
export const SupportOrder = mapped(
  record({
    orderId: lenient(text, ''),
    orderNo: lenient(text, ''),
    serviceName: lenient(text, ''),
    status: lenient(text, ''),
    serviceCoverImageUrl: lenient(text),
    appointmentStartAt: lenient(text),
    paidTotalCents: lenient(integer),
    viewerRole: lenient(text),
  }),
  ({ orderId, paidTotalCents, viewerRole, ...order }) => ({
    ...order,
    id: orderId,
    amountCents: paidTotalCents,
    /** It opens among the technician's orders. */
    workerView: viewerRole === 'WORKER',
  }),
);
export type SupportOrder = ModelOf<typeof SupportOrder>;

/** A file that the customer sends. Videos have a cover and, like voice, a length. */
export interface SupportAttachment {
  readonly mediaType: 'IMAGE' | 'AUDIO' | 'VIDEO';
  readonly path: string;
  readonly thumbnailPath?: string;
  readonly durationSeconds?: number;
}
