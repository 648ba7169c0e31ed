import type { WorkerUnreachableFeePlanModel } from '#api/after-sale-amounts-models.ts';
import type { OrderServiceIncidentModel } from '#api/order-service-incident-models.ts';

const between = (low: number, value: number, high: number) => Math.max(low, Math.min(value, high));

/** What the technician gets for having come in vain, also where the backend sends only what was kept and refunded. */
export function unreachableFeePlan(
  incident: OrderServiceIncidentModel,
): WorkerUnreachableFeePlanModel | undefined {
  const { workerFeePlan, deductionCents, fareCents, fareRefundCents = 0, settlement, status } = incident;
  if (workerFeePlan || deductionCents === undefined || fareCents === undefined) return workerFeePlan;
  const fareDeductionCents = between(0, fareCents - fareRefundCents, fareCents);
  const isSettled = settlement && ['SUCCEEDED', 'CANCELLED'].includes(settlement.status);
  return {
    serviceDeductionCents: deductionCents,
    fareDeductionCents,
    totalDeductionCents: deductionCents + fareDeductionCents,
    compensationCents: settlement?.netAmountCents ?? settlement?.amountCents,
    compensationServiceCents: undefined,
    compensationFareCents: undefined,
    compensationStatus: isSettled ? settlement.status : status === 'SUBMITTED' ? 'ESTIMATED' : 'PENDING',
  };
}

/** What the customer had paid, and what of it was kept and given back, as far as that is known. */
export function incidentMoney(incident: OrderServiceIncidentModel) {
  const {
    paidServiceCents = 0,
    fareCents = 0,
    deductionCents,
    serviceRefundCents,
    fareRefundCents,
  } = incident;
  const paidCents = paidServiceCents + fareCents;
  const refundCents = (serviceRefundCents ?? 0) + (fareRefundCents ?? 0);
  const isRefundKnown = serviceRefundCents !== undefined || fareRefundCents !== undefined;
  const isKeptKnown = deductionCents !== undefined && serviceRefundCents !== undefined;
  return [
    ...(paidCents > 0 ? [{ label: '订单实付', cents: paidCents }] : []),
    ...(isKeptKnown
      ? [{ label: '核定客户扣费合计', cents: between(0, paidCents - refundCents, paidCents) }]
      : []),
    ...(isRefundKnown ? [{ label: '退还客户', cents: refundCents }] : []),
  ];
}
