import { Kysely, sql } from 'kysely';
import type { DatabaseDefinition, DatabaseStep } from './definition.ts';
import type { SqlConnection } from './sql-connection.ts';
import { sqlDialect } from './sql-driver.ts';

type AnyTables = Record<string, Record<string, unknown>>;

/**
 * Migrates a file to today's version. Each step and the version that it leads to are one transaction, so a
 * failure leaves the file at the last version that it reached. A file from a newer app is left as it is.
 */
export async function upgrade(
  connection: SqlConnection,
  { create, upgrades = {} }: DatabaseDefinition<unknown>,
): Promise<void> {
  const database = new Kysely<AnyTables>({ dialect: sqlDialect(async () => connection) });
  const versions = Object.keys(upgrades)
    .map(Number)
    .sort((a, b) => a - b);

  const take = (step: DatabaseStep, version: number) =>
    database.transaction().execute(async (transaction) => {
      await step(transaction);
      await sql`pragma user_version = ${sql.lit(version)}`.execute(transaction);
    });

  const stored = await sql<{ user_version: number }>`pragma user_version`.execute(database);
  const current = stored.rows[0]?.user_version ?? 0;
  if (current === 0) {
    await take(create, versions.at(-1) ?? 1);
    return;
  }
  for (const version of versions) {
    const step = upgrades[version];
    if (version > current && step) await take(step, version);
  }
}
