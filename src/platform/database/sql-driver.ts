import {
  CompiledQuery,
  type DatabaseConnection,
  type Dialect,
  type Driver,
  type QueryResult,
  SqliteAdapter,
  SqliteIntrospector,
  SqliteQueryCompiler,
} from 'kysely';
import type { SqlConnection } from './sql-connection.ts';

/**
 * Lets Kysely speak to a connection that is opened with the first query, and again after a file that turned out to be
 * damaged; `onDamage` is called then.
 */
export function sqlDialect(open: () => Promise<SqlConnection>, onDamage?: () => void): Dialect {
  return {
    createDriver: () => new SqlDriver(open, onDamage),
    createQueryCompiler: () => new SqliteQueryCompiler(),
    createAdapter: () => new SqliteAdapter(),
    createIntrospector: (kysely) => new SqliteIntrospector(kysely),
  };
}

const suspiciousMillis = 3_000;
const waitsForItself =
  'A query has been waiting for a transaction for 3 s. If it is part of that transaction, run it on the ' +
  'transaction that you were given, not on the database: it would wait for ever.';

/** There is one connection: whoever has it, for a query or for a whole transaction, has it alone. */
class SqlDriver implements Driver {
  readonly #open: () => Promise<SqlConnection>;
  readonly #onDamage: (() => void) | undefined;
  #connection: SqlConnection | undefined;
  #taken = false;
  /** Whoever has the connection has begun a transaction, and may be waiting for a query outside of it. */
  #isInTransaction = false;
  readonly #queue: (() => void)[] = [];

  constructor(open: () => Promise<SqlConnection>, onDamage?: () => void) {
    this.#open = open;
    this.#onDamage = onDamage;
  }

  /** All who come meanwhile wait for this, and then get their turns in the order in which they came. */
  async init(): Promise<void> {
    this.#connection = await this.#open();
  }

  async acquireConnection(): Promise<DatabaseConnection> {
    if (this.#taken) await this.#turn();
    this.#taken = true;
    try {
      this.#connection ??= await this.#open();
      return new KyselyConnection(this.#connection);
    } catch (error) {
      this.#passOn();
      throw error;
    }
  }

  async #turn(): Promise<void> {
    const hint = setTimeout(() => {
      if (this.#isInTransaction) console.warn(waitsForItself);
    }, suspiciousMillis);
    await new Promise<void>((resolve) => this.#queue.push(resolve));
    clearTimeout(hint);
  }

  async releaseConnection(): Promise<void> {
    this.#isInTransaction = false;
    if (this.#connection?.isDamaged) {
      await this.#connection.close();
      this.#connection = undefined;
      this.#onDamage?.();
    }
    this.#passOn();
  }

  #passOn(): void {
    const next = this.#queue.shift();
    // It stays taken when it goes from hand to hand.
    if (next) next();
    else this.#taken = false;
  }

  async beginTransaction(connection: DatabaseConnection): Promise<void> {
    await connection.executeQuery(CompiledQuery.raw('begin'));
    this.#isInTransaction = true;
  }

  async commitTransaction(connection: DatabaseConnection): Promise<void> {
    await connection.executeQuery(CompiledQuery.raw('commit'));
  }

  async rollbackTransaction(connection: DatabaseConnection): Promise<void> {
    // On a full disk SQLite has rolled back by itself and refuses; the caller must get the error before that.
    await connection.executeQuery(CompiledQuery.raw('rollback')).catch(() => undefined);
  }

  async destroy(): Promise<void> {
    await this.#connection?.close();
  }
}

class KyselyConnection implements DatabaseConnection {
  readonly #connection: SqlConnection;

  constructor(connection: SqlConnection) {
    this.#connection = connection;
  }

  async executeQuery<Row>({ sql, parameters }: CompiledQuery): Promise<QueryResult<Row>> {
    const { rows, changes, lastInsertId } = await this.#connection.execute(sql, parameters);
    return { rows: rows as Row[], numAffectedRows: BigInt(changes), insertId: lastInsertId };
  }

  // biome-ignore lint/correctness/useYield: Kysely asks for a generator.
  async *streamQuery<Row>(): AsyncIterableIterator<QueryResult<Row>> {
    throw new Error('This database answers whole');
  }
}
