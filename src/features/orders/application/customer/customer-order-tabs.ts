import { customerAddressesProvider } from '#features/address/providers.ts';
import {
  homeServiceAddressIdProvider,
  resolveHomeServiceAddress,
} from '#features/service-location/providers.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { asyncProvider, family, type Providers, provider } from '#runtime/providers/index.ts';
import { customerOrderRepositoryProvider } from '../../domain/customer-order-repository.ts';
import { type OrderListTab, orderIsUnfinished } from '../../domain/order-list-tab.ts';
import {
  customerAfterSaleOrderListProvider,
  customerOrderListProvider,
  customerRegularOrderListProvider,
  type OrderListProvider,
} from '../order-list-controller.ts';
import { countedAfterNews, customerOrderRealtimeProvider } from '../order-realtime-controller.ts';

/** How many of the customer's orders wait for something. */
export const customerOrderSummaryProvider = asyncProvider('customerOrderSummary', (ref) =>
  countedAfterNews(ref, customerOrderRealtimeProvider, ref.watch(customerOrderRepositoryProvider).summary()),
);

/** The list that a tab of the customer's orders shows a part of. */
export function customerOrderListOf(tab: OrderListTab): OrderListProvider {
  if (tab === 'all') return customerOrderListProvider;
  return tab === 'afterSale' ? customerAfterSaleOrderListProvider : customerRegularOrderListProvider;
}

/** Renews the customer's lists and the numbers above them. The technician's have `invalidateWorkerOrders`. */
export class CustomerOrderTabs {
  readonly #providers: Providers;

  constructor(providers: Providers) {
    this.#providers = providers;
  }

  /** Loads a tab and the numbers again. The list shows its failures. */
  async refresh(tab: OrderListTab): Promise<void> {
    await Promise.allSettled([
      this.#providers.refresh(customerOrderListOf(tab)),
      this.#providers.refresh(customerOrderSummaryProvider),
    ]);
  }

  /**
   * After a step that brings no order with it: fetches the order, and every list and page that has it follows. Whoever
   * comes back to a long list finds their place.
   */
  renewOrder(orderId: string) {
    this.#providers
      .read(customerOrderRepositoryProvider)
      .get(orderId)
      .catch(() => undefined);
    this.#providers.invalidate(customerAfterSaleOrderListProvider);
    this.#providers.invalidate(customerOrderSummaryProvider);
  }

  /** Has the lists loaded again when they are next seen; the numbers too where an order has moved on. */
  invalidateLists({ summary = false } = {}) {
    this.#providers.invalidate(customerOrderListProvider);
    this.#providers.invalidate(customerRegularOrderListProvider);
    this.#providers.invalidate(customerAfterSaleOrderListProvider);
    if (summary) this.#providers.invalidate(customerOrderSummaryProvider);
  }
}

export const customerOrderTabsProvider = provider('customerOrderTabs', (ref) => new CustomerOrderTabs(ref), {
  keep: true,
});

/** Looks after a tab every 15 s while somebody sees it and its list has orders that aren't finished. */
export const customerOrderPollingProvider = family((tab: OrderListTab) =>
  provider('customerOrderPolling', (ref) => {
    if (tab === 'afterSale') return;
    const poll = () => {
      const list = customerOrderListOf(tab);
      const { value, loading } = ref.read(list);
      if (loading || !value?.items.some(orderIsUnfinished)) return;
      ref.invalidate(list);
      // Numbers that failed are tried again by themselves for a while: those tries would begin anew.
      if (!ref.read(customerOrderSummaryProvider).retrying) ref.invalidate(customerOrderSummaryProvider);
    };
    const timer = setInterval(() => !ref.paused && lifecycle.state !== 'paused' && poll(), 15_000);
    ref.onDispose(() => clearInterval(timer));
  }),
);

/** Where the customer wants to be visited, for a look at the technician of an order. */
export const customerOrderAddressProvider = provider('customerOrderAddress', (ref) =>
  resolveHomeServiceAddress(
    ref.watch(customerAddressesProvider).value ?? [],
    ref.watch(homeServiceAddressIdProvider),
  ),
);
