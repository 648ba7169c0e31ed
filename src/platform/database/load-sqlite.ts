import initSqlite, { type Sqlite3Static } from '@evolu/sqlite-wasm';
import { noteRefusedWrite } from './refused-write.ts';

/**
 * Loads SQLite. Its log stays off: it quotes the statement that failed, which may hold a database's key, and whatever
 * fails is thrown as well.
 */
export function loadSqlite(): Promise<Sqlite3Static> {
  Object.assign(globalThis, { sqlite3ApiConfig: { warn: () => undefined, error: noteRefusedWrite } });
  return initSqlite();
}
