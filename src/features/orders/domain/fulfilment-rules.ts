import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';

type Status = string | undefined;

const isOneOf = (status: Status, statuses: readonly string[]) =>
  status !== undefined && statuses.includes(status);

/** Whether something that went wrong on site is still being handled. */
export const serviceIncidentIsActive = (incidentStatus: Status) =>
  incidentStatus !== undefined && !isOneOf(incidentStatus, ['CANCELLED', 'REJECTED', 'RESOLVED']);

/** Whether an after-sale is still being handled. */
export const afterSaleIsActive = (afterSaleStatus: Status) =>
  isOneOf(afterSaleStatus, [
    'PREPARING',
    'SUBMITTED',
    'UNDER_REVIEW',
    'WAITING_CUSTOMER',
    'CUSTOMER_REJECTED',
    'WAITING_WORKER',
    'WORKER_REJECTED',
    'APPROVED',
    'REFUNDING',
    'REFUND_FAILED',
  ]);

/** Whether the technician has a next step to take in an after-sale. */
export const workerOrderAfterSaleActionAvailable = (afterSaleStatus: Status) =>
  isOneOf(afterSaleStatus, ['WAITING_WORKER', 'CUSTOMER_REJECTED']);

/** Whether the visit can go on beside an after-sale, or without one. */
const workerOrderCanContinueFulfillment = (afterSaleStatus: Status) =>
  afterSaleStatus === undefined || isOneOf(afterSaleStatus, ['PREPARING', 'REJECTED', 'CLOSED']);

/** Whether the customer can't be reached at the door, and that is being handled. */
export const workerOrderHasUnreachableProcessing = ({
  activeServiceIncidentStatus,
  afterSaleStatus,
}: FulfillmentOrderModel) =>
  serviceIncidentIsActive(activeServiceIncidentStatus) || afterSaleStatus === 'PREPARING';

/** Whether the technician may be offered the next step of a visit. */
export function workerOrderCanShowFulfillmentAction(order: FulfillmentOrderModel) {
  const { status, displayStatus, afterSaleStatus } = order;
  if (workerOrderHasUnreachableProcessing(order) || order.fulfillmentCancellationConfirmedAt) return false;
  if (order.fulfillmentEndedAt && status !== 'IN_SERVICE' && !order.canResumeFulfillment) return false;
  if (!workerOrderCanContinueFulfillment(afterSaleStatus) && !goesOnAfterRefund(order)) return false;
  return !isOneOf(displayStatus, ['AFTER_SALE_PROCESSING', 'REFUNDING', 'REFUND_FAILED']);
}

/** A refund of a part of the payment doesn't end the visit. */
const goesOnAfterRefund = ({ status, displayStatus, afterSaleStatus }: FulfillmentOrderModel) =>
  afterSaleStatus === 'REFUNDED' &&
  displayStatus !== 'REFUND_SUCCEEDED' &&
  isOneOf(status, ['PENDING_WORKER_ACCEPTANCE', 'ACCEPTED', 'EN_ROUTE', 'ARRIVED', 'IN_SERVICE']);
