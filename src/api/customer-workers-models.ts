import {
  boolean,
  dropped,
  integer,
  kind,
  knownText,
  lenient,
  list,
  listOfFitting,
  type ModelOf,
  number,
  oneOf,
  optional,
  pageOf,
  record,
  text,
  timestamp,
  wholeNumber,
  withDefault,
} from './json/index.ts';

/** A service as a technician offers it. The price is in cents, for one unit of the given length. */
export const WorkerOfferedServiceModel = record({
  id: text,
  name: text,
  subtitle: optional(text),
  durationMinutes: integer,
  priceCents: integer,
  coverImageUrl: optional(text),
});
export type WorkerOfferedServiceModel = ModelOf<typeof WorkerOfferedServiceModel>;

export const CustomerWorkerGalleryImageModel = record({ id: dropped(text), imageUrl: text });
export type CustomerWorkerGalleryImageModel = ModelOf<typeof CustomerWorkerGalleryImageModel>;

export const CustomerWorkerOrderCountDisplayModel = record({
  count: withDefault(wholeNumber, 0),
  label: withDefault(text, '年接单'),
  periodDays: dropped(optional(number)),
});
export type CustomerWorkerOrderCountDisplayModel = ModelOf<typeof CustomerWorkerOrderCountDisplayModel>;

/** All that matters of a service centre is that the technician has one. */
export const CustomerWorkerServiceCenterModel = record({
  latitude: dropped(number),
  longitude: dropped(number),
  coordinateSystem: dropped(text),
});
export type CustomerWorkerServiceCenterModel = ModelOf<typeof CustomerWorkerServiceCenterModel>;

export const CustomerWorkerBadgeModel = record({
  code: text,
  label: text,
  kind: lenient(oneOf({ ACHIEVEMENT: 'achievement', TRUST: 'trust' }), 'trust'),
});
export type CustomerWorkerBadgeModel = ModelOf<typeof CustomerWorkerBadgeModel>;

/** A time at which a visit can begin: a day, and the time of day as the backend writes it. */
export const CustomerWorkerAvailableSlotModel = record({ date: timestamp, startTime: text });
export type CustomerWorkerAvailableSlotModel = ModelOf<typeof CustomerWorkerAvailableSlotModel>;

/** The signed-in person's own vote about a review. */
const workerReviewFeedback = knownText({ USEFUL: 'useful', NOT_USEFUL: 'notUseful' });
export type WorkerReviewFeedback = NonNullable<ModelOf<typeof workerReviewFeedback>>;

export const CustomerWorkerReviewTagModel = record({ code: text, label: text });
export type CustomerWorkerReviewTagModel = ModelOf<typeof CustomerWorkerReviewTagModel>;

export const CustomerWorkerReviewModel = record({
  id: text,
  rating: wholeNumber,
  techniqueRating: wholeNumber,
  serviceRating: wholeNumber,
  tagCodes: list(text),
  tags: withDefault(list(CustomerWorkerReviewTagModel), []),
  content: optional(text),
  anonymous: boolean,
  reviewerDisplayName: text,
  serviceName: text,
  createdAt: timestamp,
  viewCount: withDefault(wholeNumber, 0),
  usefulCount: withDefault(wholeNumber, 0),
  notUsefulCount: withDefault(wholeNumber, 0),
  viewerFeedback: optional(workerReviewFeedback),
});
export type CustomerWorkerReviewModel = ModelOf<typeof CustomerWorkerReviewModel>;

export const WorkerReviewFeedbackResult = record({
  value: optional(workerReviewFeedback),
  usefulCount: wholeNumber,
  notUsefulCount: wholeNumber,
});
export type WorkerReviewFeedbackResult = ModelOf<typeof WorkerReviewFeedbackResult>;

/** A technician as customers see them. Distances are in metres. */
export const CustomerWorkerModel = record({
  accountId: text,
  supportedTravelModes: withDefault(list(text), ['TAXI', 'TRANSIT']),
  /** Identifies the technician in every address. */
  workerNo: text,
  displayName: text,
  avatarUrl: optional(text),
  yearsExperience: optional(integer),
  introduction: optional(text),
  distanceMeters: integer,
  withinServiceArea: withDefault(boolean, true),
  /** How much the photos look like the person, in percent. */
  realPersonSimilarityPercent: optional(wholeNumber),
  services: list(WorkerOfferedServiceModel),
  /** `MALE` or `FEMALE`. */
  gender: optional(text),
  ethnicityCode: dropped(optional(text)),
  ethnicityName: optional(text),
  heightCm: optional(wholeNumber),
  weightKg: optional(number),
  chineseZodiac: dropped(optional(text)),
  chineseZodiacName: optional(text),
  constellation: dropped(optional(text)),
  constellationName: optional(text),
  galleryImages: withDefault(list(CustomerWorkerGalleryImageModel), []),
  averageRating: optional(number),
  reviewCount: withDefault(wholeNumber, 0),
  completedOrderCount30d: dropped(optional(number)),
  completedOrderCount60d: dropped(optional(number)),
  completedOrderCount365d: dropped(optional(number)),
  orderCountDisplay: lenient(CustomerWorkerOrderCountDisplayModel),
  serviceCenterName: optional(text),
  recentReviews: withDefault(list(CustomerWorkerReviewModel), []),
  serviceCenter: lenient(CustomerWorkerServiceCenterModel),
  badges: withDefault(list(CustomerWorkerBadgeModel), []),
  firstAvailableSlot: lenient(CustomerWorkerAvailableSlotModel),
  workStatus: lenient(oneOf({ AVAILABLE: 'available', BUSY: 'busy', OFFLINE: 'offline' }), 'available'),
  followerAvatarUrls: withDefault(listOfFitting(text), []),
  featuredReview: optional(text),
});
export type CustomerWorkerModel = ModelOf<typeof CustomerWorkerModel>;

export const CustomerWorkerPageModel = pageOf(CustomerWorkerModel, record({ total: integer }));
export type CustomerWorkerPageModel = ModelOf<typeof CustomerWorkerPageModel>;

export const FollowedWorkerModel = record({ worker: CustomerWorkerModel, followedAt: timestamp });
export type FollowedWorkerModel = ModelOf<typeof FollowedWorkerModel>;

export const FollowedWorkerPageModel = pageOf(FollowedWorkerModel, record({ total: wholeNumber }));
export type FollowedWorkerPageModel = ModelOf<typeof FollowedWorkerPageModel>;

/** A technician whose page the customer has opened. */
export const ViewedWorkerModel = record({ worker: CustomerWorkerModel, lastViewedAt: timestamp });
export type ViewedWorkerModel = ModelOf<typeof ViewedWorkerModel>;

export const ViewedWorkerPageModel = pageOf(ViewedWorkerModel, record({ total: wholeNumber }));
export type ViewedWorkerPageModel = ModelOf<typeof ViewedWorkerPageModel>;

/** The rules of a fare: distances in metres, prices in cents, times of day in minutes. */
export const FarePolicySnapshotModel = record({
  transitFlatFareCents: integer,
  fareDaytimeStartMinute: integer,
  fareDaytimeEndMinute: integer,
  fareBaseDistanceMeters: integer,
  fareTier1EndMeters: integer,
  dayBaseFareCents: integer,
  dayTier1PerKilometerCents: integer,
  dayTier2PerKilometerCents: integer,
  nightBaseFareCents: integer,
  nightTier1PerKilometerCents: integer,
  nightTier2PerKilometerCents: integer,
});
export type FarePolicySnapshotModel = ModelOf<typeof FarePolicySnapshotModel>;

/** What a technician's way to one visit costs. An order names the quote while it lasts. */
export const FareEstimateModel = record({
  travelMode: text,
  distanceMeters: integer,
  drivingDistanceMeters: dropped(optional(integer)),
  straightLineDistanceMeters: dropped(optional(integer)),
  freeTravelEnabled: boolean,
  freeTravelDistanceMeters: integer,
  withinFreeDistance: boolean,
  oneWayFareCents: integer,
  totalFareCents: integer,
  fareBelongsToWorker: dropped(boolean),
  policySnapshot: FarePolicySnapshotModel,
  fareQuoteId: text,
  fareQuoteExpiresAt: timestamp,
});
export type FareEstimateModel = ModelOf<typeof FareEstimateModel>;

const notNegative = kind<number>(
  'an integer',
  (json, written) => integer.accepts(json, written) && Number(json) >= 0,
  (json) => json,
);

export const CustomerDrivingRouteModel = record({
  distanceMeters: notNegative,
  durationSeconds: notNegative,
});
export type CustomerDrivingRouteModel = ModelOf<typeof CustomerDrivingRouteModel>;
