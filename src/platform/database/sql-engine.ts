import type { PreparedStatement, Sqlite3Static, Database as SqliteDatabase } from '@evolu/sqlite-wasm';
import { columnReader } from './column-reader.ts';
import {
  DatabaseError,
  type FollowedQueries,
  type SqlFollower,
  type SqlParameters,
  type SqlResult,
  type SqlRows,
  type SqlStatement,
  type StopFollowing,
  shorten,
} from './sql-connection.ts';

const slowMillis = 100;
const mostKept = 64;
/** Some hundred pages of the log. */
const changesToTidy = 200;
/** In pages. Each start reads all of the log, also what was moved into the file long ago. */
const longestLog = 1000;

const begin: SqlStatement = { sql: 'begin immediate', parameters: [] };
const commit: SqlStatement = { sql: 'commit', parameters: [] };

/** Compiled once and run often. */
interface KeptStatement {
  readonly statement: PreparedStatement;
  readonly columns: readonly string[];
  /** The tables that it reads: SQLite names them while it compiles, those behind views included. */
  readonly reads: ReadonlySet<string>;
}

interface Follow extends SqlFollower {
  readonly statements: readonly SqlStatement[];
  /** Which changes count: those of these tables, and where a column is named, of rows that have this value there. */
  readonly tables: ReadonlyMap<string, { readonly column: number; readonly value: string } | undefined>;
  /** A change that counts waits for its commit. */
  isOutdated: boolean;
}

/** Runs statements on an open SQLite database, and again those whose result somebody follows. */
export class SqlEngine {
  readonly #sqlite: Sqlite3Static;
  readonly #database: SqliteDatabase;
  readonly #read: ReturnType<typeof columnReader>;
  readonly #follows = new Set<Follow>();
  /** The least recently used first. */
  readonly #kept = new Map<string, KeptStatement>();
  /** The tables that the statement being compiled reads. */
  #reads = new Set<string>();
  #isDamaged = false;
  /** How many there had been when the log was moved into the file last. Earlier starts may have left much there, too. */
  #tidiedChanges = -changesToTidy;

  constructor(sqlite: Sqlite3Static, database: SqliteDatabase) {
    this.#sqlite = sqlite;
    this.#database = database;
    this.#read = columnReader(sqlite);
    const { capi } = sqlite;
    capi.sqlite3_set_authorizer(
      database,
      (_, action, table) => {
        if (action === capi.SQLITE_READ && table !== 0) this.#reads.add(table);
        return capi.SQLITE_OK;
      },
      0,
    );
    // Its declaration lacks the last parameter, and without that one it refuses.
    const followChanges = capi.sqlite3_preupdate_hook as (
      ...parts: [...Parameters<typeof capi.sqlite3_preupdate_hook>, context: number]
    ) => void;
    followChanges(
      database,
      (_context, _database, operation, _name, table) => this.#note(operation, table),
      0,
    );
    const forget = () => {
      for (const follow of this.#follows) follow.isOutdated = false;
      return 0;
    };
    capi.sqlite3_rollback_hook(database, forget, 0);
  }

  get isDamaged(): boolean {
    return this.#isDamaged;
  }

  execute(sql: string, parameters: SqlParameters): SqlResult {
    const { capi } = this.#sqlite;
    try {
      const rows = this.#run({ sql, parameters });
      const changes = capi.sqlite3_changes(this.#database);
      const lastInsertId = BigInt(capi.sqlite3_last_insert_rowid(this.#database));
      return { rows, changes, lastInsertId };
    } finally {
      this.#notifyUnlessUncommitted();
    }
  }

  /** Carries out all of the statements or none. */
  batch(statements: readonly SqlStatement[]): readonly SqlRows[] {
    try {
      this.#run(begin);
      const results = statements.map((statement) => this.#run(statement));
      this.#run(commit);
      return results;
    } catch (error) {
      // On a full disk SQLite has rolled back by itself and refuses; the caller must get the error before that.
      if (this.#hasUncommitted) this.#database.exec('rollback');
      throw error;
    } finally {
      this.#notifyUnlessUncommitted();
    }
  }

  follow({ statements, only }: FollowedQueries, follower: SqlFollower): StopFollowing {
    follower.results(statements.map((statement) => this.#run(statement)));
    const tables = new Map(
      statements
        .flatMap(({ sql }) => [...this.#compile(sql).reads])
        .map((table) => {
          const filter = only[table];
          return [table, filter && { column: this.#placeOf(table, filter[0]), value: `${filter[1]}` }];
        }),
    );
    const follow: Follow = { ...follower, statements, tables, isOutdated: false };
    this.#follows.add(follow);
    return () => this.#follows.delete(follow);
  }

  /**
   * Moves what was written lately from SQLite's log into the file, if it is worth it. That takes as long as a hundred
   * commits, and SQLite would have one of them wait for it.
   */
  tidyUp(): void {
    const { capi } = this.#sqlite;
    const changes = capi.sqlite3_total_changes(this.#database);
    const isBusy = capi.sqlite3_txn_state(this.#database, 'main') !== capi.SQLITE_TXN_NONE;
    if (isBusy || changes - this.#tidiedChanges < changesToTidy) return;
    this.#tidiedChanges = changes;
    const [, pages] = this.#database.selectArray('pragma wal_checkpoint') ?? [];
    // Not each time: commits are faster in a log that has its length already.
    if (Number(pages) > longestLog) this.#database.exec('pragma wal_checkpoint(truncate)');
  }

  close(): void {
    this.#follows.clear();
    this.#forgetStatements();
    this.#database.close();
  }

  #run({ sql, parameters }: SqlStatement): SqlRows {
    const started = performance.now();
    try {
      return isKeepable(sql) ? this.#runKept(sql, parameters) : this.#runOnce(sql, parameters);
    } catch (cause) {
      const error = DatabaseError.from(cause, sql);
      this.#isDamaged ||= error.isDamage;
      throw error;
    } finally {
      const took = performance.now() - started;
      if (import.meta.env.DEV && took > slowMillis)
        console.warn(`${Math.round(took)} ms for: ${shorten(sql)}`);
    }
  }

  #runOnce(sql: string, parameters: SqlParameters): SqlRows {
    // It may be about to change the tables that the others were compiled for.
    this.#forgetStatements();
    return this.#database.exec({
      sql,
      bind: parameters.length > 0 ? (parameters as never) : undefined,
      rowMode: 'object',
      returnValue: 'resultRows',
    }) as unknown as SqlRows;
  }

  #runKept(sql: string, parameters: SqlParameters): SqlRows {
    const { statement, columns } = this.#compile(sql);
    try {
      if (parameters.length > 0) statement.bind(parameters as never);
      const rows: Record<string, unknown>[] = [];
      while (statement.step()) {
        const row: Record<string, unknown> = {};
        for (let place = 0; place < columns.length; place += 1) {
          row[columns[place] as string] = this.#read(statement.pointer as number, place);
        }
        rows.push(row);
      }
      statement.reset(true);
      return rows;
    } catch (error) {
      this.#kept.delete(sql);
      statement.finalize();
      throw error;
    }
  }

  #compile(sql: string): KeptStatement {
    const known = this.#kept.get(sql);
    if (known) {
      this.#kept.delete(sql);
      this.#kept.set(sql, known);
      return known;
    }
    this.#reads = new Set();
    const statement = this.#database.prepare(sql);
    const columns = statement.columnCount > 0 ? statement.getColumnNames([]) : [];
    const kept = { statement, columns, reads: this.#reads };
    this.#kept.set(sql, kept);
    const [oldest] = this.#kept;
    if (this.#kept.size > mostKept && oldest) {
      this.#kept.delete(oldest[0]);
      oldest[1].statement.finalize();
    }
    return kept;
  }

  #forgetStatements(): void {
    for (const { statement } of this.#kept.values()) statement.finalize();
    this.#kept.clear();
  }

  /** SQLite is about to change a row, which may be far from the statement: behind a trigger or a foreign key. */
  #note(operation: number, table: string): void {
    const { capi } = this.#sqlite;
    const valueAt = (column: number) => [
      operation !== capi.SQLITE_INSERT && capi.sqlite3_preupdate_old_js(this.#database, column),
      operation !== capi.SQLITE_DELETE && capi.sqlite3_preupdate_new_js(this.#database, column),
    ];
    for (const follow of this.#follows) {
      if (follow.isOutdated || !follow.tables.has(table)) continue;
      const filter = follow.tables.get(table);
      follow.isOutdated = !filter || valueAt(filter.column).some((value) => `${value}` === filter.value);
    }
  }

  get #hasUncommitted(): boolean {
    const { capi } = this.#sqlite;
    return capi.sqlite3_txn_state(this.#database, 'main') === capi.SQLITE_TXN_WRITE;
  }

  #notifyUnlessUncommitted(): void {
    if (this.#hasUncommitted) return;
    // What was opened last is most likely what somebody looks at.
    for (const follow of [...this.#follows].reverse()) {
      if (!follow.isOutdated) continue;
      follow.isOutdated = false;
      try {
        follow.results(follow.statements.map((statement) => this.#run(statement)));
      } catch (error) {
        // The commit is done, whatever becomes of those who follow.
        follow.error(DatabaseError.from(error));
      }
    }
  }

  #placeOf(table: string, column: string): number {
    const [found] = this.#run({
      sql: 'select cid from pragma_table_info(?) where name = ?',
      parameters: [table, column],
    });
    if (!found) throw new DatabaseError(`There is no column ${table}.${column}`, 1);
    return Number(found.cid);
  }
}

/** What changes tables, and several statements in one text, are compiled each time. */
const isKeepable = (sql: string) =>
  /^\s*(select|insert|update|delete|replace|with|begin|commit|rollback)\b/i.test(sql) && !sql.includes(';');
