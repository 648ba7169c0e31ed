import { type Compilable, Kysely, sql } from 'kysely';
import type { DatabaseDefinition } from './definition.ts';
import type { DatabaseError, SqlConnection } from './sql-connection.ts';
import { sqlDialect } from './sql-driver.ts';
import { upgrade } from './upgrade.ts';

/**
 * A database with typed queries. Nothing is opened before the first one.
 *
 * A transaction has the database to itself until it ends: inside `transaction().execute(…)` use the transaction
 * that you were given; a query on the database itself would wait for the transaction, and that one for it.
 */
export class Database<Tables> extends Kysely<Tables> {
  #connection: SqlConnection | undefined;

  constructor(definition: DatabaseDefinition<Tables>, connect: () => Promise<SqlConnection>) {
    super({
      dialect: sqlDialect(async () => {
        const connection = await connect();
        await upgrade(connection, definition);
        this.#connection = connection;
        return connection;
      }),
    });
  }

  /**
   * Gives a query's rows now and again after each commit that changed one of its tables, until the returned
   * function is called:
   *
   * `database.watch(database.selectFrom('notes').selectAll(), (notes) => show(notes))`
   */
  watch<Row>(
    query: Compilable<Row>,
    listener: (rows: readonly Row[]) => void,
    onError: (error: unknown) => void = reportError,
  ): () => void {
    let stop: (() => void) | undefined;
    let stopped = false;
    const watcher = {
      rows: (rows: readonly unknown[]) => {
        if (!stopped) listener(rows as readonly Row[]);
      },
      error: (error: DatabaseError) => {
        if (!stopped) onError(error);
      },
    };
    const start = async () => {
      const { sql: text, parameters } = query.compile();
      stop = await this.#connection?.watch(text, parameters, watcher);
      if (stopped) stop?.();
    };
    // It waits its turn like any other query, or it would see half of somebody's transaction.
    this.connection()
      .execute(start)
      .catch((error) => {
        if (!stopped) onError(error);
      });
    return () => {
      stopped = true;
      stop?.();
    };
  }
}

export { sql };
