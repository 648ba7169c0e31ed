import type { CustomerUnreachablePolicyModel } from '#api/booking-settings-models.ts';
import { type Money, minus, nothingPaid, type Order, refundableOf, totalOf } from './order.ts';

export const cancellationPolicy: CustomerUnreachablePolicyModel = {
  customerUnreachableWaitMinutes: 15,
  customerUnreachableEmptyOrderFeeCents: 5000,
  arrivalPersonalCancellationServiceDeductionRateBasisPoints: 3000,
  taxiCancellationThresholdMinutes: 10,
  taxiCancellationEarlyFeeCents: 1000,
  taxiCancellationLateFeeCents: 3000,
  transitCancellationThresholdMinutes: 20,
  transitCancellationEarlyFeeCents: 0,
  transitCancellationLateFeeCents: 2000,
};

export interface RefundTerms {
  readonly refund: Money;
  /** Kept of the service fee. */
  readonly cancellationFeeCents: number;
  /** The customer may ask for another amount. */
  readonly amountEditable: boolean;
}

/** What a customer gets back for a reason, as things stand now. */
export function refundTerms(order: Order, reasonCode: string, now: Date): RefundTerms {
  const refundable = refundableOf(order);
  const withFee = (feeCents: number): RefundTerms => {
    const cancellationFeeCents = Math.min(feeCents, refundable.serviceCents);
    return {
      refund: { serviceCents: refundable.serviceCents - cancellationFeeCents, fareCents: 0 },
      cancellationFeeCents,
      amountEditable: false,
    };
  };

  if (reasonCode === 'CUSTOMER_UNREACHABLE') {
    return withFee(cancellationPolicy.customerUnreachableEmptyOrderFeeCents);
  }
  if (reasonCode === 'CUSTOMER_PERSONAL_REASON') {
    if (order.status === 'EN_ROUTE') return withFee(departureFeeCents(order, now));
    if (order.status === 'ARRIVED') {
      const rate = cancellationPolicy.arrivalPersonalCancellationServiceDeductionRateBasisPoints;
      return withFee(Math.round((refundable.serviceCents * rate) / 10_000));
    }
    if (order.status === 'IN_SERVICE') {
      return { refund: nothingPaid, cancellationFeeCents: refundable.serviceCents, amountEditable: false };
    }
  }
  const isSureOfAll = ['WORKER_CAUSED_CANCELLATION', 'WORKER_NO_SHOW'].includes(reasonCode);
  return { refund: refundable, cancellationFeeCents: 0, amountEditable: !isSureOfAll };
}

function departureFeeCents({ travelMode, at }: Order, now: Date) {
  const policy = cancellationPolicy;
  const minutes = (now.getTime() - (at.depart?.getTime() ?? 0)) / 60_000;
  if (travelMode === 'TRANSIT') {
    return minutes < policy.transitCancellationThresholdMinutes
      ? policy.transitCancellationEarlyFeeCents
      : policy.transitCancellationLateFeeCents;
  }
  return minutes < policy.taxiCancellationThresholdMinutes
    ? policy.taxiCancellationEarlyFeeCents
    : policy.taxiCancellationLateFeeCents;
}

/** An amount that a customer asked for: the service first, what is left from the fare. */
export function splitRefund(order: Order, cents: number): Money {
  const { serviceCents, fareCents } = refundableOf(order);
  const service = Math.min(cents, serviceCents);
  return { serviceCents: service, fareCents: Math.min(cents - service, fareCents) };
}

/** The technician gets seven tenths of the service fee and the whole fare. */
const incomeOf = ({ serviceCents, fareCents }: Money): Money => ({
  serviceCents: Math.round(serviceCents * 0.7),
  fareCents,
});

/** What reaches the technician of that: the payment's fee is taken from the service. */
export function payoutOf(kept: Money) {
  const gross = incomeOf(kept);
  const paymentFeeCents = Math.round(totalOf(gross) * 0.006);
  const net: Money = { ...gross, serviceCents: gross.serviceCents - paymentFeeCents };
  return { gross, paymentFeeCents, net };
}

/** What stays of the payment after a refund, and what the technician gets of that. */
export function amountsAfter(paid: Money, refund: Money) {
  const deduction = minus(paid, refund);
  const income = incomeOf(deduction);
  return {
    deduction: { ...deduction, totalCents: totalOf(deduction), refundCents: totalOf(refund) },
    compensation: { ...income, totalCents: totalOf(income) },
  };
}
