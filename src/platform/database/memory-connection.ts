import { RowReceiver, RowSender } from './row-transfer.ts';
import type { SqlConnection, SqlRows } from './sql-connection.ts';
import { SqlEngine } from './sql-engine.ts';

/** A database in the memory of this thread. */
export async function connectMemory(): Promise<SqlConnection> {
  const { loadSqlite } = await import('./load-sqlite.ts');
  const sqlite = await loadSqlite();
  const database = new sqlite.oo1.DB(':memory:');
  database.exec('pragma foreign_keys = on');
  const engine = new SqlEngine(sqlite, database);
  return {
    hasLostFile: false,
    get isDamaged() {
      return engine.isDamaged;
    },
    execute: async (sql, parameters) => engine.execute(sql, parameters),
    batch: async (statements) => engine.batch(statements),
    async follow(queries, follower) {
      const [sender, receiver] = [new RowSender(), new RowReceiver()];
      const results = (rows: readonly SqlRows[]) => follower.results(receiver.receive(sender.send(rows)));
      return engine.follow(queries, { ...follower, results });
    },
    close: async () => engine.close(),
  };
}
