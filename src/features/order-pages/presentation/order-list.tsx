import type { ReactNode } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { OrderListProvider } from '#features/orders/providers.ts';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';

interface OrderListProps {
  listProvider: OrderListProvider;
  /** What the tab shows of the list. */
  pick: (orders: readonly FulfillmentOrderModel[]) => readonly FulfillmentOrderModel[];
  /** The same function on every render. */
  itemBuilder: (order: FulfillmentOrderModel) => ReactNode;
  onRefresh: () => Promise<unknown>;
  /** The title when the orders couldn't be loaded. */
  failure: string;
}

/** The orders of one tab, for customers and technicians alike. */
export const OrderList = ({ listProvider, pick, ...list }: OrderListProps) => (
  <LoadedList
    {...list}
    from={listProvider}
    rowsOf={pick}
    gap={12}
    rowHeight={300}
    padding="12px max(12px, 50% - 320px) calc(12px + var(--safe-bottom))"
    empty={<CorvaneEmpty fullPage type="orders" title="暂无订单" />}
  />
);
