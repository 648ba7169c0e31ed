import { ApiException } from '#api/client/errors.ts';
import { FulfillmentOrderModel, type FulfillmentOrderPageModel } from '#api/fulfillment-order-models.ts';
import { apiBaseUrlProvider } from '#core/config/app-config.ts';
import { StateError } from '#core/errors/state-error.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import { KeyedQueue } from '#runtime/async/keyed-queue.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { Broadcast } from '#runtime/broadcast.ts';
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
  /** By the cache's clock; absent for the answer to a change, which always counts. */
  readonly requestedAt?: number | undefined;
}

interface Known {
  /** Absent when the account can't see it any more. */
  readonly order?: FulfillmentOrderModel;
  /** By the cache's clock. */
  readonly changedAt: number;
}

const staleAfterMs = 30_000;
/** The device is given up after this. */
const deviceTimeoutMs = 30_000;
/** An answer of the server waits no longer for what the device may add to it. */
const completionTimeoutMs = 300;

/**
 * The newest known copy of every order that one account has seen in one role. It lasts from a sign-in to the sign-out.
 * The memory decides; the device remembers for the next start, and nobody waits for that. Every request that brings
 * orders goes through it and returns the newest copies, which may be newer than the answer.
 */
export class OrderCache {
  /** Two caches of the same scope hold the same orders. */
  readonly scope: string;
  /** Tells each order that comes in, as the same object when nothing about it has changed. */
  readonly changes = new Broadcast<OrderCacheChange>();
  readonly #openRows: () => Promise<OrderRows>;
  readonly #known = new Map<string, Known>();
  readonly #sending = new KeyedQueue<string>();
  readonly #writes = new SerialQueue();
  readonly #reconciling = new SingleFlight<void>();
  /** Counts the changes, which tells what was requested before which of them. */
  #clock = 0;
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
    const stored = await this.#fromDevice((rows) => rows.readPage(pageKey(query)));
    if (!stored) return undefined;
    await this.#recall(stored.orderIds);
    const items = stored.orderIds
      .flatMap((id) => this.#known.get(id)?.order ?? [])
      .filter(
        ({ afterSaleStatus }) =>
          hasAfterSale === undefined || hasAfterSale === (afterSaleStatus !== undefined),
      );
    return { items, page: 1, pageSize: 20, total: stored.total };
  }

  /** Reads wait for nothing: revisions tell which copy is newer. */
  async get(orderId: string, request: () => Promise<FulfillmentOrderModel>): Promise<FulfillmentOrderModel> {
    return this.#bring(orderId, request, this.#stamp());
  }

  async list(
    query: OrderPageQuery,
    request: () => Promise<FulfillmentOrderPageModel>,
  ): Promise<FulfillmentOrderPageModel> {
    const requestedAt = this.#stamp();
    const answer = await request();
    const orderIds = answer.items.map(({ id }) => id);
    const page = { key: pageKey({ ...query, ...answer }), orderIds, total: answer.total };
    const items = await this.#save({ orders: answer.items, detail: false, page, requestedAt });
    // The account may have lost sight of one while the answer was on its way.
    return { ...answer, items: items.filter(({ id }) => !this.isRemoved(id)) };
  }

  /** Changes of one order go out one after another; other orders don't wait for them. */
  change(orderId: string, request: () => Promise<FulfillmentOrderModel>): Promise<FulfillmentOrderModel> {
    return this.inTurn(orderId, () => this.#bring(orderId, request));
  }

  /** The same for a change that brings more than the order, which is then handed to `keep`. */
  inTurn<T>(orderId: string, request: () => Promise<T>): Promise<T> {
    return this.#sending.run(orderId, () => {
      // Whoever has signed out while it waited sends nothing more.
      this.#requireOpen();
      return request();
    });
  }

  /** Takes in an order that came along with another answer. */
  async keep(order: FulfillmentOrderModel, requestedAt?: number): Promise<FulfillmentOrderModel> {
    const [newest = order] = await this.#save({ orders: [order], detail: true, requestedAt });
    return newest;
  }

  /** Has orders fetched again that the server hasn't confirmed for a while, the oldest ones first. */
  reconcile(refresh: (orderId: string) => Promise<unknown>): Promise<void> {
    return this.#reconciling.run(async () => {
      const ids = await this.#writes.run(() =>
        this.#fromDevice((rows) => rows.longestUnconfirmed({ olderThanMs: staleAfterMs, limit: 20 })),
      );
      for (const id of ids ?? []) {
        this.#requireOpen();
        await refresh(id).catch((error) => {
          if (!isOutOfSight(error)) throw error;
        });
      }
    });
  }

  /** Ends it with the session: what is still under way fails. Resolves when the device has everything. */
  async close(): Promise<void> {
    this.#closed = true;
    await this.#writes.run(() => {});
  }

  async #bring(orderId: string, request: () => Promise<FulfillmentOrderModel>, requestedAt?: number) {
    let order: FulfillmentOrderModel;
    try {
      order = await request();
    } catch (error) {
      if (isOutOfSight(error)) this.#remove(orderId);
      throw error;
    }
    return this.keep(order, requestedAt);
  }

  /** When something is requested. */
  #stamp(): number {
    this.#requireOpen();
    return this.#clock;
  }

  /** Takes in what the server sent, and returns the newest copy of each order. */
  async #save({ orders, detail, page, requestedAt = Number.POSITIVE_INFINITY }: Received) {
    await this.#recall(orders.map(({ id }) => id));
    const current = orders.filter((order) => !this.#isOutdated(order, requestedAt));
    for (const order of current) this.#know(order.id, newestCopy(order, this.#known.get(order.id)?.order));

    const confirmed = current
      .map((order) => this.latest(order))
      .filter(({ syncRevision }, place) => syncRevision === current[place]?.syncRevision);
    const wholePage = current.length === orders.length ? page : undefined;
    this.#remember((rows) => rows.save(confirmed, detail, wholePage));
    return orders.map((order) => this.latest(order));
  }

  /** The account can't see the order any more. */
  #remove(orderId: string) {
    this.#requireOpen();
    this.#know(orderId, undefined);
    this.#remember((rows) => rows.remove(orderId));
  }

  /** An old answer neither brings back a lost order nor, without a revision, replaces a newer copy. */
  #isOutdated(order: FulfillmentOrderModel, requestedAt: number) {
    const known = this.#known.get(order.id);
    if (!known || known.changedAt <= requestedAt) return false;
    return known.order === undefined || orderRevision(order) === undefined;
  }

  #know(orderId: string, order: FulfillmentOrderModel | undefined) {
    this.#clock += 1;
    this.#known.set(orderId, { order, changedAt: this.#clock });
    this.changes.emit({ orderId, order });
  }

  /** Fetches those of the orders into the memory that only the device knows. A slow device follows later. */
  async #recall(orderIds: readonly string[]) {
    const unknown = orderIds.filter((id) => !this.#known.has(id));
    if (unknown.length > 0) {
      const reading = this.#fromDevice((rows) => rows.read(unknown)).then((stored) => {
        for (const order of stored ?? []) this.#complete(order);
      });
      await withTimeLimit(completionTimeoutMs, reading).catch(() => {});
    }
    this.#requireOpen();
  }

  /** Adds what the device knows of an order to what came in meanwhile. */
  #complete(stored: FulfillmentOrderModel) {
    const known = this.#known.get(stored.id);
    if (!known) this.#known.set(stored.id, { order: stored, changedAt: 0 });
    if (!known?.order) return;
    const newest = newestCopy(known.order, stored);
    if (newest !== known.order) this.#know(stored.id, newest);
  }

  /** A device that fails, or doesn't answer, keeps nobody from their orders: the server has them. */
  async #fromDevice<T>(read: (rows: OrderRows) => Promise<T>): Promise<T | undefined> {
    this.#requireOpen();
    const result = await withTimeLimit(deviceTimeoutMs, this.#openRows().then(read)).catch(report);
    this.#requireOpen();
    return result;
  }

  #remember(write: (rows: OrderRows) => Promise<void>) {
    this.#writes.run(async () => write(await this.#openRows())).catch(report);
  }

  #requireOpen() {
    if (this.#closed) throw new StateError('登录已变化，请重新打开订单');
  }
}

const report = (error: unknown) => {
  console.warn('The order cache failed', error);
  return undefined;
};

/** The known copy stays if it is newer, and as the same object if nothing about it has changed. */
function newestCopy(order: FulfillmentOrderModel, known: FulfillmentOrderModel | undefined) {
  const [revision, knownRevision] = [orderRevision(order), known && orderRevision(known)];
  if (!known || revision === undefined || knownRevision === undefined || knownRevision < revision)
    return order;
  if (knownRevision > revision) return known;
  // A list sends less of an order than the order itself has.
  const json = { ...known.rawJson, ...order.rawJson };
  return JSON.stringify(json) === JSON.stringify(known.rawJson)
    ? known
    : FulfillmentOrderModel.fromJson(json);
}

/** The server says that there is no such order for this account. */
const isOutOfSight = (error: unknown) =>
  error instanceof ApiException && (error.statusCode === 403 || error.statusCode === 404);

const pageKey = ({ page, pageSize, hasAfterSale, excludeCancelled = false }: OrderPageQuery) =>
  JSON.stringify([page, pageSize, hasAfterSale ?? null, excludeCancelled]);

const cacheOf = (role: 'customer' | 'worker') =>
  whileSignedIn(`${role}OrderCache`, (accountId, ref) => {
    const scope = JSON.stringify([ref.read(apiBaseUrlProvider), accountId, role]);
    return new OrderCache(scope, async () => (await import('./order-database.ts')).storedOrders(scope));
  });

export const customerOrderCacheProvider = cacheOf('customer');
export const workerOrderCacheProvider = cacheOf('worker');
