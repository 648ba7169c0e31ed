import { WorkerUnreachableFeePlanModel } from './after-sale-amounts-models.ts';
import {
  dropped,
  integer,
  lenient,
  list,
  type ModelOf,
  optional,
  record,
  text,
  timestamp,
} from './json/index.ts';

export const OrderServiceIncidentPolicyModel = record({
  customerUnreachableWaitMinutes: integer,
  customerUnreachableEmptyOrderFeeCents: dropped(integer),
  /** How many photos a submission takes. */
  customerUnreachableEvidenceMinCount: integer,
  customerUnreachableEvidenceMaxCount: integer,
});
export type OrderServiceIncidentPolicyModel = ModelOf<typeof OrderServiceIncidentPolicyModel>;

/** The refund to the customer, or the settlement with the technician. */
export const OrderServiceIncidentMoneyRecordModel = record({
  id: dropped(text),
  amountCents: integer,
  /** After fees. */
  netAmountCents: optional(integer),
  /** `SUCCEEDED`, `CANCELLED`; others are still pending. */
  status: text,
  completedAt: dropped(optional(timestamp)),
});
export type OrderServiceIncidentMoneyRecordModel = ModelOf<typeof OrderServiceIncidentMoneyRecordModel>;

/** Only the number of photos matters. */
export const OrderServiceIncidentEvidenceModel = record({ id: dropped(text), mimeType: dropped(text) });

const OrderServiceIncidentContactModel = record({ id: text, channel: text, contactedAt: timestamp });

/** The technician stands at the door, and the customer can't be reached. Amounts are in cents. */
export const OrderServiceIncidentModel = record({
  id: text,
  /**
   * `WAITING`, `SUBMITTED`, `APPROVED_REFUNDING`, `APPROVED_SETTLING`, `RESOLVED`, `CANCELLED`, `REJECTED`,
   * `FAILED`.
   */
  status: text,
  startedAt: timestamp,
  /** After it the technician can submit the record. */
  waitDeadlineAt: timestamp,
  submittedAt: optional(timestamp),
  reviewedAt: optional(timestamp),
  resolvedAt: optional(timestamp),
  contactAttemptCount: dropped(integer),
  contacts: dropped(list(OrderServiceIncidentContactModel)),
  /** The technician's statement. */
  description: optional(text),
  /** What the customer paid. */
  paidServiceCents: optional(integer),
  fareCents: optional(integer),
  /** What is kept of the service fee. */
  deductionCents: optional(integer),
  serviceRefundCents: optional(integer),
  fareRefundCents: optional(integer),
  adminNote: optional(text),
  lastErrorMessage: dropped(optional(text)),
  refund: optional(OrderServiceIncidentMoneyRecordModel),
  settlement: optional(OrderServiceIncidentMoneyRecordModel),
  workerFeePlan: lenient(WorkerUnreachableFeePlanModel),
  policy: OrderServiceIncidentPolicyModel,
  evidence: list(OrderServiceIncidentEvidenceModel),
});
export type OrderServiceIncidentModel = ModelOf<typeof OrderServiceIncidentModel>;
