import type { FulfillmentOrderModel, FulfillmentOrderPageModel } from '#api/fulfillment-order-models.ts';
import { KeyedQueue } from '#runtime/async/keyed-queue.ts';
import { isOutOfSight, type OrderCache, type OrderPageQuery, pageKey } from './order-cache.ts';

/**
 * How the calls of one role that bring orders keep its cache up to date. Every call returns the newest copy, which may
 * be newer than the answer. Without a cache it returns the answer.
 */
export class OrderCalls {
  readonly #cache: OrderCache | undefined;
  readonly #changes = new KeyedQueue<string>();

  constructor(cache: OrderCache | undefined) {
    this.#cache = cache;
  }

  /** Reads wait for nothing: revisions tell which copy is newer. */
  async get(orderId: string, call: () => Promise<FulfillmentOrderModel>): Promise<FulfillmentOrderModel> {
    return this.#bring(orderId, call, this.#cache?.begin());
  }

  async list(
    query: OrderPageQuery,
    call: () => Promise<FulfillmentOrderPageModel>,
  ): Promise<FulfillmentOrderPageModel> {
    const cache = this.#cache;
    const asked = cache?.begin();
    const page = await call();
    if (!cache) return page;
    const orderIds = page.items.map(({ id }) => id);
    const stored = { key: pageKey({ ...query, ...page }), orderIds, total: page.total };
    const items = await cache.save({ orders: page.items, detail: false, page: stored, asked });
    // The account may have lost sight of one while the answer was on its way.
    return { ...page, items: items.filter(({ id }) => !cache.isRemoved(id)) };
  }

  /** Changes of one order go out one after another; other orders don't wait for them. */
  change(orderId: string, call: () => Promise<FulfillmentOrderModel>): Promise<FulfillmentOrderModel> {
    return this.inTurn(orderId, () => this.#bring(orderId, call));
  }

  /** The same for a change that brings more than the order, which is then handed to `keep`. */
  inTurn<T>(orderId: string, call: () => Promise<T>): Promise<T> {
    return this.#changes.run(orderId, () => {
      // Whoever has signed out while it waited sends nothing more.
      this.#cache?.begin();
      return call();
    });
  }

  /** Takes in an order that came along with another answer. */
  async keep(order: FulfillmentOrderModel, asked?: number): Promise<FulfillmentOrderModel> {
    const [newest] = (await this.#cache?.save({ orders: [order], detail: true, asked })) ?? [];
    return newest ?? order;
  }

  /** Fetches orders again that the server hasn't confirmed for a while. */
  async reconcile(get: (orderId: string) => Promise<unknown>): Promise<void> {
    await this.#cache?.reconcile(get);
  }

  async #bring(orderId: string, call: () => Promise<FulfillmentOrderModel>, asked?: number) {
    let order: FulfillmentOrderModel;
    try {
      order = await call();
    } catch (error) {
      if (isOutOfSight(error)) this.#cache?.remove(orderId);
      throw error;
    }
    return this.keep(order, asked);
  }
}
