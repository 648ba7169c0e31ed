import { type Compilable, sql } from 'kysely';
import { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { fromStored } from '#api/json/index.ts';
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

  /** Stores all of it or nothing. An order without a revision can't be compared later, and isn't kept. */
  async save(orders: readonly FulfillmentOrderModel[], detail: boolean, page?: StoredPage): Promise<void> {
    const scope = this.#scope;
    const confirmed_at = secondsAt(Date.now());
    const versioned = orders.filter((order) => orderRevision(order) !== undefined);
    const rows = versioned.map((order) => ({
      scope,
      order_id: order.id,
      revision: `${orderRevision(order)}`,
      payload: JSON.stringify(order.rawJson),
      detail: detail ? 1 : 0,
      confirmed_at,
    }));
    const unversionedIds = orders.filter((order) => !versioned.includes(order)).map(({ id }) => id);

    const database = this.#database;
    const statements: Compilable[] = [];
    if (rows.length > 0) {
      statements.push(
        database
          .insertInto('cached_orders')
          .values(rows)
          .onConflict((stored) =>
            stored.columns(['scope', 'order_id']).doUpdateSet(({ ref }) => ({
              revision: ref('excluded.revision'),
              payload: ref('excluded.payload'),
              // A list adds to the details of the same revision and doesn't take them away.
              detail: sql<number>`iif(excluded.revision = revision, max(excluded.detail, detail), excluded.detail)`,
              confirmed_at: ref('excluded.confirmed_at'),
            })),
          ),
      );
    }
    if (unversionedIds.length > 0) {
      statements.push(
        database
          .deleteFrom('cached_orders')
          .where('scope', '=', scope)
          .where('order_id', 'in', unversionedIds),
      );
    } else if (page) {
      const { key: query_key, orderIds, total } = page;
      statements.push(
        database
          .replaceInto('cached_order_pages')
          .values({ scope, query_key, order_ids: JSON.stringify(orderIds), total, confirmed_at }),
      );
    }
    // A single message to the worker: the app may be killed at any moment.
    await database.batch(statements);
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
    const rows = await this.#database
      .selectFrom('cached_orders')
      .select('payload')
      .where('scope', '=', this.#scope)
      .where('order_id', 'in', orderIds)
      .execute();
    return rows.flatMap(({ payload }) => fromStored(FulfillmentOrderModel, payload) ?? []);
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

/** One for all accounts that use this device. Nothing is opened before the first query. */
const database = openDatabase(orderDefinition);

export const storedOrders = (scope: string) => new OrderRows(database, scope);

const secondsAt = (millis: number) => Math.floor(millis / 1000);
