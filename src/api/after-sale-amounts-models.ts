import { type ModelOf, optional, record, text, wholeNumber } from './json/index.ts';

/** An amount in cents, and which part of it belongs to the service and which to the fare. */
export const AfterSaleAmountsModel = record({
  serviceCents: wholeNumber,
  fareCents: wholeNumber,
  totalCents: wholeNumber,
  /** What the customer gets back then. */
  refundCents: optional(wholeNumber),
});
export type AfterSaleAmountsModel = ModelOf<typeof AfterSaleAmountsModel>;

/** What a customer still pays, in cents, who couldn't be reached at the door. */
const unreachableFee = {
  serviceDeductionCents: wholeNumber,
  fareDeductionCents: wholeNumber,
  totalDeductionCents: wholeNumber,
};

export const CustomerUnreachableFeePlanModel = record(unreachableFee);
export type CustomerUnreachableFeePlanModel = ModelOf<typeof CustomerUnreachableFeePlanModel>;

/** The same with what the technician gets of it. */
export const WorkerUnreachableFeePlanModel = record({
  ...unreachableFee,
  compensationCents: optional(wholeNumber),
  compensationServiceCents: optional(wholeNumber),
  compensationFareCents: optional(wholeNumber),
  /** `ESTIMATED`, `PENDING`, `SUCCEEDED`, `CANCELLED`. */
  compensationStatus: text,
});
export type WorkerUnreachableFeePlanModel = ModelOf<typeof WorkerUnreachableFeePlanModel>;
