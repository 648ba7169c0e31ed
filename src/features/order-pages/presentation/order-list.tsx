import type { ReactNode } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { OrderListProvider } from '#features/orders/providers.ts';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import styles from './customer/orders-page.module.css';

interface OrderListProps {
  listProvider: OrderListProvider;
  /** What the tab shows of the list. */
  pick: (orders: readonly FulfillmentOrderModel[]) => readonly FulfillmentOrderModel[];
  /** The same function on every render. */
  itemBuilder: (order: FulfillmentOrderModel) => ReactNode;
  onRefresh: () => Promise<unknown>;
  /** Where somebody without orders finds what to order. */
  onBook?: () => void;
}

const orderId = ({ id }: FulfillmentOrderModel) => id;

/** The orders of one tab, for customers and technicians alike. */
export function OrderList({ listProvider, pick, itemBuilder, onRefresh, onBook }: OrderListProps) {
  return (
    <LoadedList
      from={listProvider}
      failure="订单加载失败"
      rowsOf={pick}
      itemKey={orderId}
      itemBuilder={itemBuilder}
      separator={<div className={styles.gap} />}
      padding="12px max(12px, 50% - 320px) calc(12px + var(--safe-bottom))"
      empty={
        <CorvaneEmpty fullPage type="orders" title="暂无订单" actionLabel="去看看技师" onAction={onBook} />
      }
      onRefresh={onRefresh}
    />
  );
}
