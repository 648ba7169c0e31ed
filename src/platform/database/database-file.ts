import type { SAHPoolUtil, Sqlite3Static, Database as SqliteDatabase } from '@evolu/sqlite-wasm';
import { loadSqlite } from './load-sqlite.ts';
import { ownPoolDirectory } from './pool-directory.ts';
import { DatabaseError } from './sql-connection.ts';
import { SqlEngine } from './sql-engine.ts';
import type { OpenRequest } from './worker-protocol.ts';

/** Opens the database's file in this worker. One that its key can't open is set aside and made anew. */
export async function openDatabaseFile(request: OpenRequest): Promise<SqlEngine> {
  const directory = `databases/${request.name}`;
  const [sqlite] = await Promise.all([loadSqlite(), ownPoolDirectory(directory)]);
  const pool = await sqlite.installOpfsSAHPoolVfs({ directory });
  const newest = newestFile(pool);
  try {
    return new SqlEngine(sqlite, open(sqlite, fileName(newest), request));
  } catch (error) {
    if (!(error instanceof DatabaseError) || error.code !== sqlite.capi.SQLITE_NOTADB) throw error;
    // One file stays aside, should its key be found again. The one before it goes.
    removeFile(pool, fileName(newest - 1));
    return new SqlEngine(sqlite, open(sqlite, fileName(newest + 1), request));
  }
}

function open(sqlite: Sqlite3Static, file: string, { key, synchronous }: OpenRequest): SqliteDatabase {
  const database = new sqlite.oo1.DB(`file:${file}?vfs=multipleciphers-opfs-sahpool`);
  try {
    if (key !== undefined) {
      database.exec("pragma cipher = 'sqlcipher'");
      database.exec('pragma legacy = 4');
      database.exec(`pragma key = 'raw:${key}'`);
    }
    database.exec('pragma locking_mode = exclusive');
    // This is the first to read, so here a wrong key shows.
    database.exec('pragma journal_mode = wal');
    database.exec(`pragma synchronous = ${synchronous}`);
    database.exec('pragma foreign_keys = on');
    // Sorted rows would otherwise lie in temporary files, which are not encrypted.
    database.exec('pragma temp_store = memory');
    return database;
  } catch (error) {
    database.close();
    throw DatabaseError.from(error);
  }
}

/** The pool can't rename a file, so each new beginning has a number of its own. */
function fileName(number: number): string {
  return `/database-${number}`;
}

function newestFile(pool: SAHPoolUtil): number {
  const numbers = pool.getFileNames().map((file) => Number(/^\/database-(\d+)$/.exec(file)?.[1] ?? 1));
  return Math.max(1, ...numbers);
}

function removeFile(pool: SAHPoolUtil, file: string): void {
  for (const companion of ['', '-wal', '-journal']) pool.unlink(file + companion);
}
