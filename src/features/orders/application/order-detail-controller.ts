import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { Notifier, type Provider, type Providers } from '#runtime/providers/index.ts';
import type { OrderCache, OrderCacheChange } from '../data/order-cache.ts';
import { orderIsUnfinished } from '../domain/order-list-tab.ts';
import type { OrderRealtimeState } from './order-realtime-controller.ts';

export interface OrderDetailState<AfterSale> {
  readonly order: FulfillmentOrderModel;
  /** The newest first. */
  readonly afterSales: readonly AfterSale[];
  readonly loading: boolean;
  /** Why the order, or its after-sales, couldn't be loaded again. */
  readonly error?: unknown;
  /** The account can't see the order any more, or another account is signed in. That is final. */
  readonly inaccessible: boolean;
}

/** Where one role has its orders from. */
export interface OrderDetailSource<AfterSale> {
  readonly cache: Provider<OrderCache | undefined>;
  readonly realtime: Provider<OrderRealtimeState>;
  /** `event` is the update that asks for it. Without after-sales, those that are known stay. */
  load(providers: Providers, orderId: string, event?: object): Promise<LoadedOrder<AfterSale>>;
}

interface LoadedOrder<AfterSale> {
  readonly order: FulfillmentOrderModel;
  readonly afterSales?: readonly AfterSale[];
  readonly error?: unknown;
}

/** What the page of an order shows: the copy that it was opened with at once, and every newer one. */
export class OrderDetailController<AfterSale> extends Notifier<OrderDetailState<AfterSale>> {
  readonly #source: OrderDetailSource<AfterSale>;
  readonly #opened: FulfillmentOrderModel;
  readonly #cache: OrderCache | undefined;
  readonly #reloads = new CoalescedRuns();

  /** `cache` is the one at the moment of opening: another one belongs to another sign-in. */
  constructor(
    source: OrderDetailSource<AfterSale>,
    opened: FulfillmentOrderModel,
    cache: OrderCache | undefined,
  ) {
    super();
    this.#source = source;
    this.#opened = opened;
    this.#cache = cache;
  }

  override build(): OrderDetailState<AfterSale> {
    const { ref } = this;
    const source = this.#source;
    const cache = this.#cache;
    const opened = this.#opened;
    const { id } = opened;
    const inaccessible = ref.watch(source.cache) !== cache || cache?.isRemoved(id) === true;
    if (inaccessible) return this.#lost;

    if (cache) ref.onDispose(cache.changes.listen((change) => this.#follow(change)));
    ref.listen(source.realtime, (update) => {
      if (!ref.paused && (update.reconnected || update.change?.orderId === id)) void this.reload(update);
    });
    // Whatever lay above the page may have changed the order, and nothing was loaded meanwhile.
    ref.onListeners((event) => event === 'resumed' && void this.reload());
    const timer = setInterval(() => {
      const isSeen = !ref.paused && lifecycle.state !== 'paused';
      const { order, error } = this.state;
      if (isSeen && (orderIsUnfinished(order) || error !== undefined)) void this.reload();
    }, 30_000);
    ref.onDispose(() => clearInterval(timer));
    return { order: cache?.latest(opened) ?? opened, afterSales: [], loading: false, inaccessible };
  }

  /** Loads the order and its after-sales. Failures are part of the state. `event` is the update that asks for it. */
  reload(event?: object): Promise<void> {
    return this.#reloads.run(() => this.#load(event));
  }

  get #lost(): OrderDetailState<AfterSale> {
    return { order: this.#opened, afterSales: [], loading: false, inaccessible: true };
  }

  async #load(event: object | undefined) {
    const { ref } = this;
    if (this.state.inaccessible) return;
    this.update({ loading: true });
    const outcome: Partial<LoadedOrder<AfterSale>> = await this.#source
      .load(ref, this.#opened.id, event)
      .catch((error: unknown) => ({ error }));
    if (!ref.alive || this.state.inaccessible) return;
    const { order = this.state.order, afterSales = this.state.afterSales, error } = outcome;
    this.state = {
      order: this.#cache?.latest(order) ?? order,
      afterSales,
      error,
      loading: false,
      inaccessible: false,
    };
  }

  #follow({ orderId, order }: OrderCacheChange) {
    if (orderId !== this.#opened.id || this.state.inaccessible) return;
    this.state = order ? { ...this.state, order } : this.#lost;
  }
}
