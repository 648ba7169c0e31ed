/*
 * Shows one tab's share of a list that `listProvider` loads piece by piece. `pick` narrows the
 * loaded orders down to the tab, and the list view asks for more through the provider's notifier,
 * but refreshes through the callback of the caller.
 */
import type { ReactNode } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { hasMore } from '#shared/application/paginated-list-controller.ts';
import { CorvaneListView } from '#shared/ui/lists/corvane-list-view.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import type { OrderListProvider } from '../application/order-list-controller.ts';
import styles from './customer/orders-page.module.css';

interface OrderListProps {
  listProvider: OrderListProvider;
  /** What the tab shows of the list. */
  pick: (orders: readonly FulfillmentOrderModel[]) => readonly FulfillmentOrderModel[];
  /** The same function on every render. */
  itemBuilder: (order: FulfillmentOrderModel) => ReactNode;
  onRefresh: () => Promise<unknown>;
}

/**
 * Stands outside the component so that the list view gets the same key function on every render.
 */
const orderId = ({ id }: FulfillmentOrderModel) => id;

/** The orders of one tab, for customers and technicians alike. */
export function OrderList({ listProvider, pick, itemBuilder, onRefresh }: OrderListProps) {
  const providers = useProviders();
  // The list can be missing; items are then undefined and not an empty array, which keeps "not
  // loaded" apart from "no orders".
  const { value: list, error } = useValue(listProvider);
  // `hasMore` judges the whole list and not what `pick` leaves of it, so a tab can show few orders
  // or none while more can be loaded. Retrying resets the provider itself.
  return (
    <CorvaneListView
      items={list && pick(list.items)}
      itemKey={orderId}
      itemBuilder={itemBuilder}
      separator={<div className={styles.gap} />}
      padding="12px max(12px, 50% - 320px)"
      empty={<CorvaneEmpty fullPage type="orders" title="暂无订单" />}
      // The list goes on trying behind it.
      placeholder={
        error !== undefined && (
          <CorvaneFetchErrorState
            title="订单加载失败"
            error={error}
            onRetry={() => providers.reset(listProvider)}
          />
        )
      }
      hasMore={list && hasMore(list)}
      isLoadingMore={list?.isLoadingMore}
      loadMoreError={list?.loadMoreError}
      onLoadMore={() => void providers.notifier(listProvider).loadMore()}
      onRefresh={onRefresh}
    />
  );
}
