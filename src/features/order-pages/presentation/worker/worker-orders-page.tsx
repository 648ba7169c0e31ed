/*
 * Shows the technician's orders as tabs, with one tab controller shared by the filter bar, the
 * swipeable pages and the cards inside them. Each tab takes its own list provider, filters what
 * that delivers with `visibleOrders`, and draws the result as cards. Accepting an order on a card
 * moves the shared controller to the `active` tab, whichever tab the card was on.
 */
import { useCallback } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { type OrderListTab, orderListTabs, visibleOrders } from '#features/orders/domain/order-list-tab.ts';
import { workerOrderListOf } from '#features/orders/providers.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneTabPages } from '#shared/ui/tabs/corvane-tab-pages.tsx';
import { type TabController, useTabController } from '#shared/ui/tabs/tab-controller.ts';
import { CorvaneOrderFilterBar } from '../corvane-order-filter-bar.tsx';
import styles from '../customer/orders-page.module.css';
import { OrderList } from '../order-list.tsx';
import { WorkerOrderCard } from './worker-order-card.tsx';

/**
 * Positions come from `orderListTabs`, the same array that the filter bar and the pages are built
 * from, so one index fits both. A tab missing from it would give -1.
 */
const placeOf = (wanted: OrderListTab) => orderListTabs.findIndex(({ tab }) => tab === wanted);

/** The technician's orders, in seven tabs to swipe between: where most steps of a visit begin. */
export function WorkerOrdersPage({ initialTab = 'all' }: { initialTab?: OrderListTab | undefined }) {
  const tabs = useTabController(placeOf(initialTab));
  return (
    <CorvanePage appBar={<CorvaneAppBar title="我的订单" />} scrollsInside className={styles.page}>
      <CorvaneOrderFilterBar tabs={tabs} options={orderListTabs} />
      <CorvaneTabPages
        tabs={tabs}
        pages={orderListTabs.map(({ tab }) => <OrdersTab key={tab} tab={tab} tabs={tabs} />)}
      />
    </CorvanePage>
  );
}

function OrdersTab({ tab, tabs }: { tab: OrderListTab; tabs: TabController }) {
  const providers = useProviders();
  const listProvider = workerOrderListOf(tab);
  // Memoised so that the list gets the same builder until `tab` or `tabs` changes.
  const card = useCallback(
    (order: FulfillmentOrderModel) => (
      <WorkerOrderCard
        order={order}
        showsAfterSale={tab === 'afterSale'}
        onAccepted={() => tabs.select(placeOf('active'))}
      />
    ),
    [tab, tabs],
  );
  return (
    <OrderList
      listProvider={listProvider}
      pick={(orders) => visibleOrders(tab, orders, { admitAfterSales: true })}
      itemBuilder={card}
      onRefresh={() => providers.refresh(listProvider)}
      failure="订单加载失败"
    />
  );
}
