/*
 * Builds the wire form of an order from its state, the viewer and the given time. Deadlines,
 * permissions and the payout state aren't stored but derived on each call. `describeOrder` first
 * looks up the running after-sale, the last incident and the refunds, because many fields depend
 * on them, and `workerIncome` adds the technician's share when the technician is the viewer.
 */
import type { FulfillmentOrderModel, FulfillmentOrderRefundModel } from '#api/fulfillment-order-models.ts';
import type { WireOf } from '#api/json/index.ts';
import {
  displayStatusOf,
  endOf,
  lastIncident,
  type Order,
  type Refund,
  refundableOf,
  runningAfterSale,
  sumOf,
  totalOf,
} from './order.ts';
import { cancellationPolicy, payoutOf } from './refund-rules.ts';

export type Viewer = 'customer' | 'worker';

const minute = 60_000;
const day = 24 * 60 * minute;
/**
 * Counted from the order's creation, so a failed attempt to pay doesn't extend it.
 */
export const minutesToPay = 15;
/**
 * Counted from the payment, not from the creation.
 */
export const minutesToAccept = 30;
const daysForAfterSales = 7;

/**
 * A missing time stays undefined, so a deadline whose starting point hasn't happened yet is left
 * out.
 */
export const after = (time: Date | undefined, milliseconds: number) =>
  time && new Date(time.getTime() + milliseconds).toISOString();

/** The order as one of the two sees it. */
export function describeOrder(order: Order, viewer: Viewer, now: Date): WireOf<typeof FulfillmentOrderModel> {
  const { status, at, technician, customer, address, service, price, endedAt } = order;
  const running = runningAfterSale(order);
  // A running after-sale wins over a later one that is settled; when none runs, the last one shows
  // how it ended.
  const afterSale = running ?? order.afterSales.at(-1);
  const incident = lastIncident(order);
  const refunds = order.refunds.map(describeRefund);
  // Begins with the journey, not the arrival, so the technician's position goes out while EN_ROUTE
  // too.
  const isOnSite = ['EN_ROUTE', 'ARRIVED', 'IN_SERVICE'].includes(status);
  // An after-sale in PREPARING doesn't hold up the visit. Any other running one lets the
  // technician end it, and blocks resuming and completing until it is settled.
  const isHeldUp = running !== undefined && running.status !== 'PREPARING';
  /** Technicians see the door and the number only once the order is theirs. */
  const isHidden = viewer === 'worker' && at.accept === undefined;
  // Starts the seven days for an after-sale. Orders cancelled for other reasons get no such
  // deadline.
  const closedAt = at.complete ?? (order.cancelType === 'CUSTOMER_UNREACHABLE' ? at.breakOff : undefined);
  // With the visit IN_SERVICE and `endedAt` set, resuming and completing are both possible once
  // nothing holds it up. The service code goes only to the customer, and only while ARRIVED. The
  // province is dropped where it equals the city, which would otherwise appear twice in the
  // region.
  return {
    syncRevision: order.revision,
    id: order.id,
    orderNo: order.orderNo,
    status,
    displayStatus: displayStatusOf(order),
    afterSaleStatus: afterSale?.status,
    afterSaleActionDeadlineAt: running?.answerUntil?.toISOString(),
    activeServiceIncidentStatus:
      incident && !['RESOLVED', 'CANCELLED', 'REJECTED'].includes(incident.status)
        ? incident.status
        : undefined,
    cancelType: order.cancelType,
    succeededRefundAmountCents: totalOf(
      sumOf(order.refunds.filter((refund) => refund.status === 'SUCCEEDED').map(({ amount }) => amount)),
    ),
    service: {
      name: service.name,
      coverImageUrl: service.coverImageUrl,
      durationMinutes: service.durationMinutes,
      quantity: order.quantity,
      amountCents: service.priceCents * order.quantity,
    },
    worker: {
      id: technician.accountId,
      workerNo: technician.workerNo,
      displayName: technician.name,
      avatarUrl: technician.photoUrl,
    },
    customer: { id: customer.id, displayName: customer.name, avatarUrl: customer.avatarUrl },
    customerRemark: order.remark,
    travelMode: order.travelMode,
    appointmentStartAt: order.startAt.toISOString(),
    appointmentEndAt: endOf(order).toISOString(),
    address: {
      region: `${address.provinceName === address.cityName ? '' : address.provinceName}${address.cityName}${address.districtName}`,
      detail: isHidden ? address.mapAddress : `${address.mapAddress} ${address.doorplate}`.trim(),
      contactName: address.contactName,
      contactPhone: isHidden ? address.contactPhoneMasked : address.contactPhone,
      latitude: address.latitude,
      longitude: address.longitude,
    },
    amount: { ...price, totalCents: totalOf(price) },
    workerIncome: viewer === 'worker' ? workerIncome(order, now) : undefined,
    refund: refunds.at(-1),
    refunds,
    cancellationPolicy,
    acceptedAt: at.accept?.toISOString(),
    departedAt: at.depart?.toISOString(),
    arrivedAt: at.arrive?.toISOString(),
    serviceStartedAt: at.start?.toISOString(),
    fulfillmentTimerStartedAt: (at.start ?? at.depart)?.toISOString(),
    fulfillmentEndedAt: endedAt?.toISOString(),
    fulfillmentCancellationConfirmedAt: at.breakOff?.toISOString(),
    canEndFulfillment: isOnSite && isHeldUp && !endedAt,
    canResumeFulfillment: isOnSite && !isHeldUp && endedAt !== undefined,
    canCompleteWhilePaused: status === 'IN_SERVICE' && !isHeldUp && endedAt !== undefined,
    completedAt: at.complete?.toISOString(),
    afterSaleApplyDeadlineAt: after(closedAt, daysForAfterSales * day),
    reviewedAt: order.reviewedAt?.toISOString(),
    createdAt: order.createdAt.toISOString(),
    paymentExpiresAt:
      status === 'PENDING_PAYMENT' ? after(order.createdAt, minutesToPay * minute) : undefined,
    workerAcceptanceDeadlineAt:
      status === 'PENDING_WORKER_ACCEPTANCE' ? after(at.pay, minutesToAccept * minute) : undefined,
    workerLiveLocation: isOnSite ? order.position : undefined,
    serviceStartVerification:
      viewer === 'customer' && status === 'ARRIVED' && order.requireServiceCode
        ? { code: order.serviceCode, codeLength: order.serviceCode.length }
        : undefined,
    requireServiceStartCode: order.requireServiceCode,
  };
}

export const describeRefund = (refund: Refund): WireOf<typeof FulfillmentOrderRefundModel> => ({
  id: refund.id,
  refundNo: refund.refundNo,
  status: refund.status,
  amountCents: totalOf(refund.amount),
  serviceRefundCents: refund.amount.serviceCents,
  fareRefundCents: refund.amount.fareCents,
  requestedAt: refund.requestedAt.toISOString(),
  completedAt: refund.completedAt?.toISOString(),
});

/** When the technician gets the money of a visit that is over, unless somebody disputes it. */
export const payoutDelay = day;

/** Paid out a day after the visit, once nobody disputes it any more. */
function workerIncome(order: Order, now: Date): WireOf<typeof FulfillmentOrderModel>['workerIncome'] {
  const { at } = order;
  if (!at.pay) return undefined;
  // The share may still change while an after-sale runs, so no amounts are sent, not even
  // estimates.
  if (runningAfterSale(order)) return { status: 'CALCULATING' };
  // Every listed refund is taken off first, even one still PROCESSING: 10000 cents with a refund
  // of 4000 leave 6000 to work out the payout from.
  const { gross, paymentFeeCents, net } = payoutOf(refundableOf(order));
  const endedAt = at.complete ?? at.breakOff ?? at.cancel;
  const amounts = {
    ...net,
    grossServiceCents: gross.serviceCents,
    grossFareCents: gross.fareCents,
    paymentFeeCents,
    totalCents: totalOf(net),
  };
  if (!endedAt) return { status: 'ESTIMATED', ...amounts };
  // Has to come before the payout check: a fully refunded order would otherwise turn SUCCEEDED a
  // day later with nothing to pay.
  if (totalOf(gross) === 0) return { status: 'CANCELLED', ...amounts };
  // Exactly 24 hours after the end it is still PENDING; one millisecond later it is SUCCEEDED.
  const isPaid = now.getTime() - endedAt.getTime() > payoutDelay;
  return { status: isPaid ? 'SUCCEEDED' : 'PENDING', eligibleAt: after(endedAt, payoutDelay), ...amounts };
}
