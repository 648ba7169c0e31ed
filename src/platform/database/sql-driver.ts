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

/** Lets Kysely speak to a connection that is opened with the first query. */
export function sqlDialect(open: () => Promise<SqlConnection>): Dialect {
  return {
    createDriver: () => new SqlDriver(open),
    createQueryCompiler: () => new SqliteQueryCompiler(),
    createAdapter: () => new SqliteAdapter(),
    createIntrospector: (kysely) => new SqliteIntrospector(kysely),
  };
}

class SqlDriver implements Driver {
  readonly #open: () => Promise<SqlConnection>;
  #connection: OpenConnection | undefined;
  /** Settles when the connection is free again. */
  #turn: Promise<void> = Promise.resolve();
  #endTurn: () => void = () => undefined;

  constructor(open: () => Promise<SqlConnection>) {
    this.#open = open;
  }

  async init(): Promise<void> {
    this.#connection = new OpenConnection(await this.#open());
  }

  /** There is one connection: whoever has it, for a query or a whole transaction, has it alone. */
  async acquireConnection(): Promise<DatabaseConnection> {
    const previous = this.#turn;
    let endTurn = () => {};
    this.#turn = new Promise((resolve) => {
      endTurn = resolve;
    });
    await previous;
    this.#endTurn = endTurn;
    return this.#connection as OpenConnection;
  }

  async releaseConnection(): Promise<void> {
    this.#endTurn();
  }

  async beginTransaction(connection: DatabaseConnection): Promise<void> {
    await connection.executeQuery(CompiledQuery.raw('begin'));
  }

  async commitTransaction(connection: DatabaseConnection): Promise<void> {
    await connection.executeQuery(CompiledQuery.raw('commit'));
  }

  async rollbackTransaction(connection: DatabaseConnection): Promise<void> {
    await connection.executeQuery(CompiledQuery.raw('rollback'));
  }

  async destroy(): Promise<void> {
    await this.#connection?.sql.close();
  }
}

class OpenConnection implements DatabaseConnection {
  readonly sql: SqlConnection;

  constructor(sql: SqlConnection) {
    this.sql = sql;
  }

  async executeQuery<Row>({ sql, parameters }: CompiledQuery): Promise<QueryResult<Row>> {
    const { rows, changes, lastInsertId } = await this.sql.execute(sql, parameters);
    return { rows: rows as Row[], numAffectedRows: BigInt(changes), insertId: lastInsertId };
  }

  // biome-ignore lint/correctness/useYield: the interface asks for a generator.
  async *streamQuery<Row>(): AsyncIterableIterator<QueryResult<Row>> {
    throw new Error('Queries of this database answer whole');
  }
}
