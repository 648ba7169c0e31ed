/*
 * Builds the wire forms of an after-sale, one for the customer and one for the technician, and of
 * an incident at the door. Both after-sale views start from `common` and add the amounts and
 * permissions of their side. What was paid and what `refundOf` picks go through `amountsAfter`,
 * which yields the deduction and the compensation. For an incident, `feeAmounts` takes the figures
 * from its after-sale if there is one, and otherwise works them out from the refund terms, so that
 * the fee plan and the incident agree.
 */
import type { WorkerUnreachableFeePlanModel } from '#api/after-sale-amounts-models.ts';
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { OrderServiceIncidentModel } from '#api/order-service-incident-models.ts';
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { canStep } from '../state-machine.ts';
import { describeRefund } from './describe-order.ts';
import {
  type AfterSale,
  afterSaleSteps,
  type Incident,
  type Money,
  type Order,
  type Proposal,
  refundableOf,
  totalOf,
} from './order.ts';
import { amountsAfter, cancellationPolicy, refundTerms } from './refund-rules.ts';

/**
 * Sent to the client as part of the incident's policy, together with the maximum.
 */
export const minimumPhotos = 1;
export const maximumPhotos = 6;

/** What was decided, or else the last proposal. */
const refundOf = ({ approved, proposals }: AfterSale): Money =>
  approved ?? (proposals.at(-1) as Proposal).refund;

/**
 * Gives both sides the same short view of the order. Of the address only city and district go out,
 * without doorplate, contact name or phone number.
 */
const aboutOrder = ({ order }: AfterSale) => ({
  id: order.id,
  orderNo: order.orderNo,
  status: order.status,
  service: {
    name: order.service.name,
    quantity: order.quantity,
    durationMinutes: order.service.durationMinutes,
    coverImageUrl: order.service.coverImageUrl,
  },
  worker: { displayName: order.technician.name, workerNo: order.technician.workerNo },
  address: { region: `${order.address.cityName}${order.address.districtName}` },
  appointmentStartAt: order.startAt.toISOString(),
});

/**
 * Mixes two rounds on purpose: creation time and order status come from the first proposal, reason
 * and requested refund from the last. If the customer first asks for 5000 cents and then for 3000,
 * the request reads 3000, but the creation time stays that of the first round.
 */
function common(afterSale: AfterSale) {
  const { proposals, approved, incident } = afterSale;
  // The tuple type promises at least one proposal, but `at` may return undefined as far as the
  // compiler knows, hence the cast.
  const last = proposals.at(-1) as Proposal;
  return {
    id: afterSale.id,
    status: afterSale.status,
    reasonCode: last.reasonCode,
    reasonText: last.reasonText,
    requestedRefundAmountCents: totalOf(last.refund),
    approvedRefundAmountCents: approved && totalOf(approved),
    orderStatusSnapshot: proposals[0].orderStatus,
    adminNote: afterSale.adminNote,
    customerActionDeadlineAt: afterSale.answerUntil?.toISOString(),
    createdAt: proposals[0].createdAt.toISOString(),
    reviewedAt: afterSale.reviewedAt?.toISOString(),
    initiatorType: afterSale.initiator,
    serviceIncidentId: incident?.id,
    closeReason: afterSale.closeReason,
  };
}

/**
 * Id, number and trigger follow from the position alone: index 0 is `round-1` and the first
 * submission, index 1 is `round-2` and a resubmission. Proposals may therefore only be appended;
 * removing or reordering them would change the ids of rounds the client already knows.
 */
const aboutProposal = (proposal: Proposal, index: number) => ({
  id: `round-${index + 1}`,
  roundNo: index + 1,
  trigger: index === 0 ? 'INITIAL_SUBMISSION' : 'CUSTOMER_RESUBMISSION',
  orderStatusSnapshot: proposal.orderStatus,
  reasonCode: proposal.reasonCode,
  reasonText: proposal.reasonText,
  requestedRefundAmountCents: totalOf(proposal.refund),
  serviceRefundCents: proposal.refund.serviceCents,
  fareRefundCents: proposal.refund.fareCents,
  cancellationFeeCents: proposal.cancellationFeeCents,
  createdAt: proposal.createdAt.toISOString(),
});

export function describeForCustomer(afterSale: AfterSale): WireOf<typeof CustomerOrderAfterSaleModel> {
  const { order, paid, refund, incident, initiator, proposals } = afterSale;
  // Until a refund is approved this follows the last proposal, so the deduction can still change
  // with a new round.
  const { deduction } = amountsAfter(paid, refundOf(afterSale));
  // The permissions come from the step table, so a changed step changes them too. In
  // WORKER_REJECTED the customer may both try again and ask the platform. The table knows statuses
  // but not who began, which is why `canWithdraw` checks the initiator as well.
  const can = (step: keyof typeof afterSaleSteps) => canStep(afterSaleSteps, afterSale, step);
  return {
    ...common(afterSale),
    paidTotalCentsSnapshot: totalOf(order.price),
    closedAt: afterSale.closedAt?.toISOString(),
    canRequestPlatformIntervention: can('customerAsksPlatform'),
    canResubmitNegotiation: can('customerTriesAgain'),
    canWithdraw: initiator === 'CUSTOMER' && can('withdraw'),
    canRespondWorkerCancellation: can('customerAgrees'),
    customerFeePlan: incident && {
      serviceDeductionCents: deduction.serviceCents,
      fareDeductionCents: deduction.fareCents,
      totalDeductionCents: deduction.totalCents,
    },
    customerDeduction: deduction,
    negotiationHistory: proposals.map((proposal, index) => ({
      ...aboutProposal(proposal, index),
      travelMode: order.travelMode,
      departedAt: order.at.depart?.toISOString(),
    })),
    order: aboutOrder(afterSale),
    refund: refund && describeRefund(refund),
  };
}

export function describeForWorker(afterSale: AfterSale): WireOf<typeof WorkerAfterSaleModel> {
  const { order, paid, incident, initiator, proposals, answers, status } = afterSale;
  // An after-sale that hangs on an incident isn't a cancellation the technician wished for, so
  // both permissions below stay false for it in every status.
  const isOwnWish = initiator === 'WORKER' && !incident;
  // Photos go out as metadata only: their bytes are replaced by the length, and `sortOrder` is the
  // place within the answer. Each round of the history gets the compensation of its own refund,
  // whereas the one at the top follows the approved refund once there is one.
  return {
    ...common(afterSale),
    updatedAt: afterSale.updatedAt.toISOString(),
    serviceIncidentPublicId: incident?.id,
    canWithdrawCancellation: isOwnWish && canStep(afterSaleSteps, afterSale, 'withdraw'),
    canRequestCancellationReview: isOwnWish && status === 'CUSTOMER_REJECTED',
    workerCompensation: amountsAfter(paid, refundOf(afterSale)).compensation,
    workerFeePlan: incident && feePlan(order, incident),
    order: { ...aboutOrder(afterSale), price: { paidTotalCents: totalOf(order.price) } },
    workerResponses: answers.map(({ photos, createdAt, ...answer }) => ({
      ...answer,
      createdAt: createdAt.toISOString(),
      evidence: photos.map(({ id, type, bytes }, sortOrder) => ({
        id,
        mimeType: type,
        fileSizeBytes: bytes.length,
        sortOrder,
      })),
    })),
    negotiationHistory: proposals.map((proposal, index) => ({
      ...aboutProposal(proposal, index),
      workerCompensation: amountsAfter(paid, proposal.refund).compensation,
    })),
  };
}

/** What the visit that didn't come about costs the customer, and what the technician gets of it. */
function feePlan(order: Order, incident: Incident): WireOf<typeof WorkerUnreachableFeePlanModel> {
  const { deduction, compensation } = feeAmounts(order, incident);
  // APPROVED_REFUNDING and FAILED have no entry here and fall through to PENDING below. The cast
  // to string allows looking up statuses that the table lacks.
  const compensationStatus = {
    WAITING: 'ESTIMATED',
    SUBMITTED: 'ESTIMATED',
    RESOLVED: 'SUCCEEDED',
    CANCELLED: 'CANCELLED',
    REJECTED: 'CANCELLED',
  }[incident.status as string];
  return {
    serviceDeductionCents: deduction.serviceCents,
    fareDeductionCents: deduction.fareCents,
    totalDeductionCents: deduction.totalCents,
    compensationCents: compensation.totalCents,
    compensationServiceCents: compensation.serviceCents,
    compensationFareCents: compensation.fareCents,
    compensationStatus: compensationStatus ?? 'PENDING',
  };
}

function feeAmounts(order: Order, incident: Incident) {
  // Compares by identity, so the caller has to pass the incident object that the after-sale holds;
  // a copy would be treated as having no after-sale.
  const afterSale = order.afterSales.find((candidate) => candidate.incident === incident);
  // The amount noted when the after-sale began comes first, because `refundableOf` shrinks as soon
  // as a refund is listed. With 10000 cents paid and 8000 on their way back, it would give 2000,
  // and the fees would be worked out from that.
  const paid = afterSale?.paid ?? refundableOf(order);
  // Uses the start of the incident rather than the present, so the time given to the terms doesn't
  // depend on when somebody looks.
  const refund = afterSale
    ? refundOf(afterSale)
    : refundTerms(order, 'CUSTOMER_UNREACHABLE', incident.startedAt).refund;
  return { paid, refund, ...amountsAfter(paid, refund) };
}

export function describeIncident(order: Order, incident: Incident): WireOf<typeof OrderServiceIncidentModel> {
  const { paid, refund, deduction, compensation } = feeAmounts(order, incident);
  const money = order.afterSales.find((candidate) => candidate.incident === incident)?.refund;
  // A settlement appears only after a review that didn't reject. It is then PENDING in
  // APPROVED_REFUNDING and SUCCEEDED in RESOLVED; an incident cancelled before any review has
  // none.
  const isDecided = incident.reviewedAt !== undefined && incident.status !== 'REJECTED';
  // `deductionCents` covers the service part alone; the fare deduction and the total are in
  // `workerFeePlan`.
  return {
    id: incident.id,
    status: incident.status,
    startedAt: incident.startedAt.toISOString(),
    waitDeadlineAt: incident.waitUntil.toISOString(),
    submittedAt: incident.submittedAt?.toISOString(),
    reviewedAt: incident.reviewedAt?.toISOString(),
    resolvedAt: incident.resolvedAt?.toISOString(),
    contactAttemptCount: 2,
    contacts: [],
    description: incident.description,
    paidServiceCents: paid.serviceCents,
    fareCents: paid.fareCents,
    deductionCents: deduction.serviceCents,
    serviceRefundCents: refund.serviceCents,
    fareRefundCents: refund.fareCents,
    adminNote: incident.adminNote,
    lastErrorMessage: undefined,
    refund: money && describeRefund(money),
    settlement: isDecided
      ? {
          id: `settlement-${incident.id}`,
          amountCents: compensation.totalCents,
          netAmountCents: compensation.totalCents,
          status: incident.status === 'RESOLVED' ? 'SUCCEEDED' : 'PENDING',
          completedAt: incident.resolvedAt?.toISOString(),
        }
      : undefined,
    workerFeePlan: feePlan(order, incident),
    policy: {
      customerUnreachableWaitMinutes: cancellationPolicy.customerUnreachableWaitMinutes,
      customerUnreachableEmptyOrderFeeCents: cancellationPolicy.customerUnreachableEmptyOrderFeeCents,
      customerUnreachableEvidenceMinCount: minimumPhotos,
      customerUnreachableEvidenceMaxCount: maximumPhotos,
    },
    evidence: incident.photos.map(({ id, type }) => ({ id, mimeType: type })),
  };
}
