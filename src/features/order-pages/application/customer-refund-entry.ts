/*
 * Decides where a customer who wants money back is sent. The provider loads the order with its
 * after-sales and picks the one that counts; customerRefundTarget then turns that entry and the
 * current time into a target, without loading anything itself.
 */
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import {
  customerOrderCanApplyAfterSale,
  customerOrderCanCancelBeforeDeparture,
  customerRemainingRefundAmountCents,
  orderRefunds,
} from '#features/orders/domain/customer-after-sale-policy.ts';
import { afterSaleIsActive } from '#features/orders/domain/fulfilment-rules.ts';
import { isPendingOrderRefund } from '#features/orders/domain/refund-destination-summary.ts';
import { orderWithAfterSales } from '#features/orders/providers.ts';
import { asyncProvider, family } from '#runtime/providers/index.ts';

/** Where the way to a refund leads. */
export type CustomerRefundTarget =
  | 'afterSaleDetail'
  | 'cancelBeforeDeparture'
  | 'applyAfterSale'
  /** Where the money of earlier refunds went. */
  | 'destination'
  | 'unpaid'
  | 'unavailable';

/** An order whose customer asks for money back, with the after-sale that counts. */
export interface CustomerRefundEntry {
  readonly order: FulfillmentOrderModel;
  readonly afterSale?: CustomerOrderAfterSaleModel | undefined;
}

/**
 * The order of the checks is the rule: the first that fits wins.
 */
export function customerRefundTarget(
  { order, afterSale }: CustomerRefundEntry,
  now: Date,
): CustomerRefundTarget {
  const refunds = orderRefunds(order);
  if (afterSale && afterSaleIsActive(afterSale.status)) return 'afterSaleDetail';
  // While a refund is pending, neither a new request nor a finished after-sale is offered; the way
  // leads to 'destination', as refunds then can't be empty.
  if (!refunds.some(isPendingOrderRefund)) {
    if (customerRemainingRefundAmountCents(order) > 0) {
      if (customerOrderCanCancelBeforeDeparture(order.status)) return 'cancelBeforeDeparture';
      if (customerOrderCanApplyAfterSale(order, now)) return 'applyAfterSale';
    }
    // Reached with nothing left to refund, or when the order allows neither way to ask.
    if (afterSale) return 'afterSaleDetail';
  }
  if (refunds.length > 0) return 'destination';
  return order.status === 'PENDING_PAYMENT' ? 'unpaid' : 'unavailable';
}

export const customerRefundEntryProvider = family((orderId: string) =>
  asyncProvider(
    'customerRefundEntry',
    async (ref): Promise<CustomerRefundEntry> => {
      const { order, afterSales, historyError } = await orderWithAfterSales(ref, orderId);
      if (historyError !== undefined) throw historyError;
      const active = afterSales.find(({ status }) => afterSaleIsActive(status));
      // The order speaks of an active after-sale that the list doesn't have yet. Going on could
      // offer a second request, so this fails instead.
      if (!active && afterSaleIsActive(order.afterSaleStatus)) {
        throw new StateError('售后进度正在同步，请稍后重试');
      }
      // Without an active one the first of the list counts; an empty list gives undefined.
      return { order, afterSale: active ?? afterSales[0] };
    },
    { retry: false },
  ),
);
