import type { SAHPoolUtil, Sqlite3Static, Database as SqliteDatabase } from '@evolu/sqlite-wasm';
import { loadSqlite } from './load-sqlite.ts';
import { ownPoolDirectory } from './pool-directory.ts';
import { DatabaseError } from './sql-connection.ts';
import { SqlEngine } from './sql-engine.ts';
import type { OpenRequest } from './worker-protocol.ts';

/** The file in use and the one set aside, each with a write-ahead log and the journal of its first moments. */
const poolCapacity = 6;

export type DatabaseFile = {
  readonly engine: SqlEngine;
  /** The last one was damaged and was set aside for this one. */
  readonly hasLostFile: boolean;
  close(): void;
};

/**
 * Opens the database's file in this worker. One that is damaged or has another key is set aside, and a new one takes
 * its place: at once if it shows here, else when the file is closed.
 */
export async function openDatabaseFile(request: OpenRequest): Promise<DatabaseFile> {
  const directory = `databases/${request.name}`;
  const [sqlite] = await Promise.all([loadSqlite(), ownPoolDirectory(directory)]);
  const pool = await sqlite.installOpfsSAHPoolVfs({ directory });
  // The pool only fills itself while it is empty, so a first opening that was cut off would leave it too small.
  await pool.reserveMinimumCapacity(poolCapacity);

  const openNewest = (hasLostFile: boolean): DatabaseFile => {
    const engine = new SqlEngine(sqlite, open(sqlite, newestFile(pool), request));
    const close = () => {
      engine.close();
      if (engine.isDamaged) setNewestAside(sqlite, pool);
    };
    return { engine, hasLostFile, close };
  };
  try {
    return openNewest(false);
  } catch (error) {
    if (!(error instanceof DatabaseError && error.isDamage)) throw error;
    setNewestAside(sqlite, pool);
    return openNewest(true);
  }
}

function open(sqlite: Sqlite3Static, number: number, { key, synchronous }: OpenRequest): SqliteDatabase {
  const database = openFile(sqlite, number);
  try {
    if (key !== undefined) {
      database.exec("pragma cipher = 'sqlcipher'");
      database.exec('pragma legacy = 4');
      database.exec(`pragma key = 'raw:${key}'`);
    }
    database.exec('pragma locking_mode = exclusive');
    // This is the first to read, so here a wrong key shows.
    database.exec('pragma journal_mode = wal');
    // By itself it moves its log into the file only when that has grown huge: `tidyUp` does so while nobody waits.
    database.exec('pragma wal_autocheckpoint = 4000');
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

/** Makes an empty file if there is none. */
function openFile(sqlite: Sqlite3Static, number: number): SqliteDatabase {
  return new sqlite.oo1.DB(`file:${fileName(number)}?vfs=multipleciphers-opfs-sahpool`);
}

/** The pool can't rename a file, so each new beginning has a number of its own. */
function fileName(number: number): string {
  return `/database-${number}`;
}

function newestFile(pool: SAHPoolUtil): number {
  const numbers = pool.getFileNames().map((file) => Number(/^\/database-(\d+)$/.exec(file)?.[1] ?? 1));
  return Math.max(1, ...numbers);
}

/** One file stays aside, should its key be found again. The one before it goes. */
function setNewestAside(sqlite: Sqlite3Static, pool: SAHPoolUtil): void {
  const newest = newestFile(pool);
  for (const companion of ['', '-wal', '-journal']) pool.unlink(fileName(newest - 1) + companion);
  openFile(sqlite, newest + 1).close();
}
