import { ConversationMessageModel } from '../conversations-models.ts';
import {
  dropped,
  list,
  type ModelOf,
  optional,
  record,
  text,
  timestamp,
  wholeNumber,
  withDefault,
} from '../json/index.ts';

/** A part that the backend holds. */
export const ConversationUploadPartModel = record({
  /** From 1. */
  partNumber: wholeNumber,
  fileSizeBytes: wholeNumber,
  /** In lower-case hexadecimal. */
  fileSha256: text,
});
export type ConversationUploadPartModel = ModelOf<typeof ConversationUploadPartModel>;

/** An upload as the backend knows it. */
export const ConversationUploadModel = record({
  uploadId: dropped(optional(text)),
  status: dropped(text),
  partSizeBytes: withDefault(wholeNumber, 0),
  partCount: withDefault(wholeNumber, 0),
  uploadedParts: withDefault(list(ConversationUploadPartModel), []),
  expiresAt: dropped(optional(timestamp)),
  message: dropped(optional(ConversationMessageModel)),
});
export type ConversationUploadModel = ModelOf<typeof ConversationUploadModel>;
