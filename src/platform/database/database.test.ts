import { expect, test } from 'vitest';
import { type DatabaseDefinition, openMemoryDatabase } from './index.ts';

type Tables = {
  notes: { id: number; text: string; folder: number | null };
  folders: { id: number; name: string };
};

const definition: DatabaseDefinition<Tables> = {
  name: 'notes',
  create: async (transaction) => {
    await transaction.schema
      .createTable('folders')
      .addColumn('id', 'integer', (column) => column.primaryKey())
      .addColumn('name', 'text')
      .execute();
    await transaction.schema
      .createTable('notes')
      .addColumn('id', 'integer', (column) => column.primaryKey())
      .addColumn('text', 'text', (column) => column.notNull())
      .addColumn('folder', 'integer', (column) => column.references('folders.id').onDelete('cascade'))
      .execute();
  },
};

test('x', async () => {
  const database = openMemoryDatabase(definition);
  const told: string[][] = [];
  const stop = database.watch(database.selectFrom('notes').select('text'), (rows) => {
    told.push(rows.map(({ text }) => text));
  });
  await database.insertInto('notes').values({ id: 1, text: 'a', folder: null }).execute();
  await database.transaction().execute(async (transaction) => {
    await transaction.insertInto('notes').values({ id: 2, text: 'b', folder: null }).execute();
    await transaction.insertInto('notes').values({ id: 3, text: 'c', folder: null }).execute();
  });
  expect(told).toEqual([[], ['a'], ['a', 'b', 'c']]);
  stop();
});
