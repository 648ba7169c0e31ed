import { ServerClock } from '#api/client/server-clock.ts';
import type { FulfillmentOrderModel, FulfillmentOrderPageModel } from '#api/fulfillment-order-models.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { AsyncValue, type NotifierProvider, notifier, type Provider } from '#runtime/providers/index.ts';
import { firstPage, type PaginatedList } from '#shared/application/paginated-list.ts';
import { PaginatedListNotifier } from '#shared/application/paginated-list-notifier.ts';
import {
  customerOrderCacheProvider,
  type OrderCache,
  type OrderCacheChange,
  type OrderPageQuery,
  workerOrderCacheProvider,
} from '../data/order-cache.ts';
import { customerOrderCanApplyAfterSale } from '../domain/customer-after-sale-policy.ts';
import { customerOrderRepositoryProvider } from '../domain/customer-order-repository.ts';
import { afterSaleIsActive } from '../domain/fulfilment-rules.ts';
import { orderIsUnfinished } from '../domain/order-list-tab.ts';
import { workerOrderRepositoryProvider } from '../domain/worker-order-repository.ts';
import {
  customerOrderEventLookupProvider,
  type OrderEventLookup,
  workerOrderEventLookupProvider,
} from './order-event-lookup.ts';
import {
  customerOrderRealtimeProvider,
  type OrderRealtimeState,
  workerOrderRealtimeProvider,
} from './order-realtime-controller.ts';

const deviceLimitMs = 3_000;
const reconcileEveryMs = 30_000;

/** Also a completed order changes: by its after-sale, for as long as there is one or can be. */
const orderMayChange = (order: FulfillmentOrderModel) =>
  orderIsUnfinished(order) ||
  afterSaleIsActive(order.afterSaleStatus) ||
  customerOrderCanApplyAfterSale(order, ServerClock.instance.now());

/** Where the orders of one role come from. */
export interface OrderSource {
  readonly repository: Provider<{
    list(query: OrderPageQuery): Promise<FulfillmentOrderPageModel>;
    reconcileCache(): Promise<void>;
  }>;
  readonly cache: Provider<OrderCache | undefined>;
  readonly realtime: Provider<OrderRealtimeState>;
  readonly lookup: Provider<OrderEventLookup>;
}

/**
 * One list of orders, the newest first. It opens with what the device remembers, and follows every change that anybody
 * hears of. Loading it again may fail: then it stays as it is.
 */
class OrderListController extends PaginatedListNotifier<FulfillmentOrderModel> {
  protected override pageSize = 20;
  protected override canChange = orderMayChange;
  readonly #source: OrderSource;
  readonly #hasAfterSale: boolean | undefined;
  #isOutdated = false;
  /** The last update of each order that came while nobody saw the list; under no order, that a connection came back. */
  readonly #missed = new Map<string | undefined, OrderRealtimeState>();
  /** On the clock that never jumps. */
  #nextReconcileAt = 0;

  /** `hasAfterSale` keeps those with an after-sale, or those without one. */
  constructor(source: OrderSource, hasAfterSale?: boolean) {
    super();
    this.#source = source;
    this.#hasAfterSale = hasAfterSale;
  }

  override async build(): Promise<PaginatedList<FulfillmentOrderModel>> {
    const { ref } = this;
    const source = this.#source;
    ref.watch(source.repository);
    const cache = ref.watch(source.cache);
    this.#missed.clear();
    ref.listen(source.realtime, (update) => void this.#receive(update));
    ref.onListeners((event) => event === 'resumed' && this.#catchUp());
    if (cache) ref.onDispose(cache.changes.listen((change) => this.#follow(change)));
    this.#reconcileRegularly();

    const stored = this.state.hasValue ? undefined : this.#showStored(cache);
    for (;;) {
      this.#isOutdated = false;
      const { items, ...list } = await this.#reload(stored);
      // Some may have moved on while other pages were still loading.
      const newest = { ...list, items: items.map((order) => cache?.latest(order) ?? order) };
      if (!this.#isOutdated || !ref.alive) return newest;
      this.state = AsyncValue.of(newest).toLoading();
    }
  }

  protected override async fetchPage(page: number) {
    const orders = this.ref.read(this.#source.repository);
    const { items, total } = await orders.list({
      page,
      pageSize: this.pageSize,
      hasAfterSale: this.#hasAfterSale,
    });
    return { items: items.filter((order) => this.#admits(order)), total };
  }

  readonly itemKey = ({ id }: FulfillmentOrderModel) => id;

  /** Whichever answers first shows, the device or the server. */
  async #showStored(cache: OrderCache | undefined) {
    const { ref } = this;
    // It fails once the account has left.
    const stored = await cache?.readPage(this.#hasAfterSale).catch(() => undefined);
    if (stored && ref.alive && !this.state.hasValue) this.show(firstPage(stored));
  }

  async #reload(stored: Promise<void> | undefined) {
    try {
      return await super.build();
    } catch (error) {
      // Without a connection only the device has them.
      if (stored) await withTimeLimit(deviceLimitMs, stored).catch(() => {});
      if (this.state.value) return this.state.value;
      throw error;
    }
  }

  #admits({ afterSaleStatus }: FulfillmentOrderModel) {
    return this.#hasAfterSale === undefined || this.#hasAfterSale === (afterSaleStatus !== undefined);
  }

  /** Asks the server for the orders that nobody has asked for lately, however often the list is loaded meanwhile. */
  #reconcileRegularly() {
    const { ref } = this;
    const reconcile = () => {
      this.#nextReconcileAt = performance.now() + reconcileEveryMs;
      timer = setTimeout(reconcile, reconcileEveryMs);
      if (ref.paused || lifecycle.state === 'paused') return;
      const orders = ref.read(this.#source.repository);
      orders.reconcileCache().catch(() => undefined);
    };
    let timer = setTimeout(reconcile, this.#nextReconcileAt - performance.now());
    ref.onDispose(() => clearTimeout(timer));
  }

  /** Puts the new copy of an order in the place of the old one, or takes it away if it belongs elsewhere now. */
  #follow({ orderId, order }: OrderCacheChange) {
    const { value: list } = this.state;
    const known = list?.items.find(({ id }) => id === orderId);
    if (!list || !known || known === order) return;
    if (!order || !this.#admits(order)) return this.remove(orderId);
    this.show({ ...list, items: list.items.map((other) => (other === known ? order : other)) });
  }

  async #receive(update: OrderRealtimeState) {
    const { ref } = this;
    const source = this.#source;
    const orderId = update.reconnected ? undefined : update.change?.orderId;
    if (ref.paused) return void this.#missed.set(orderId, update);
    if (!orderId) return this.#renew();
    // A fetched order goes into the cache, which notifies every list that has it.
    const order = await ref
      .read(source.lookup)
      .get(orderId, update)
      .catch(() => undefined);
    const isNew = order && this.#admits(order) && !this.state.value?.items.some(({ id }) => id === orderId);
    if (ref.alive && isNew) this.#renew();
  }

  /** Asks for single orders, so that whoever comes back to a long list finds their place. */
  #catchUp() {
    const missed = [...this.#missed.values()];
    this.#missed.clear();
    for (const update of missed) void this.#receive(update);
  }

  /** Loads the list again; a load that is under way ends first, or a slow connection would never show one. */
  #renew() {
    if (this.state.loading) this.#isOutdated = true;
    else this.ref.invalidateSelf();
  }
}

export type OrderListProvider = NotifierProvider<OrderListController>;

export const customerOrders: OrderSource = {
  repository: customerOrderRepositoryProvider,
  cache: customerOrderCacheProvider,
  realtime: customerOrderRealtimeProvider,
  lookup: customerOrderEventLookupProvider,
};

export const workerOrders: OrderSource = {
  repository: workerOrderRepositoryProvider,
  cache: workerOrderCacheProvider,
  realtime: workerOrderRealtimeProvider,
  lookup: workerOrderEventLookupProvider,
};

const orderList = (name: string, source: OrderSource, hasAfterSale?: boolean): OrderListProvider =>
  notifier(name, () => new OrderListController(source, hasAfterSale));

export const customerOrderListProvider = orderList('customerOrders', customerOrders);
/** Without those that have an after-sale. */
export const customerRegularOrderListProvider = orderList('customerRegularOrders', customerOrders, false);
export const customerAfterSaleOrderListProvider = orderList('customerAfterSaleOrders', customerOrders, true);

export const workerOrdersProvider = orderList('workerOrders', workerOrders);
export const workerRegularOrderListProvider = orderList('workerRegularOrders', workerOrders, false);
export const workerAfterSaleOrderListProvider = orderList('workerAfterSaleOrders', workerOrders, true);
