/*
 * Lays out the customer's orders as a filter bar above swipeable pages, both driven by one tab
 * controller so that they stay in step. The tab table supplies the order of the options and of the
 * pages alike, so an index means the same tab in both. The selected tab also decides which list is
 * polled, while each page reads its own list and narrows it to the orders that belong there.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { type OrderListTab, orderListTabs, visibleOrders } from '#features/orders/domain/order-list-tab.ts';
import {
  customerOrderListOf,
  customerOrderPollingProvider,
  customerOrderSummaryProvider,
  customerOrderTabsProvider,
} from '#features/orders/providers.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneTabPages } from '#shared/ui/tabs/corvane-tab-pages.tsx';
import { useSelectedTab, useTabController } from '#shared/ui/tabs/tab-controller.ts';
import { CorvaneOrderFilterBar } from '../corvane-order-filter-bar.tsx';
import { OrderList } from '../order-list.tsx';
import { CustomerOrderCard } from './customer-order-card.tsx';
import styles from './orders-page.module.css';

/** The customer's orders, in seven tabs to swipe between. */
export function OrdersPage({ initialTab }: { initialTab: OrderListTab }) {
  // The controller works with positions, so the requested tab is turned into its index in the
  // table.
  const tabs = useTabController(orderListTabs.findIndex(({ tab }) => tab === initialTab));
  const counts = useValue(customerOrderSummaryProvider, ({ value }) => value);
  // An index without an entry in the table falls back to the tab of all orders, so the polling
  // below has a valid key.
  const selected = orderListTabs[useSelectedTab(tabs)]?.tab ?? 'all';
  // The result is dropped on purpose: using the provider is what ties the polling to this page,
  // and a change of tab moves it to the other key.
  useValue(customerOrderPollingProvider(selected));

  // Tabs left out here show no count, and neither does any tab while the summary has no value.
  const numbers: Partial<Record<OrderListTab, number>> = {
    pendingPayment: counts?.pendingPayment,
    pendingAcceptance: counts?.pendingAcceptance,
    active: counts?.active,
    afterSale: counts?.afterSales,
  };
  return (
    <CorvanePage appBar={<CorvaneAppBar title="我的订单" />} scrollsInside className={styles.page}>
      <CorvaneOrderFilterBar
        tabs={tabs}
        options={orderListTabs.map(({ tab, label }) => ({ label, count: numbers[tab] }))}
      />
      <CorvaneTabPages
        tabs={tabs}
        pages={orderListTabs.map(({ tab }) => <OrdersTab key={tab} tab={tab} />)}
      />
    </CorvanePage>
  );
}

/**
 * Both builders stand outside the component, so they remain the same functions from one render to
 * the next.
 */
const orderCard = (order: FulfillmentOrderModel) => <CustomerOrderCard order={order} />;
const afterSaleCard = (order: FulfillmentOrderModel) => <CustomerOrderCard order={order} showsAfterSale />;

/**
 * Reading goes through the tab's own list, but a refresh goes through the provider of all tabs,
 * which is told which one to renew.
 */
function OrdersTab({ tab }: { tab: OrderListTab }) {
  const providers = useProviders();
  const listProvider = customerOrderListOf(tab);
  return (
    <OrderList
      listProvider={listProvider}
      pick={(orders) => visibleOrders(tab, orders)}
      itemBuilder={tab === 'afterSale' ? afterSaleCard : orderCard}
      onRefresh={() => providers.read(customerOrderTabsProvider).refresh(tab)}
      failure="网络连接失败"
    />
  );
}
