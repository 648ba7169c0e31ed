import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import {
  workerOrderAfterSaleActionAvailable,
  workerOrderCanShowFulfillmentAction,
} from '#features/orders/domain/fulfilment-rules.ts';
import { workerOrdersProvider } from '#features/orders/providers.ts';
import { provider } from '#runtime/providers/index.ts';

/** Somebody waits for the technician because of money or because the customer can't be reached. */
const isAfterSaleUrgent = ({ afterSaleStatus }: FulfillmentOrderModel) =>
  afterSaleStatus === 'PREPARING' || workerOrderAfterSaleActionAvailable(afterSaleStatus);

/** The most urgent first. */
const urgentStatuses = ['PENDING_WORKER_ACCEPTANCE', 'ARRIVED', 'IN_SERVICE', 'EN_ROUTE', 'ACCEPTED'];

function needsAttention(order: FulfillmentOrderModel) {
  if (order.canEndFulfillment || isAfterSaleUrgent(order)) return true;
  return order.fulfillmentEndedAt
    ? workerOrderCanShowFulfillmentAction(order)
    : urgentStatuses.includes(order.status);
}

function rankOf(order: FulfillmentOrderModel) {
  if (isAfterSaleUrgent(order)) return -1;
  const rank = urgentStatuses.indexOf(order.status);
  return rank < 0 ? urgentStatuses.length : rank;
}

/** The orders with which the technician has something to do now: the most urgent first, then by appointment. */
export const workerAttentionOrdersProvider = provider(
  'workerAttentionOrders',
  (ref): readonly FulfillmentOrderModel[] =>
    (ref.watch(workerOrdersProvider).value?.items ?? [])
      .filter(needsAttention)
      .sort(
        (one, other) =>
          rankOf(one) - rankOf(other) ||
          one.appointmentStartAt.getTime() - other.appointmentStartAt.getTime(),
      ),
);
