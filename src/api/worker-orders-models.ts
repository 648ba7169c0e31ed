import {
  boolean,
  dropped,
  type ModelOf,
  number,
  optional,
  record,
  text,
  timestamp,
  wholeNumber,
} from './json/index.ts';

/** Where a device is or was. */
export interface WorkerPosition {
  readonly latitude: number;
  readonly longitude: number;
  readonly accuracyMeters: number;
  readonly locationAcquiredAt: Date;
}

/** The technician's day in numbers. */
export const WorkerWorkbenchSummaryModel = record({
  businessDate: dropped(text),
  todayIncomeCents: dropped(wholeNumber),
  todayEstimatedIncomeCents: optional(wholeNumber),
  todayOrderCount: wholeNumber,
  pendingOrderCount: wholeNumber,
});
export type WorkerWorkbenchSummaryModel = ModelOf<typeof WorkerWorkbenchSummaryModel>;

/** How far from the customer's door the technician last was. Being out of range is no obstacle. */
export const WorkerArrivalLocationCheckModel = record({
  distanceMeters: wholeNumber,
  allowedRadiusMeters: wholeNumber,
  withinRange: boolean,
  latitude: dropped(number),
  longitude: dropped(number),
  accuracyMeters: dropped(number),
  locationAcquiredAt: dropped(timestamp),
});
export type WorkerArrivalLocationCheckModel = ModelOf<typeof WorkerArrivalLocationCheckModel>;

/** What breaking off a visit would mean, in cents. The compensation is absent until it is known. */
export const WorkerServiceDisputeRefundPreviewModel = record({
  refundAmountCents: wholeNumber,
  cancellationFeeCents: dropped(wholeNumber),
  serviceRefundCents: dropped(wholeNumber),
  fareRefundCents: dropped(wholeNumber),
  remainingRefundableAmountCents: dropped(wholeNumber),
  compensationServiceCents: optional(wholeNumber),
  compensationFareCents: optional(wholeNumber),
});
export type WorkerServiceDisputeRefundPreviewModel = ModelOf<typeof WorkerServiceDisputeRefundPreviewModel>;
