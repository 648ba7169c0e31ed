import {
  boolean,
  dropped,
  integer,
  type JsonReader,
  list,
  type ModelOf,
  optional,
  pageOf,
  record,
  text,
  timestamp,
  withDefault,
} from './json/index.ts';

export const portalPageOf = <Item, Wire>(item: JsonReader<Item, Wire>) =>
  pageOf(item, record({ total: integer }));

/** A message of the platform to this account. */
export const PortalNotificationModel = record({
  id: text,
  title: text,
  content: text,
  publishedAt: timestamp,
  /** Absent while unread. */
  readAt: optional(timestamp),
});
export type PortalNotificationModel = ModelOf<typeof PortalNotificationModel>;

export const PortalAnnouncementModel = record({
  id: text,
  title: text,
  summary: optional(text),
  content: text,
  pinned: withDefault(boolean, false),
  publishedAt: timestamp,
});
export type PortalAnnouncementModel = ModelOf<typeof PortalAnnouncementModel>;

/** A picture that came with a feedback or a report. */
export const PortalFeedbackAttachmentModel = record({
  id: text,
  mimeType: dropped(text),
  fileSizeBytes: dropped(integer),
  sortOrder: dropped(integer),
});
export type PortalFeedbackAttachmentModel = ModelOf<typeof PortalFeedbackAttachmentModel>;

export const PortalFeedbackMessageModel = record({
  id: dropped(text),
  /** `ADMIN` for the platform's staff. */
  senderType: text,
  senderName: optional(text),
  content: text,
  createdAt: timestamp,
});
export type PortalFeedbackMessageModel = ModelOf<typeof PortalFeedbackMessageModel>;

/** A feedback and what was written about it. With the category `APPEAL` it disputes a fee. */
export const PortalFeedbackModel = record({
  id: text,
  category: text,
  subject: text,
  /** `CLOSED` and, for appeals, `WAITING_USER`, `IN_PROGRESS`, `RESOLVED`. */
  status: text,
  createdAt: timestamp,
  lastMessageAt: dropped(timestamp),
  orderId: dropped(optional(text)),
  orderNo: optional(text),
  /** `CHARGE`, `REFUND` or `SERVICE`. */
  appealReason: optional(text),
  resolution: optional(text),
  contactMasked: optional(text),
  attachments: withDefault(list(PortalFeedbackAttachmentModel), []),
  messages: withDefault(list(PortalFeedbackMessageModel), []),
});
export type PortalFeedbackModel = ModelOf<typeof PortalFeedbackModel>;

export const PortalReportModel = record({
  id: text,
  targetType: text,
  targetId: optional(text),
  category: text,
  description: text,
  status: text,
  resolution: optional(text),
  attachments: withDefault(list(PortalFeedbackAttachmentModel), []),
  createdAt: timestamp,
});
export type PortalReportModel = ModelOf<typeof PortalReportModel>;
