import { sql } from 'kysely';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { discoveryFeedDefinition } from '#features/content/data/discovery-feed-database.ts';
import { orderDefinition } from '#features/orders/data/order-database.ts';
import { openDatabase } from '#platform/database/index.ts';

// Which tables of the app's databases have rows, after whatever the app has done in this browser.

const filled: string[] = [];
for (const definition of [conversationDefinition, discoveryFeedDefinition, orderDefinition]) {
  const database = openDatabase<unknown>({ ...definition, tables: undefined });
  const tables = await sql<{ name: string }>`select name from sqlite_master where type = 'table'`.execute(
    database,
  );
  for (const { name } of tables.rows) {
    const { rows } = await sql`select 1 from ${sql.table(name)} limit 1`.execute(database);
    if (rows.length > 0) filled.push(`${definition.name}/${name}`);
  }
  // While a database is open, nobody else can read its file.
  await database.destroy();
}
(document.querySelector('#rows') as HTMLOutputElement).textContent = filled.join('\n') || 'none';
