import initSqlite, { type Sqlite3Static } from '@evolu/sqlite-wasm';

/**
 * Loads SQLite. Its warnings stay off: they quote the statement that failed, which may hold a database's key, and
 * whatever fails is thrown as well.
 */
export function loadSqlite(): Promise<Sqlite3Static> {
  Object.assign(globalThis, { sqlite3ApiConfig: { warn: () => undefined } });
  return initSqlite();
}
