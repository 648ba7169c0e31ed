import type { SqlConnection } from './sql-connection.ts';
import { SqlEngine } from './sql-engine.ts';

/** A database in the memory of this thread. */
export async function connectMemory(): Promise<SqlConnection> {
  const { default: loadSqlite } = await import('@evolu/sqlite-wasm');
  const sqlite = await loadSqlite();
  const engine = new SqlEngine(sqlite, new sqlite.oo1.DB(':memory:'));
  return {
    execute: async (sql, parameters) => engine.execute(sql, parameters),
    watch: async (sql, parameters, watcher) => engine.watch(sql, parameters, watcher),
    close: async () => engine.close(),
  };
}
