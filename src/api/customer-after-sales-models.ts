import { AfterSaleAmountsModel, CustomerUnreachableFeePlanModel } from './after-sale-amounts-models.ts';
import { FulfillmentOrderModel } from './fulfillment-order-models.ts';
import {
  boolean,
  dropped,
  integer,
  lenient,
  listOfFitting,
  looseTimestamp,
  type ModelOf,
  mapped,
  optional,
  pageOf,
  record,
  text,
  timestamp,
  trueOnlyWhenTrue,
  wholeNumber,
  withDefault,
} from './json/index.ts';

export const CustomerRefundModel = record({
  id: dropped(text),
  refundNo: dropped(text),
  status: dropped(text),
  providerState: dropped(optional(text)),
  amountCents: integer,
  requestedAt: dropped(lenient(timestamp)),
  completedAt: dropped(lenient(timestamp)),
});
export type CustomerRefundModel = ModelOf<typeof CustomerRefundModel>;

export const CustomerOrderAfterSaleOrderModel = record({
  id: text,
  orderNo: dropped(text),
  status: text,
  service: dropped(
    record({
      name: text,
      quantity: optional(wholeNumber),
      durationMinutes: optional(wholeNumber),
      coverImageUrl: optional(text),
    }),
  ),
  worker: dropped(record({ displayName: text, workerNo: text })),
  address: dropped(optional(record({ region: optional(text) }))),
  appointmentStartAt: dropped(optional(looseTimestamp)),
});
export type CustomerOrderAfterSaleOrderModel = ModelOf<typeof CustomerOrderAfterSaleOrderModel>;

/** One round of the negotiation. */
export const CustomerOrderAfterSaleRevisionModel = record({
  id: dropped(optional(text)),
  roundNo: dropped(optional(wholeNumber)),
  trigger: dropped(text),
  orderStatusSnapshot: dropped(optional(text)),
  reasonCode: dropped(optional(text)),
  reasonText: dropped(optional(text)),
  requestedRefundAmountCents: dropped(optional(wholeNumber)),
  serviceRefundCents: dropped(optional(wholeNumber)),
  fareRefundCents: dropped(optional(wholeNumber)),
  /** What this round would keep of the payment. */
  cancellationFeeCents: withDefault(wholeNumber, 0),
  travelMode: dropped(optional(text)),
  departedAt: dropped(lenient(timestamp)),
  createdAt: dropped(lenient(timestamp)),
});
export type CustomerOrderAfterSaleRevisionModel = ModelOf<typeof CustomerOrderAfterSaleRevisionModel>;

/** Money back for an order: who wants how much of it, why, and how far the matter has come. */
export const CustomerOrderAfterSaleModel = mapped(
  record({
    id: text,
    /**
     * Being handled: `PREPARING`, `SUBMITTED`, `UNDER_REVIEW`, `WAITING_CUSTOMER`, `CUSTOMER_REJECTED`,
     * `WAITING_WORKER`, `WORKER_REJECTED`, `APPROVED`, `REFUNDING`, `REFUND_FAILED`. Over: `REFUNDED`,
     * `REJECTED`, `CLOSED`.
     */
    status: text,
    /**
     * `CUSTOMER_UNREACHABLE`, `CUSTOMER_PERSONAL_REASON`, `SERVICE_DISSATISFIED`, `WORKER_CAUSED_CANCELLATION`,
     * `WORKER_NO_SHOW`, `INSUFFICIENT_DURATION`, `EXTRA_FEE_DISPUTE`, `OTHER`.
     */
    reasonCode: text,
    reasonText: optional(text),
    requestedRefundAmountCents: wholeNumber,
    approvedRefundAmountCents: optional(wholeNumber),
    /** The snapshots are those of the moment at which the after-sale began. */
    paidTotalCentsSnapshot: wholeNumber,
    orderStatusSnapshot: optional(text),
    adminNote: optional(text),
    customerActionDeadlineAt: lenient(timestamp),
    createdAt: timestamp,
    reviewedAt: dropped(lenient(timestamp)),
    closedAt: dropped(lenient(timestamp)),
    canRequestPlatformIntervention: optional(boolean),
    canResubmitNegotiation: optional(boolean),
    canWithdraw: withDefault(boolean, false),
    canRespondWorkerCancellation: trueOnlyWhenTrue,
    /** `CUSTOMER` or `WORKER`. */
    initiatorType: withDefault(text, 'CUSTOMER'),
    /** The customer couldn't be reached at the door: the incident that led here. */
    serviceIncidentId: optional(text),
    customerFeePlan: lenient(CustomerUnreachableFeePlanModel),
    /** What the technician proposes to keep of the payment. */
    customerDeduction: lenient(AfterSaleAmountsModel),
    /** `CUSTOMER_WITHDREW`, `WORKER_WITHDREW`, `CUSTOMER_RECONNECTED`, `ADMIN_CLOSED`. */
    closeReason: optional(text),
    /** The last one is the latest. */
    negotiationHistory: withDefault(listOfFitting(CustomerOrderAfterSaleRevisionModel), []),
    order: CustomerOrderAfterSaleOrderModel,
    refund: lenient(CustomerRefundModel),
  }),
  (afterSale) => {
    const failedToAgree = afterSale.status === 'WORKER_REJECTED';
    return {
      ...afterSale,
      canRequestPlatformIntervention: afterSale.canRequestPlatformIntervention ?? failedToAgree,
      canResubmitNegotiation: afterSale.canResubmitNegotiation ?? failedToAgree,
    };
  },
);
export type CustomerOrderAfterSaleModel = ModelOf<typeof CustomerOrderAfterSaleModel>;

export const CustomerOrderAfterSalePageModel = pageOf(
  CustomerOrderAfterSaleModel,
  record({ page: dropped(integer), pageSize: integer, total: integer }),
);
export type CustomerOrderAfterSalePageModel = ModelOf<typeof CustomerOrderAfterSalePageModel>;

/** What an application for one reason would bring. */
export const CustomerOrderAfterSaleRefundPreviewModel = record({
  amountEditable: boolean,
  cancellationFeeCents: wholeNumber,
  fareRefundCents: wholeNumber,
  reasonCode: text,
  refundAmountCents: wholeNumber,
  remainingFareRefundableCents: wholeNumber,
  remainingRefundableAmountCents: dropped(wholeNumber),
  remainingServiceRefundableCents: wholeNumber,
  serviceRefundCents: wholeNumber,
});
export type CustomerOrderAfterSaleRefundPreviewModel = ModelOf<
  typeof CustomerOrderAfterSaleRefundPreviewModel
>;

/** An order that was cancelled before the technician set off, and the refund of it. */
export const CustomerOrderRefundResultModel = record({
  order: FulfillmentOrderModel,
  refund: CustomerRefundModel,
});
export type CustomerOrderRefundResultModel = ModelOf<typeof CustomerOrderRefundResultModel>;

/** What a customer applies with. */
export interface CreateCustomerOrderAfterSaleRequest {
  readonly reasonCode: string;
  readonly reasonText: string;
  readonly requestedRefundAmountCents?: number;
}
