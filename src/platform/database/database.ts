import { type Compilable, type CompiledQuery, Kysely, type RawBuilder } from 'kysely';
import type { Followable } from '#runtime/providers/index.ts';
import { reportUncaught } from '../report-uncaught.ts';
import type { DatabaseDefinition } from './definition.ts';
import { rowReader } from './row-reader.ts';
import type {
  FollowedQueries,
  SqlConnection,
  SqlFollower,
  SqlRows,
  SqlStatement,
  StopFollowing,
} from './sql-connection.ts';
import { sqlDialect } from './sql-driver.ts';
import { upgrade } from './upgrade.ts';

/** A query whose rows are read as values: `rowsAs(database.selectFrom('notes').selectAll(), noteFromRow)`. */
interface RowsAs<Value> {
  readonly query: Compilable;
  readonly read: (row: never) => Value;
}

export const rowsAs = <Row, Value>(query: Compilable<Row>, read: (row: Row) => Value): RowsAs<Value> => ({
  query,
  read,
});

/** Of these tables, only changes of rows count that have this value in this column. */
type OnlyRows<Tables> = {
  readonly [Table in keyof Tables]?: readonly [column: keyof Tables[Table] & string, value: string | number];
};

/**
 * A database with typed queries. Nothing is opened before the first one.
 *
 * A transaction has the database to itself until it ends. Inside of it, query the transaction that you were
 * given: a query on the database would wait for the transaction to end, and the transaction for the query.
 */
export class Database<Tables> extends Kysely<Tables> {
  #connection: SqlConnection | undefined;
  /** How each follow begins on a connection. */
  readonly #follows = new Set<(connection: SqlConnection) => Promise<void>>();
  readonly #lossListeners = new Set<() => void>();

  constructor(definition: DatabaseDefinition<Tables>, connect: () => Promise<SqlConnection>) {
    let wasDamaged = false;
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
      for (const start of this.#follows) await start(connection);
      if (wasDamaged || connection.hasLostFile) {
        for (const listener of this.#lossListeners) listener();
      }
      wasDamaged = false;
      return connection;
    };
    const openAnew = () => {
      wasDamaged = true;
      // Whoever follows something gets the new file's content at once.
      this.warmUp();
    };
    super({ dialect: sqlDialect(open, openAnew) });
  }

  /**
   * Opens the database before somebody waits for its first query, and returns at once. Under the splash, for instance:
   * that costs nobody any time. Queries that come along run once, which makes them faster later. Should it fail, the
   * first real query tries again and says why.
   */
  warmUp(queries: readonly Compilable[] = []): void {
    this.#whenFree(async (connection) => {
      for (const { sql, parameters } of queries.map((query) => query.compile()))
        await connection.execute(sql, parameters);
    }).catch(() => undefined);
  }

  /**
   * Carries out all of the statements or none, in one message to the worker. Returns the rows of each.
   *
   * `database.batch([database.deleteFrom('notes').where('id', '=', 1), sql\`update folders set size = size - 1\`])`
   */
  batch(statements: readonly (Compilable | RawBuilder<unknown>)[]): Promise<readonly SqlRows[]> {
    const compiled = statements.map((statement) => statementOf(statement.compile(this)));
    return this.#whenFree((connection) => connection.batch(compiled));
  }

  /** For a database without a key: what was only deleted could still be read in its file and in its log. */
  eraseDeleted(): Promise<void> {
    return this.#whenFree(async (connection) => {
      for (const step of ['vacuum', 'pragma wal_checkpoint(truncate)']) await connection.execute(step, []);
    });
  }

  /**
   * Follows the results of one or more queries, each time as they are after the same commit. They run again once per
   * commit that changed what they read; `only` leaves out changes that can't concern them. A write resolves after all
   * who follow it were called. A row that stayed as it was keeps its value, so a long list can draw only what changed.
   *
   * ```ts
   * const notes = rowsAs(database.selectFrom('notes').selectAll().where('folder', '=', folder), noteFromRow);
   * database.follow({ notes }, { notes: ['folder', folder] })(({ notes }) => show(notes), showError);
   * ```
   */
  follow<Values extends Record<string, unknown>>(
    queries: { readonly [Name in keyof Values]: RowsAs<Values[Name]> },
    only: OnlyRows<Tables> = {},
  ): Followable<{ readonly [Name in keyof Values]: readonly Values[Name][] }> {
    const parts = Object.entries<RowsAs<unknown>>(queries);
    return (emit, fail) => {
      const readers = parts.map(([name, { read }]) => [name, rowReader(read)] as const);
      const results = (rows: readonly SqlRows[]) => {
        try {
          const read = readers.map(([name, valuesOf], place) => [name, valuesOf(rows[place] as never)]);
          emit(Object.fromEntries(read));
        } catch (error) {
          fail(error);
        }
      };
      return this.#follow(
        async (connection, follower) => {
          const statements = parts.map(([, { query }]) => statementOf(query.compile()));
          return connection.follow({ statements, only: only as FollowedQueries['only'] }, follower);
        },
        { results, error: fail },
      );
    };
  }

  /**
   * Follows a single query.
   *
   * `database.watch(database.selectFrom('notes').selectAll(), noteFromRow, (notes) => show(notes))`
   */
  watch<Row, Value>(
    query: Compilable<Row>,
    read: (row: Row) => Value,
    onValues: (values: readonly Value[]) => void,
    onError: (error: unknown) => void = reportUncaught,
  ): StopFollowing {
    return this.follow({ values: rowsAs(query, read) })(({ values }) => onValues(values), onError);
  }

  /**
   * Calls the listener whenever a damaged file was set aside and an empty one has taken its place, so that what exists
   * nowhere else can be stored again.
   */
  onLoss(listener: () => void): () => void {
    this.#lossListeners.add(listener);
    return () => this.#lossListeners.delete(listener);
  }

  #follow(
    begin: (connection: SqlConnection, follower: SqlFollower) => Promise<StopFollowing>,
    { results, error }: SqlFollower,
  ): StopFollowing {
    let stop: StopFollowing | undefined;
    let stopped = false;
    const follower: SqlFollower = {
      results: (rows) => !stopped && results(rows),
      error: (failure) => !stopped && error(failure),
    };
    const start = async (connection: SqlConnection) => {
      try {
        stop = await begin(connection, follower);
        if (stopped) stop();
      } catch (failure) {
        follower.error(failure as never);
      }
    };
    // It waits its turn like any query, or it would see half of somebody's transaction.
    this.#whenFree(async (connection) => {
      if (stopped) return;
      this.#follows.add(start);
      await start(connection);
    }).catch(follower.error);
    return () => {
      stopped = true;
      this.#follows.delete(start);
      stop?.();
    };
  }

  #whenFree<T>(work: (connection: SqlConnection) => Promise<T>): Promise<T> {
    return this.connection().execute(() => work(this.#connection as SqlConnection));
  }
}

/** Without the tree that it was compiled from: that is copied with each message to the worker, and holds all again. */
const statementOf = ({ sql, parameters }: CompiledQuery): SqlStatement => ({ sql, parameters });
