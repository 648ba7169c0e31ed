import { Database } from './database.ts';
import type { DatabaseDefinition } from './definition.ts';
import { connectMemory } from './memory-connection.ts';
import { connectWorker } from './worker-connection.ts';

export { Database, rowsAs } from './database.ts';
export { databaseKey } from './database-key.ts';
export type { DatabaseDefinition, DatabaseStep } from './definition.ts';

/** The database in this device's storage, in a worker of its own. Open each one once per process. */
export function openDatabase<Tables>(definition: DatabaseDefinition<Tables>): Database<Tables> {
  return new Database(definition, () => connectWorker(definition));
}

/** The same database in memory, without a key or a worker: for tests, in Node too. */
export function openMemoryDatabase<Tables>(definition: DatabaseDefinition<Tables>): Database<Tables> {
  return new Database(definition, connectMemory);
}
