import { dropped, integer, type ModelOf, record, trueOnlyWhenTrue } from './json/index.ts';

/**
 * What a visit costs that doesn't come about. Fees are in cents, rates in basis points. A cancellation is early
 * within the threshold after the technician set off; a threshold below 1 means that none is.
 */
export const CustomerUnreachablePolicyModel = record({
  customerUnreachableWaitMinutes: integer,
  customerUnreachableEmptyOrderFeeCents: integer,
  arrivalPersonalCancellationServiceDeductionRateBasisPoints: integer,
  taxiCancellationThresholdMinutes: integer,
  taxiCancellationEarlyFeeCents: integer,
  taxiCancellationLateFeeCents: integer,
  transitCancellationThresholdMinutes: integer,
  transitCancellationEarlyFeeCents: integer,
  transitCancellationLateFeeCents: integer,
});
export type CustomerUnreachablePolicyModel = ModelOf<typeof CustomerUnreachablePolicyModel>;

export const BookingSettingsModel = record({
  alipayPaymentEnabled: dropped(trueOnlyWhenTrue),
  /** The least time between now and the start of a booking. */
  minimumBookingLeadMinutes: integer,
  timeSlotMinutes: dropped(integer),
  customerUnreachablePolicy: CustomerUnreachablePolicyModel,
});
export type BookingSettingsModel = ModelOf<typeof BookingSettingsModel>;
