import loadSqlite, { type SAHPoolUtil, type Database as SqliteDatabase } from '@evolu/sqlite-wasm';
import { ownPoolDirectory } from './pool-directory.ts';
import { DatabaseError } from './sql-connection.ts';
import { SqlEngine } from './sql-engine.ts';
import type { OpenRequest } from './worker-protocol.ts';

/** Opens the database's file in this worker. */
export async function openDatabaseFile({ name, key, synchronous }: OpenRequest): Promise<SqlEngine> {
  const directory = `databases/${name}`;
  await ownPoolDirectory(directory);
  const sqlite = await loadSqlite();
  const pool = await sqlite.installOpfsSAHPoolVfs({ directory });

  const open = (file: string): SqliteDatabase => {
    const database = new sqlite.oo1.DB(`file:${file}?vfs=multipleciphers-opfs-sahpool`);
    try {
      if (key !== undefined) unlock(database, key);
      // What a sort puts aside would else lie unencrypted in a file.
      database.exec('pragma temp_store = memory');
      database.exec('pragma locking_mode = exclusive');
      database.exec('pragma journal_mode = wal');
      database.exec(`pragma synchronous = ${synchronous}`);
      database.exec('pragma foreign_keys = on');
      // A wrong key shows only when something is read.
      database.exec('select count(*) from sqlite_schema');
      return database;
    } catch (error) {
      database.close();
      throw DatabaseError.from(error);
    }
  };

  const current = newestFile(pool);
  try {
    return new SqlEngine(sqlite, open(fileName(current)));
  } catch (error) {
    if (!(error instanceof DatabaseError) || error.code !== sqlite.capi.SQLITE_NOTADB) throw error;
    // The file stays for whoever may find its key; only the one before it goes.
    removeFile(pool, current - 1);
    return new SqlEngine(sqlite, open(fileName(current + 1)));
  }
}

function unlock(database: SqliteDatabase, key: string): void {
  database.exec("pragma cipher = 'sqlcipher'");
  database.exec('pragma legacy = 4');
  database.exec(`pragma key = '${key.replaceAll("'", "''")}'`);
}

/** The pool can't rename a file, so each new beginning has a number of its own. */
function fileName(number: number): string {
  return `/database-${number}`;
}

function newestFile(pool: SAHPoolUtil): number {
  const numbers = pool.getFileNames().map((file) => Number(/^\/database-(\d+)$/.exec(file)?.[1] ?? 1));
  return Math.max(1, ...numbers);
}

function removeFile(pool: SAHPoolUtil, number: number): void {
  pool.unlink(fileName(number));
  pool.unlink(`${fileName(number)}-wal`);
}
