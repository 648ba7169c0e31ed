import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { Notifier } from '#runtime/providers/index.ts';
import { customerOrderCacheProvider, type OrderCache, type OrderCacheChange } from '../data/order-cache.ts';
import { orderIsUnfinished } from '../domain/order-list-tab.ts';
import { customerOrderAfterSalesProvider } from './customer-order-after-sales.ts';
import { customerOrderSummaryProvider } from './customer-order-tabs.ts';
import { customerOrderRealtimeProvider } from './order-realtime-controller.ts';

export interface CustomerOrderDetailState {
  readonly order: FulfillmentOrderModel;
  /** The newest first. */
  readonly afterSales: readonly CustomerOrderAfterSaleModel[];
  /** Why the order, or its after-sales, couldn't be loaded anew. */
  readonly error?: unknown;
  /** The account can't see the order any more, or another account is signed in. That is final. */
  readonly inaccessible: boolean;
}

/** What the page of an order shows: the copy that it was opened with at once, and every newer one. */
export class CustomerOrderDetailController extends Notifier<CustomerOrderDetailState> {
  private readonly opened: FulfillmentOrderModel;
  private readonly cache: OrderCache | undefined;
  private readonly reloads = new CoalescedRuns();

  /** `cache` is the one at the moment of opening: another one belongs to another sign-in. */
  constructor(opened: FulfillmentOrderModel, cache: OrderCache | undefined) {
    super();
    this.opened = opened;
    this.cache = cache;
  }

  override build(): CustomerOrderDetailState {
    const { ref, cache, opened } = this;
    const { id } = opened;
    const inaccessible = ref.watch(customerOrderCacheProvider) !== cache || cache?.isRemoved(id) === true;
    if (inaccessible) return { order: opened, afterSales: [], inaccessible };

    if (cache) ref.onDispose(cache.changes.listen((change) => this.follow(change)));
    ref.listen(customerOrderRealtimeProvider, (news) => {
      if (!ref.paused && (news.reconnected || news.change?.orderId === id)) void this.reload(news);
    });
    // Whatever lay above the page may have changed the order, and nothing was loaded meanwhile.
    ref.onListeners((event) => event === 'resumed' && void this.reload());
    const timer = setInterval(() => {
      const isSeen = !ref.paused && lifecycle.state !== 'paused';
      if (isSeen && orderIsUnfinished(this.state.order)) void this.reload();
    }, 30_000);
    ref.onDispose(() => clearInterval(timer));
    return { order: cache?.latest(opened) ?? opened, afterSales: [], inaccessible };
  }

  /** Loads the order and its after-sales. Failures are part of the state. `event` is the news that asks for it. */
  reload(event?: object): Promise<void> {
    return this.reloads.run(() => this.load(event));
  }

  private async load(event: object | undefined) {
    const { ref } = this;
    if (this.state.inaccessible) return;
    let outcome: Partial<CustomerOrderDetailState>;
    try {
      const afterSalesController = ref.read(customerOrderAfterSalesProvider);
      const { order, afterSales, historyError } = await afterSalesController.details(this.opened.id, event);
      outcome = { order, error: historyError, ...(historyError === undefined && { afterSales }) };
    } catch (error) {
      outcome = { error };
    }
    if (!ref.alive || this.state.inaccessible) return;
    const order = outcome.order ?? this.state.order;
    this.state = { ...this.state, ...outcome, order: this.cache?.latest(order) ?? order };
    // News has them counted anew by itself.
    if (!event) ref.invalidate(customerOrderSummaryProvider);
  }

  private follow({ orderId, order }: OrderCacheChange) {
    if (orderId !== this.opened.id || this.state.inaccessible) return;
    this.state = order
      ? { ...this.state, order }
      : { order: this.opened, afterSales: [], inaccessible: true };
  }
}
