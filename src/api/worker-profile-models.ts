import {
  dropped,
  integer,
  jsonObject,
  knownText,
  list,
  looseTimestamp,
  type ModelOf,
  mapped,
  number,
  optional,
  record,
  text,
  wholeNumber,
  withDefault,
} from './json/index.ts';

/** How far the technician's application has come. */
const applicationStatus = knownText(
  {
    NOT_APPLIED: 'notApplied',
    DRAFT: 'draft',
    PENDING: 'pending',
    NEEDS_CHANGES: 'needsChanges',
    APPROVED: 'approved',
    REJECTED: 'rejected',
  },
  'notApplied',
);
export type WorkerApplicationStatus = ModelOf<typeof applicationStatus>;

const review = { status: optional(text), rejectionReason: optional(text) };

/** The signed-in technician's own profile and application. */
export const WorkerProfileModel = mapped(
  record({
    applicationStatus,
    workerNo: optional(text),
    phone: optional(text),
    displayName: optional(text),
    avatarUrl: optional(text),
    /** `MALE` or `FEMALE`. */
    gender: optional(text),
    cityName: optional(text),
    yearsExperience: optional(integer),
    introduction: optional(text),
    workStatus: optional(text),
    rejectionReason: optional(text),
    /** What must be corrected: `CERTIFICATION`, `RECEIVING` or `BOTH`. */
    correctionTarget: optional(text),
    submittedAt: optional(looseTimestamp),
    approvedAt: dropped(optional(looseTimestamp)),
    ethnicityCode: optional(text),
    ethnicityName: optional(text),
    heightCm: optional(wholeNumber),
    weightKg: optional(number),
    chineseZodiac: optional(text),
    chineseZodiacName: optional(text),
    constellation: optional(text),
    constellationName: optional(text),
    avatarReview: withDefault(record(review), {}),
    publicProfileReview: withDefault(record({ ...review, proposedDetails: optional(jsonObject) }), {}),
  }),
  ({ avatarReview, publicProfileReview, ...profile }) => ({
    ...profile,
    /** Of a new picture that waits for its review, as are the fields below of new public details. */
    avatarReviewStatus: avatarReview.status,
    avatarReviewRejectionReason: avatarReview.rejectionReason,
    publicProfileReviewStatus: publicProfileReview.status,
    publicProfileReviewRejectionReason: publicProfileReview.rejectionReason,
    proposedDetails: publicProfileReview.proposedDetails,
  }),
);
export type WorkerProfileModel = ModelOf<typeof WorkerProfileModel>;

/** A photo that the technician shows to customers once it is approved. */
export const WorkerGalleryImageModel = record({
  id: text,
  imageUrl: optional(text),
  /** `PENDING`, `APPROVED` or `REJECTED`. */
  status: text,
  sortOrder: dropped(integer),
  rejectionReason: optional(text),
});
export type WorkerGalleryImageModel = ModelOf<typeof WorkerGalleryImageModel>;

export const WorkerGalleryModel = record({
  maximumImages: integer,
  items: list(WorkerGalleryImageModel),
});
export type WorkerGalleryModel = ModelOf<typeof WorkerGalleryModel>;
