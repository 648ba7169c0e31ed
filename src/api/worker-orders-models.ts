import {
  boolean,
  checked,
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
  businessDate: checked(text),
  todayIncomeCents: checked(wholeNumber),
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
  latitude: checked(number),
  longitude: checked(number),
  accuracyMeters: checked(number),
  locationAcquiredAt: checked(timestamp),
});
export type WorkerArrivalLocationCheckModel = ModelOf<typeof WorkerArrivalLocationCheckModel>;

/** What breaking off a visit would mean, in cents. The compensation is absent until it is known. */
export const WorkerServiceDisputeRefundPreviewModel = record({
  refundAmountCents: wholeNumber,
  cancellationFeeCents: checked(wholeNumber),
  serviceRefundCents: checked(wholeNumber),
  fareRefundCents: checked(wholeNumber),
  remainingRefundableAmountCents: checked(wholeNumber),
  compensationServiceCents: optional(wholeNumber),
  compensationFareCents: optional(wholeNumber),
});
export type WorkerServiceDisputeRefundPreviewModel = ModelOf<typeof WorkerServiceDisputeRefundPreviewModel>;
