import type { Transaction } from 'kysely';

/**
 * All that a feature says about a database of its own:
 *
 * ```ts
 * const notes: DatabaseDefinition<NoteTables> = {
 *   name: 'notes',
 *   key: () => databaseKey(secureStorage, 'notes.key'),
 *   create: createNotes,
 *   upgrades: { 2: addPinnedColumn, 3: addTagTable },
 * };
 * const database = openDatabase(notes);
 * ```
 */
export type DatabaseDefinition<Tables> = {
  /** Names the file; never change it. */
  readonly name: string;
  /**
   * The key that the file is encrypted with: 64 lower-case hexadecimal digits, as `databaseKey` draws them. Without one
   * the file isn't encrypted. Asked at every opening.
   */
  readonly key?: () => Promise<string>;
  /** `FULL`: a finished transaction survives a power cut. Usually only a crash of the app. */
  readonly synchronous?: 'FULL' | 'NORMAL';
  /** Makes today's tables in a new file. */
  readonly create: DatabaseStep;
  /** The migrations for older files, by the version that each one leads to. Never edit one that has shipped. */
  readonly upgrades?: Readonly<Record<number, DatabaseStep>>;
  /** Only for the compiler: the tables of this database. */
  readonly tables?: Tables;
};

/** A step sees tables as they were at its time, so today's types don't apply to it. */
export type DatabaseStep = (
  transaction: Transaction<Record<string, Record<string, unknown>>>,
) => Promise<unknown>;
