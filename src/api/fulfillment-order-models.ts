import {
  anyAsText,
  dropped,
  integer,
  type JsonObject,
  lenient,
  list,
  type ModelOf,
  mapped,
  number,
  optional,
  pageOf,
  record,
  text,
  timestamp,
  trueOnlyWhenTrue,
  trueUnlessFalse,
  wholeNumber,
  withDefault,
} from './json/index.ts';

export const FulfillmentOrderServiceModel = record({
  name: text,
  coverImageUrl: optional(text),
  /** Of one unit. */
  durationMinutes: integer,
  quantity: withDefault(wholeNumber, 1),
  amountCents: dropped(integer),
});
export type FulfillmentOrderServiceModel = ModelOf<typeof FulfillmentOrderServiceModel>;

export const FulfillmentOrderWorkerModel = record({
  id: optional(text),
  workerNo: text,
  displayName: text,
  avatarUrl: optional(text),
});
export type FulfillmentOrderWorkerModel = ModelOf<typeof FulfillmentOrderWorkerModel>;

export const FulfillmentOrderCustomerModel = record({
  id: optional(text),
  displayName: text,
  avatarUrl: optional(text),
});
export type FulfillmentOrderCustomerModel = ModelOf<typeof FulfillmentOrderCustomerModel>;

/** Where the visit takes place, and whom the technician meets there. */
export const FulfillmentOrderAddressModel = record({
  region: text,
  detail: optional(text),
  contactName: optional(text),
  contactPhone: text,
  latitude: optional(number),
  longitude: optional(number),
});
export type FulfillmentOrderAddressModel = ModelOf<typeof FulfillmentOrderAddressModel>;

/** The address in one line. */
export function displayAddress({ detail, region }: FulfillmentOrderAddressModel) {
  return detail?.trim() || region.trim();
}

/** What the customer pays. */
export const FulfillmentOrderAmountModel = record({
  serviceCents: integer,
  fareCents: integer,
  totalCents: integer,
});
export type FulfillmentOrderAmountModel = ModelOf<typeof FulfillmentOrderAmountModel>;

/** What the technician earns. The gross amounts are those before deductions. */
export const FulfillmentOrderWorkerIncomeModel = record({
  /** `ESTIMATED`, `CALCULATING`, `PENDING`, `READY`, `PROCESSING`, `SUCCEEDED`, `FAILED`, `CANCELLED`. */
  status: text,
  eligibleAt: lenient(timestamp),
  serviceCents: optional(wholeNumber),
  fareCents: optional(wholeNumber),
  grossServiceCents: optional(wholeNumber),
  grossFareCents: optional(wholeNumber),
  paymentFeeCents: optional(wholeNumber),
  /** Absent while the income is being calculated. */
  totalCents: optional(wholeNumber),
});
export type FulfillmentOrderWorkerIncomeModel = ModelOf<typeof FulfillmentOrderWorkerIncomeModel>;

export const FulfillmentOrderRefundModel = record({
  id: dropped(text),
  refundNo: text,
  /** `CREATED`, `PROCESSING`, `SUCCEEDED`, `FAILED`, `CLOSED`. */
  status: text,
  providerState: dropped(optional(text)),
  amountCents: integer,
  serviceRefundCents: withDefault(wholeNumber, 0),
  fareRefundCents: withDefault(wholeNumber, 0),
  requestedAt: lenient(timestamp),
  completedAt: lenient(timestamp),
});
export type FulfillmentOrderRefundModel = ModelOf<typeof FulfillmentOrderRefundModel>;

/** The technician's last reported position. */
export const FulfillmentOrderLiveLocationModel = record({
  latitude: number,
  longitude: number,
  accuracyMeters: dropped(number),
  acquiredAt: timestamp,
});
export type FulfillmentOrderLiveLocationModel = ModelOf<typeof FulfillmentOrderLiveLocationModel>;

/** The customer shows this code to the technician, who can't start the service without it. */
export const FulfillmentOrderServiceStartVerificationModel = record({ code: text, codeLength: wholeNumber });
export type FulfillmentOrderServiceStartVerificationModel = ModelOf<
  typeof FulfillmentOrderServiceStartVerificationModel
>;

export const FulfillmentOrderCancellationPolicyModel = record({
  customerUnreachableWaitMinutes: dropped(integer),
  customerUnreachableEmptyOrderFeeCents: dropped(integer),
  arrivalPersonalCancellationServiceDeductionRateBasisPoints: dropped(integer),
  taxiCancellationThresholdMinutes: dropped(integer),
  taxiCancellationEarlyFeeCents: dropped(integer),
  taxiCancellationLateFeeCents: dropped(integer),
  transitCancellationThresholdMinutes: dropped(integer),
  transitCancellationEarlyFeeCents: dropped(integer),
  transitCancellationLateFeeCents: dropped(integer),
});

/** An order, the same for the customer and for the technician. Amounts are in cents. */
export const FulfillmentOrderModel = mapped(
  record({
    /** Grows with every change of the order: a whole number of any size. */
    syncRevision: optional(anyAsText),
    id: text,
    /** The number that people see. */
    orderNo: text,
    /**
     * `PENDING_PAYMENT`, `PENDING_WORKER_ACCEPTANCE`, `ACCEPTED`, `EN_ROUTE`, `ARRIVED`, `IN_SERVICE`,
     * `COMPLETED`, `CANCELLED`.
     */
    status: text,
    /**
     * The status with refunds and after-sales in mind: also `TRANSACTION_SUCCEEDED`, `TRANSACTION_CANCELLED`,
     * `AFTER_SALE_PROCESSING`, `REFUNDING`, `REFUND_FAILED`, `PARTIAL_REFUND_SUCCEEDED`, `REFUND_SUCCEEDED`.
     */
    displayStatus: optional(text),
    afterSaleStatus: optional(text),
    afterSaleActionDeadlineAt: lenient(timestamp),
    activeServiceIncidentStatus: optional(text),
    /** `CUSTOMER_UNREACHABLE`, `SYSTEM_CANCELLED` and others. */
    cancelType: optional(text),
    succeededRefundAmountCents: withDefault(wholeNumber, 0),
    service: FulfillmentOrderServiceModel,
    worker: FulfillmentOrderWorkerModel,
    customer: lenient(FulfillmentOrderCustomerModel),
    customerRemark: optional(text),
    travelMode: dropped(optional(text)),
    appointmentStartAt: timestamp,
    appointmentEndAt: dropped(timestamp),
    address: FulfillmentOrderAddressModel,
    amount: FulfillmentOrderAmountModel,
    workerIncome: lenient(FulfillmentOrderWorkerIncomeModel),
    refund: lenient(FulfillmentOrderRefundModel),
    refunds: lenient(list(FulfillmentOrderRefundModel), []),
    cancellationPolicy: dropped(lenient(FulfillmentOrderCancellationPolicyModel)),
    acceptedAt: lenient(timestamp),
    departedAt: lenient(timestamp),
    arrivedAt: lenient(timestamp),
    serviceStartedAt: lenient(timestamp),
    /** From here the way and the service are timed. */
    fulfillmentTimerStartedAt: lenient(timestamp),
    /** The visit was ended early. */
    fulfillmentEndedAt: lenient(timestamp),
    /** From here on the technician has nothing more to do. */
    fulfillmentCancellationConfirmedAt: lenient(timestamp),
    canEndFulfillment: trueOnlyWhenTrue,
    canResumeFulfillment: trueOnlyWhenTrue,
    canCompleteWhilePaused: trueOnlyWhenTrue,
    completedAt: lenient(timestamp),
    afterSaleApplyDeadlineAt: lenient(timestamp),
    reviewedAt: lenient(timestamp),
    createdAt: timestamp,
    paymentExpiresAt: lenient(timestamp),
    workerAcceptanceDeadlineAt: lenient(timestamp),
    workerLiveLocation: lenient(FulfillmentOrderLiveLocationModel),
    serviceStartVerification: lenient(FulfillmentOrderServiceStartVerificationModel),
    requireServiceStartCode: trueUnlessFalse,
  }),
  (order, json) => ({
    ...order,
    displayStatus: order.displayStatus ?? order.status,
    /**
     * What the order was read from, for the order cache, which reads it again. The revision is a text
     * in it, since a JSON number would lose digits on its way through the cache.
     */
    rawJson: Object.freeze<JsonObject>({
      ...json,
      ...(order.syncRevision !== undefined && { syncRevision: order.syncRevision }),
    }),
  }),
);
export type FulfillmentOrderModel = ModelOf<typeof FulfillmentOrderModel>;

/** Whether "现场已结束" says more about the order than its status does. */
export function showOnsiteEndedStatus({ fulfillmentEndedAt, displayStatus, status }: FulfillmentOrderModel) {
  return (
    fulfillmentEndedAt !== undefined &&
    displayStatus === status &&
    ['EN_ROUTE', 'ARRIVED', 'IN_SERVICE'].includes(status)
  );
}

export const FulfillmentOrderPageModel = pageOf(
  FulfillmentOrderModel,
  record({ page: integer, pageSize: integer, total: integer }),
);
export type FulfillmentOrderPageModel = ModelOf<typeof FulfillmentOrderPageModel>;
