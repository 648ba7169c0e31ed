import { type Compilable, Kysely } from 'kysely';
import { reportUncaught } from '../report-uncaught.ts';
import type { DatabaseDefinition } from './definition.ts';
import { rowReader } from './row-reader.ts';
import type { SqlConnection, SqlRows, StopWatching } from './sql-connection.ts';
import { sqlDialect } from './sql-driver.ts';
import { upgrade } from './upgrade.ts';

/**
 * A database with typed queries. Nothing is opened before the first one.
 *
 * A transaction has the database to itself until it ends. Inside of it, query the transaction that you were
 * given: a query on the database would wait for the transaction to end, and the transaction for the query.
 */
export class Database<Tables> extends Kysely<Tables> {
  #connection: SqlConnection | undefined;
  /** How each watch begins on a connection. */
  readonly #watches = new Set<(connection: SqlConnection) => Promise<void>>();

  constructor(definition: DatabaseDefinition<Tables>, connect: () => Promise<SqlConnection>) {
    const open = async () => {
      const connection = await connect();
      try {
        await upgrade(connection, definition);
      } catch (error) {
        // The next query tries again, and needs the file for that.
        await connection.close();
        throw error;
      }
      this.#connection = connection;
      for (const start of this.#watches) await start(connection);
      return connection;
    };
    // Watchers get the new file's content at once.
    super({ dialect: sqlDialect(open, () => this.warmUp()) });
  }

  /**
   * Opens the database before somebody waits for its first query, and returns at once. Under the splash, for instance:
   * that costs nobody any time. Should it fail, the first query tries again and says why.
   */
  warmUp(): void {
    this.connection()
      .execute(async () => {})
      .catch(() => undefined);
  }

  /**
   * Returns a query's result now and again once per commit that changed one of its tables, until the returned
   * function is called. A write resolves after all watchers were called. `read` makes a value of each
   * row; a row that stayed as it was keeps its value, so a long list can draw only what changed.
   *
   * `database.watch(database.selectFrom('notes').selectAll(), noteFromRow, (notes) => show(notes))`
   */
  watch<Row, Value>(
    query: Compilable<Row>,
    read: (row: Row) => Value,
    onValues: (values: readonly Value[]) => void,
    onError: (error: unknown) => void = reportUncaught,
  ): StopWatching {
    let stop: StopWatching | undefined;
    let stopped = false;
    const whileWanted =
      <T>(listener: (value: T) => void) =>
      (value: T) => {
        if (!stopped) listener(value);
      };
    const valuesOf = rowReader(read);
    const publish = (rows: SqlRows) => {
      try {
        onValues(valuesOf(rows as readonly Row[]));
      } catch (error) {
        onError(error);
      }
    };
    const watcher = {
      rows: whileWanted(publish),
      error: whileWanted(onError),
    };
    const start = async (connection: SqlConnection) => {
      try {
        const { sql, parameters } = query.compile();
        stop = await connection.watch(sql, parameters, watcher);
        if (stopped) stop();
      } catch (error) {
        watcher.error(error);
      }
    };
    // It waits its turn like any query, or it would see half of somebody's transaction.
    this.connection()
      .execute(async () => {
        if (stopped) return;
        this.#watches.add(start);
        await start(this.#connection as SqlConnection);
      })
      .catch(watcher.error);
    return () => {
      stopped = true;
      this.#watches.delete(start);
      stop?.();
    };
  }
}
