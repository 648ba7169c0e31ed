import type { Sqlite3Static, Database as SqliteDatabase } from '@evolu/sqlite-wasm';
import {
  DatabaseError,
  type SqlParameters,
  type SqlResult,
  type SqlRows,
  type SqlWatcher,
  type StopWatching,
  shorten,
} from './sql-connection.ts';

const slowMillis = 100;

type Watch = SqlWatcher & {
  readonly sql: string;
  readonly parameters: SqlParameters;
  readonly tables: ReadonlySet<string>;
};

/**
 * Runs statements on an open SQLite database and knows which tables each one touches: SQLite names them while
 * it compiles a statement, those behind views, triggers and foreign keys included.
 */
export class SqlEngine {
  readonly #sqlite: Sqlite3Static;
  readonly #database: SqliteDatabase;
  readonly #watches = new Set<Watch>();
  /** What the statement at hand reads and writes. */
  readonly #read = new Set<string>();
  readonly #written = new Set<string>();
  readonly #changedSinceCommit = new Set<string>();
  #isDamaged = false;

  constructor(sqlite: Sqlite3Static, database: SqliteDatabase) {
    this.#sqlite = sqlite;
    this.#database = database;
    sqlite.capi.sqlite3_set_authorizer(database, (_, action, name) => this.#note(action, name), 0);
  }

  get isDamaged(): boolean {
    return this.#isDamaged;
  }

  execute(sql: string, parameters: SqlParameters): SqlResult {
    const { capi } = this.#sqlite;
    const changesBefore = capi.sqlite3_total_changes(this.#database);
    this.#written.clear();
    try {
      const rows = this.#run(sql, parameters);
      const changes = capi.sqlite3_changes(this.#database);
      const lastInsertId = BigInt(capi.sqlite3_last_insert_rowid(this.#database));
      return { rows, changes, lastInsertId };
    } finally {
      if (capi.sqlite3_total_changes(this.#database) !== changesBefore) {
        for (const table of this.#written) this.#changedSinceCommit.add(table);
      }
      const uncommitted = capi.sqlite3_txn_state(this.#database, 'main') === capi.SQLITE_TXN_WRITE;
      if (!uncommitted) this.#committed();
    }
  }

  watch(sql: string, parameters: SqlParameters, watcher: SqlWatcher): StopWatching {
    this.#read.clear();
    watcher.rows(this.#run(sql, parameters));
    const watch = { ...watcher, sql, parameters, tables: new Set(this.#read) };
    this.#watches.add(watch);
    return () => this.#watches.delete(watch);
  }

  close(): void {
    this.#watches.clear();
    this.#database.close();
  }

  #run(sql: string, parameters: SqlParameters): SqlRows {
    const started = performance.now();
    try {
      return this.#database.exec({
        sql,
        bind: parameters.length > 0 ? (parameters as never) : undefined,
        rowMode: 'object',
        returnValue: 'resultRows',
      }) as unknown as SqlRows;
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

  #committed(): void {
    const changed = [...this.#changedSinceCommit];
    this.#changedSinceCommit.clear();
    for (const watch of [...this.#watches]) {
      if (!changed.some((table) => watch.tables.has(table))) continue;
      try {
        watch.rows(this.#run(watch.sql, watch.parameters));
      } catch (error) {
        // The commit is done, whatever becomes of those who watch.
        watch.error(DatabaseError.from(error));
      }
    }
  }

  #note(action: number, name: string | 0): number {
    const { capi } = this.#sqlite;
    if (name !== 0) {
      if (action === capi.SQLITE_READ) this.#read.add(name);
      if (action === capi.SQLITE_INSERT || action === capi.SQLITE_UPDATE || action === capi.SQLITE_DELETE) {
        this.#written.add(name);
      }
      if (action === capi.SQLITE_TRANSACTION && name === 'ROLLBACK') this.#changedSinceCommit.clear();
    }
    return capi.SQLITE_OK;
  }
}
