import { AfterSaleAmountsModel, WorkerUnreachableFeePlanModel } from './after-sale-amounts-models.ts';
import {
  dropped,
  lenient,
  listOfFitting,
  looseTimestamp,
  type ModelOf,
  mapped,
  optional,
  optionalPageMeta,
  record,
  text,
  trueOnlyWhenTrue,
  wholeNumber,
  withDefault,
} from './json/index.ts';

/** Unreadable times count as the oldest, so that lists can sort by them. */
const anyTime = mapped(optional(looseTimestamp), (time) => time ?? new Date(0));

export const WorkerAfterSaleOrderModel = mapped(
  record({
    id: withDefault(text, ''),
    orderNo: dropped(optional(text)),
    status: withDefault(text, ''),
    price: optional(record({ paidTotalCents: withDefault(wholeNumber, 0) })),
    service: dropped(
      optional(
        record({
          name: optional(text),
          quantity: optional(wholeNumber),
          durationMinutes: optional(wholeNumber),
          coverImageUrl: optional(text),
        }),
      ),
    ),
    appointmentStartAt: dropped(optional(looseTimestamp)),
    address: dropped(optional(record({ region: optional(text) }))),
  }),
  ({ price, ...order }) => ({ ...order, paidTotalCents: price?.paidTotalCents ?? 0 }),
);
export type WorkerAfterSaleOrderModel = ModelOf<typeof WorkerAfterSaleOrderModel>;

/** A photo, to be loaded by its id. */
export const WorkerAfterSaleEvidenceModel = record({
  id: withDefault(text, ''),
  mimeType: dropped(optional(text)),
  fileSizeBytes: dropped(optional(wholeNumber)),
  sortOrder: dropped(optional(wholeNumber)),
});
export type WorkerAfterSaleEvidenceModel = ModelOf<typeof WorkerAfterSaleEvidenceModel>;

/** What the technician said to the customer's application. */
export const WorkerAfterSaleResponseModel = record({
  id: dropped(optional(text)),
  /** `AGREE` or `REJECT`. */
  decision: text,
  statement: withDefault(text, ''),
  createdAt: anyTime,
  evidence: withDefault(listOfFitting(WorkerAfterSaleEvidenceModel), []),
});
export type WorkerAfterSaleResponseModel = ModelOf<typeof WorkerAfterSaleResponseModel>;

/** One round of the negotiation. */
export const WorkerAfterSaleRevisionModel = record({
  id: dropped(optional(text)),
  roundNo: withDefault(wholeNumber, 1),
  /** `INITIAL_SUBMISSION`, `CUSTOMER_RESUBMISSION`. */
  trigger: text,
  orderStatusSnapshot: withDefault(text, ''),
  reasonCode: withDefault(text, 'OTHER'),
  reasonText: optional(text),
  workerCompensation: lenient(AfterSaleAmountsModel),
  requestedRefundAmountCents: withDefault(wholeNumber, 0),
  serviceRefundCents: dropped(optional(wholeNumber)),
  fareRefundCents: dropped(optional(wholeNumber)),
  cancellationFeeCents: withDefault(wholeNumber, 0),
  createdAt: anyTime,
});
export type WorkerAfterSaleRevisionModel = ModelOf<typeof WorkerAfterSaleRevisionModel>;

/** An after-sale as the technician sees it. Status and reason are those of the customer's after-sales. */
export const WorkerAfterSaleModel = record({
  id: withDefault(text, ''),
  status: text,
  reasonCode: withDefault(text, 'OTHER'),
  reasonText: optional(text),
  requestedRefundAmountCents: withDefault(wholeNumber, 0),
  approvedRefundAmountCents: optional(wholeNumber),
  adminNote: optional(text),
  createdAt: anyTime,
  updatedAt: anyTime,
  reviewedAt: optional(looseTimestamp),
  customerActionDeadlineAt: optional(looseTimestamp),
  /** `CUSTOMER` or `WORKER`. */
  initiatorType: withDefault(text, 'CUSTOMER'),
  /** The customer couldn't be reached at the door: the incident that led here. */
  serviceIncidentId: optional(text),
  /** The number by which the incident can be withdrawn. */
  serviceIncidentPublicId: optional(text),
  /** The order's status when the after-sale began. */
  orderStatusSnapshot: optional(text),
  canWithdrawCancellation: trueOnlyWhenTrue,
  canRequestCancellationReview: trueOnlyWhenTrue,
  workerCompensation: lenient(AfterSaleAmountsModel),
  /** `WORKER_WITHDREW` and others. */
  closeReason: optional(text),
  workerFeePlan: lenient(WorkerUnreachableFeePlanModel),
  order: withDefault(WorkerAfterSaleOrderModel, WorkerAfterSaleOrderModel.fromJson({})),
  workerResponses: withDefault(listOfFitting(WorkerAfterSaleResponseModel), []),
  /** The last one is the latest. */
  negotiationHistory: withDefault(listOfFitting(WorkerAfterSaleRevisionModel), []),
});
export type WorkerAfterSaleModel = ModelOf<typeof WorkerAfterSaleModel>;

export const canRespond = ({ status }: WorkerAfterSaleModel) => status === 'WAITING_WORKER';

/** Whether the technician can still say that the customer turned up after all. */
export function canWithdrawUnreachable(afterSale: WorkerAfterSaleModel) {
  return (
    afterSale.initiatorType === 'WORKER' &&
    afterSale.reasonCode === 'CUSTOMER_UNREACHABLE' &&
    afterSale.status === 'UNDER_REVIEW' &&
    Boolean(afterSale.serviceIncidentPublicId)
  );
}

export const WorkerAfterSalePageModel = mapped(
  record({ items: withDefault(listOfFitting(WorkerAfterSaleModel), []), meta: optionalPageMeta }),
  ({ items, meta }) => ({ items, ...meta }),
);
export type WorkerAfterSalePageModel = ModelOf<typeof WorkerAfterSalePageModel>;
