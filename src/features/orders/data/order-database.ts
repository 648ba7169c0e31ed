import { sql } from 'kysely';
import { DataFormatException } from '#api/client/errors.ts';
import { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { type JsonObject, parseJson } from '#api/json/index.ts';
import {
  type Database,
  type DatabaseDefinition,
  databaseKey,
  openDatabase,
} from '#platform/database/index.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { orderRevision } from '../domain/order-revision.ts';

/** Every order that an account has seen, as the server last sent it. */
interface CachedOrder {
  /** Backend, account and role. */
  readonly scope: string;
  readonly order_id: string;
  readonly revision: string;
  /** JSON */
  readonly payload: string;
  /** 1 if it holds what only the order itself has, and no list. */
  readonly detail: number;
  /** In seconds since 1970. */
  readonly confirmed_at: number;
}

interface CachedOrderPage {
  readonly scope: string;
  readonly query_key: string;
  /** JSON */
  readonly order_ids: string;
  readonly total: number;
  readonly confirmed_at: number;
}

export interface OrderTables {
  readonly cached_orders: CachedOrder;
  readonly cached_order_pages: CachedOrderPage;
}

export const orderDefinition: DatabaseDefinition<OrderTables> = {
  name: 'corvane_orders',
  key: () => databaseKey(secureStorage, 'orders.database.encryption-key.v1'),
  synchronous: 'FULL',
  async create(transaction) {
    await sql`create table cached_orders (
      scope text not null,
      order_id text not null,
      revision text not null,
      payload text not null,
      detail integer not null check (detail in (0, 1)),
      confirmed_at integer not null,
      primary key (scope, order_id)
    )`.execute(transaction);
    await sql`create table cached_order_pages (
      scope text not null,
      query_key text not null,
      order_ids text not null,
      total integer not null,
      confirmed_at integer not null,
      primary key (scope, query_key)
    )`.execute(transaction);
  },
};

/** The database of all accounts that use this device. Nothing is opened before its first query. */
export const orderDatabase = openDatabase(orderDefinition);

/** A page of an order list: which one it is, and what is on it. */
export interface StoredPage {
  readonly key: string;
  readonly orderIds: readonly string[];
  readonly total: number;
}

/** The stored orders of one account in one role. */
export class OrderRows {
  readonly #database: Database<OrderTables>;
  readonly #scope: string;

  constructor(database: Database<OrderTables>, scope: string) {
    this.#database = database;
    this.#scope = scope;
  }

  /** Stores what the server sent, all of it or nothing, and returns the newest copy of each order. */
  save(
    orders: readonly FulfillmentOrderModel[],
    detail: boolean,
    page?: StoredPage,
  ): Promise<readonly FulfillmentOrderModel[]> {
    const scope = this.#scope;
    const confirmed_at = secondsAt(Date.now());
    const ids = orders.map(({ id }) => id);
    return this.#database.transaction().execute(async (transaction) => {
      const stored = await transaction
        .selectFrom('cached_orders')
        .selectAll()
        .where('scope', '=', scope)
        .where('order_id', 'in', ids)
        .execute();
      const newest = orders.map((order) =>
        newestCopy(
          order,
          detail,
          stored.find((row) => row.order_id === order.id),
        ),
      );

      const rows = newest.flatMap(({ row }) => (row ? [{ scope, confirmed_at, ...row }] : []));
      if (rows.length > 0) await transaction.replaceInto('cached_orders').values(rows).execute();
      const unversioned = orders.filter((order) => orderRevision(order) === undefined).map(({ id }) => id);
      if (unversioned.length > 0) {
        await transaction
          .deleteFrom('cached_orders')
          .where('scope', '=', scope)
          .where('order_id', 'in', unversioned)
          .execute();
      } else if (page) {
        const { key: query_key, orderIds, total } = page;
        await transaction
          .replaceInto('cached_order_pages')
          .values({ scope, query_key, order_ids: JSON.stringify(orderIds), total, confirmed_at })
          .execute();
      }
      return newest.map(({ order }) => order);
    });
  }

  async readPage(key: string): Promise<Omit<StoredPage, 'key'> | undefined> {
    const page = await this.#database
      .selectFrom('cached_order_pages')
      .select(['order_ids', 'total'])
      .where('scope', '=', this.#scope)
      .where('query_key', '=', key)
      .executeTakeFirst();
    return page && { orderIds: JSON.parse(page.order_ids), total: page.total };
  }

  /** Those of the orders that are stored. */
  async read(orderIds: readonly string[]): Promise<readonly FulfillmentOrderModel[]> {
    if (orderIds.length === 0) return [];
    const rows = await this.#database
      .selectFrom('cached_orders')
      .select('payload')
      .where('scope', '=', this.#scope)
      .where('order_id', 'in', orderIds)
      .execute();
    return rows.flatMap(({ payload }) => readOrder(payload) ?? []);
  }

  async remove(orderId: string) {
    await this.#database
      .deleteFrom('cached_orders')
      .where('scope', '=', this.#scope)
      .where('order_id', '=', orderId)
      .execute();
  }

  /** The orders that the server confirmed longest ago. */
  async longestUnconfirmed({ olderThanMs, limit }: { olderThanMs: number; limit: number }) {
    const rows = await this.#database
      .selectFrom('cached_orders')
      .select('order_id')
      .where('scope', '=', this.#scope)
      .where('confirmed_at', '<', secondsAt(Date.now() - olderThanMs))
      .orderBy('confirmed_at')
      .limit(limit)
      .execute();
    return rows.map(({ order_id }) => order_id);
  }
}

export const storedOrders = (scope: string) => new OrderRows(orderDatabase, scope);

/** Chooses between what the server sent and what is stored. What is to be stored comes as `row`. */
function newestCopy(order: FulfillmentOrderModel, detail: boolean, stored: CachedOrder | undefined) {
  const revision = orderRevision(order);
  if (revision === undefined) return { order };
  const newer = stored && BigInt(stored.revision) > revision && readOrder(stored.payload);
  if (newer) return { order: newer };

  // A list sends less of an order than the order itself has.
  const same = stored?.revision === `${revision}` ? stored : undefined;
  const json = same ? { ...(parseJson(same.payload) as JsonObject), ...order.rawJson } : order.rawJson;
  const row = {
    order_id: order.id,
    revision: `${revision}`,
    payload: JSON.stringify(json),
    detail: detail ? 1 : (same?.detail ?? 0),
  };
  return { order: same ? FulfillmentOrderModel.fromJson(json) : order, row };
}

/** Nothing if an older version of the app stored it in a form that can't be read any more. */
function readOrder(payload: string) {
  try {
    return FulfillmentOrderModel.fromJson(parseJson(payload));
  } catch (error) {
    if (error instanceof DataFormatException) return undefined;
    throw error;
  }
}

const secondsAt = (millis: number) => Math.floor(millis / 1000);
