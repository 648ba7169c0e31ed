import { ApiException } from '#api/client/errors.ts';
import type { FulfillmentOrderModel, FulfillmentOrderPageModel } from '#api/fulfillment-order-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { provider } from '#runtime/providers/index.ts';
import { orderRevision } from '../domain/order-revision.ts';
import type { OrderRows, StoredPage } from './order-database.ts';

export interface OrderCacheChange {
  readonly orderId: string;
  /** Absent when the account can't see the order any more. */
  readonly order?: FulfillmentOrderModel;
}

/** Which part of which list. */
export interface OrderPageQuery {
  readonly page: number;
  readonly pageSize: number;
  readonly hasAfterSale?: boolean;
  readonly excludeCancelled?: boolean;
}

/** What the server sent. */
interface Received {
  readonly orders: readonly FulfillmentOrderModel[];
  /** Whether these are whole orders; a list holds less of each. */
  readonly detail: boolean;
  readonly page?: StoredPage;
  /** What `begin` gave when this was asked for; absent for the answer to a change, which always counts. */
  readonly asked?: number;
}

interface Known {
  /** Absent when the account can't see it any more. */
  readonly order?: FulfillmentOrderModel;
  readonly since: number;
}

const staleAfterMs = 30_000;

/**
 * The newest known copy of every order that one account has seen in one role, in memory and on the device. It lasts
 * from a sign-in to the sign-out. Repositories keep it up to date by means of `OrderCalls`.
 */
export class OrderCache {
  /** Two caches of the same scope hold the same orders. */
  readonly scope: string;
  /** Tells each order that comes in, as the same object when nothing about it has changed. */
  readonly changes = new Broadcast<OrderCacheChange>();
  readonly #openRows: () => Promise<OrderRows>;
  readonly #known = new Map<string, Known>();
  readonly #writes = new SerialQueue();
  readonly #reconciling = new SingleFlight<void>();
  #moment = 0;
  #closed = false;

  constructor(scope: string, openRows: () => Promise<OrderRows>) {
    this.scope = scope;
    this.#openRows = openRows;
  }

  /** The newest copy of an order that somebody has in hand. */
  latest(order: FulfillmentOrderModel): FulfillmentOrderModel {
    return this.#known.get(order.id)?.order ?? order;
  }

  /** Whether the account has lost sight of the order. */
  isRemoved(orderId: string): boolean {
    const known = this.#known.get(orderId);
    return known !== undefined && known.order === undefined;
  }

  /** The first page of a list as it was last seen, to be shown until the server has answered. */
  async readPage(hasAfterSale?: boolean): Promise<FulfillmentOrderPageModel | undefined> {
    const query = { page: 1, pageSize: 20, hasAfterSale };
    const stored = await this.#onDevice(async (rows) => {
      const page = await rows.readPage(pageKey(query));
      const unknown = page?.orderIds.filter((id) => !this.#known.has(id)) ?? [];
      for (const order of await rows.read(unknown)) {
        // One that came in meanwhile is newer.
        if (!this.#known.has(order.id)) this.#known.set(order.id, { order, since: this.#moment });
      }
      return page;
    });
    if (!stored) return undefined;
    const items = stored.orderIds
      .flatMap((id) => this.#known.get(id)?.order ?? [])
      .filter(
        ({ afterSaleStatus }) =>
          hasAfterSale === undefined || hasAfterSale === (afterSaleStatus !== undefined),
      );
    return { items, page: 1, pageSize: 20, total: stored.total };
  }

  /** To be called before something is asked of the server. Fails once the session is over. */
  begin(): number {
    this.#requireOpen();
    return this.#moment;
  }

  /** Takes in what the server sent, and returns the newest copy of each order. */
  save({ orders, detail, page, asked = this.#moment }: Received): Promise<readonly FulfillmentOrderModel[]> {
    return this.#writes.run(async () => {
      const current = orders.filter((order) => !this.#isOutdated(order, asked));
      const wholePage = current.length === orders.length ? page : undefined;
      const saved = await this.#onDevice((rows) => rows.save(current, detail, wholePage));
      for (const order of saved ?? current.map((order) => this.#newer(order))) this.#know(order.id, order);
      return orders.map((order) => this.latest(order));
    });
  }

  /** The account can't see the order any more. */
  remove(orderId: string): Promise<void> {
    return this.#writes.run(async () => {
      await this.#onDevice((rows) => rows.remove(orderId));
      this.#know(orderId, undefined);
    });
  }

  /** Has orders fetched anew that the server hasn't confirmed for a while, the oldest ones first. */
  reconcile(refresh: (orderId: string) => Promise<unknown>): Promise<void> {
    return this.#reconciling.run(async () => {
      const ids = await this.#onDevice((rows) =>
        rows.longestUnconfirmed({ olderThanMs: staleAfterMs, limit: 20 }),
      );
      for (const id of ids ?? []) {
        this.#requireOpen();
        await refresh(id).catch((error) => {
          if (!isOutOfSight(error)) throw error;
        });
      }
    });
  }

  /** Ends it with the session. What is still under way fails. */
  close() {
    this.#closed = true;
    this.#known.clear();
  }

  /** An old answer neither brings back a lost order nor replaces a newer copy, should it carry no revision. */
  #isOutdated(order: FulfillmentOrderModel, asked: number) {
    const known = this.#known.get(order.id);
    if (!known || known.since <= asked) return false;
    return known.order === undefined || orderRevision(order) === undefined;
  }

  #newer(order: FulfillmentOrderModel) {
    const known = this.latest(order);
    const [revision, knownRevision] = [orderRevision(order), orderRevision(known)];
    return revision !== undefined && knownRevision !== undefined && knownRevision > revision ? known : order;
  }

  #know(orderId: string, order: FulfillmentOrderModel | undefined) {
    const known = this.#known.get(orderId)?.order;
    const kept = known && order && isSame(known, order) ? known : order;
    this.#moment += 1;
    this.#known.set(orderId, { order: kept, since: this.#moment });
    this.changes.emit({ orderId, order: kept });
  }

  /** A device that fails to keep or to find an order keeps nobody from it: the server has it. */
  async #onDevice<T>(step: (rows: OrderRows) => Promise<T>): Promise<T | undefined> {
    this.#requireOpen();
    let result: T | undefined;
    try {
      result = await step(await this.#openRows());
    } catch (error) {
      console.warn('The order cache failed', error);
    }
    this.#requireOpen();
    return result;
  }

  #requireOpen() {
    if (this.#closed) throw new StateError('登录已变化，请重新打开订单');
  }
}

/** The server says that there is no such order for this account. */
export const isOutOfSight = (error: unknown) =>
  error instanceof ApiException && (error.statusCode === 403 || error.statusCode === 404);

export const pageKey = ({ page, pageSize, hasAfterSale, excludeCancelled = false }: OrderPageQuery) =>
  JSON.stringify([page, pageSize, hasAfterSale ?? null, excludeCancelled]);

const isSame = (one: FulfillmentOrderModel, other: FulfillmentOrderModel) =>
  JSON.stringify(one.rawJson) === JSON.stringify(other.rawJson);

/** Nothing while nobody is signed in. */
export const customerOrderCacheProvider = provider<OrderCache | undefined>(
  'customerOrderCache',
  () => undefined,
);
export const workerOrderCacheProvider = provider<OrderCache | undefined>('workerOrderCache', () => undefined);
