import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { isPendingOrderRefund } from './refund-destination-summary.ts';

export type OrderListTab =
  'all' | 'pendingPayment' | 'pendingAcceptance' | 'active' | 'completed' | 'cancelled' | 'afterSale';

/** The tabs above a list of orders, in their order, for customers and technicians alike. */
export const orderListTabs: readonly { readonly tab: OrderListTab; readonly label: string }[] = [
  { tab: 'all', label: '全部' },
  { tab: 'pendingPayment', label: '待付款' },
  { tab: 'pendingAcceptance', label: '待接单' },
  { tab: 'active', label: '进行中' },
  { tab: 'completed', label: '已完成' },
  { tab: 'cancelled', label: '已取消' },
  { tab: 'afterSale', label: '售后' },
];

const statuses: Partial<Record<OrderListTab, readonly string[]>> = {
  pendingPayment: ['PENDING_PAYMENT'],
  pendingAcceptance: ['PENDING_WORKER_ACCEPTANCE'],
  active: ['ACCEPTED', 'EN_ROUTE', 'ARRIVED', 'IN_SERVICE'],
  completed: ['COMPLETED'],
  cancelled: ['CANCELLED'],
};

/**
 * What a tab shows of its list. Orders with an after-sale stand under 全部 and 售后 only; a technician also finds the
 * cancelled ones among them under 已取消.
 */
export function visibleOrders(
  tab: OrderListTab,
  orders: readonly FulfillmentOrderModel[],
  { admitAfterSales = false } = {},
): readonly FulfillmentOrderModel[] {
  const wanted = statuses[tab];
  if (!wanted) return orders;
  const admits = admitAfterSales && tab === 'cancelled';
  return orders.filter(
    ({ status, afterSaleStatus }) => wanted.includes(status) && (admits || afterSaleStatus === undefined),
  );
}

/** Whether something about an order is still to come, a refund for example. */
export const orderIsUnfinished = ({ status, refund }: FulfillmentOrderModel) =>
  !['COMPLETED', 'CANCELLED'].includes(status) || (refund !== undefined && isPendingOrderRefund(refund));
