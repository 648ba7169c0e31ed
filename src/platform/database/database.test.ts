/*
 * Exercises the database through its public functions, on databases in memory. Most tests begin
 * with `openNotes`, which starts to watch all notes at once, so `received` opens with the result
 * for an empty table. The tests await a write and then look at what was received, without further
 * waiting: they rely on a write resolving only after its followers were called.
 */
import { sql } from 'kysely';
import { expect, test } from 'vitest';
import { memorySecureStorage } from '../secure-storage/index.ts';
import {
  type DatabaseDefinition,
  type DatabaseStep,
  databaseKey,
  openMemoryDatabase,
  rowsAs,
} from './index.ts';

/**
 * Has to match the tables that `definition` creates: the compiler checks queries against this
 * type, not against the SQL text.
 */
type Tables = {
  folders: { id: number };
  notes: { id: number; folder: number; text: string };
  others: { id: number };
};

/**
 * Awaits each statement before the next, since a later one may need what an earlier one made, as
 * the insert into `folders` does.
 */
const run =
  (...statements: readonly string[]): DatabaseStep =>
  async (transaction) => {
    for (const statement of statements) await sql.raw(statement).execute(transaction);
  };

const definition: DatabaseDefinition<Tables> = {
  name: 'notes',
  create: run(
    'create table folders (id integer primary key)',
    'create table notes (id integer primary key, folder integer references folders on delete cascade, text text)',
    'create table others (id integer primary key)',
    'insert into folders values (1), (2)',
  ),
};

function openNotes() {
  // Each result becomes one entry with the texts joined by commas, so three notes give `a,b,c` and
  // no notes give an empty string.
  const database = openMemoryDatabase(definition);
  const received: string[] = [];
  const stop = database.watch(
    database.selectFrom('notes').select('text').orderBy('id'),
    ({ text }) => text,
    (texts) => received.push(texts.join()),
  );
  // Takes a database or a transaction. Inside a transaction it must be given that one, or the two
  // would wait for each other.
  const add = (target: Pick<typeof database, 'insertInto'>, id: number, text: string) =>
    target.insertInto('notes').values({ id, folder: 1, text }).execute();
  return { database, received, stop, add };
}

test('a watched query runs once per commit that changed one of its tables', async () => {
  const { database, received, stop, add } = openNotes();
  await add(database, 1, 'a');
  await database.insertInto('others').values({ id: 1 }).execute();
  // No note has this id, so a commit that touches the table but changes no row must add no entry.
  await database.deleteFrom('notes').where('id', '=', 9).execute();
  await database.transaction().execute(async (transaction) => {
    await add(transaction, 2, 'b');
    await add(transaction, 3, 'c');
  });
  const undone = database.transaction().execute(async (transaction) => {
    await add(transaction, 4, 'd');
    throw new Error('Changed my mind');
  });
  await expect(undone).rejects.toThrow('Changed my mind');
  // Commits right after the rollback: the undone note must not be counted as a change of this
  // commit.
  await database.insertInto('others').values({ id: 2 }).execute();
  // The notes go with their folder.
  await database.deleteFrom('folders').where('id', '=', 1).execute();
  // In order: the empty table, the first note, both inserts of the transaction as one result, and
  // the cascade, whose statement names only `folders`.
  expect(received).toEqual(['', 'a', 'a,b,c', '']);

  stop();
  // Folder 1 is gone by now, so this note needs the other one.
  await database.insertInto('notes').values({ id: 5, folder: 2, text: 'e' }).execute();
  expect(received).toHaveLength(4);
});

test('several queries are followed as one, and only for the rows that concern them', async () => {
  const { database, add, stop } = openNotes();
  stop();
  const inFolder = database.selectFrom('notes').where('folder', '=', 2);
  const followed = database.follow(
    {
      texts: rowsAs(inFolder.select('text').orderBy('id').limit(1), ({ text }) => text),
      total: rowsAs(
        inFolder.select(({ fn }) => fn.countAll<number>().as('total')),
        ({ total }) => total,
      ),
    },
    { notes: ['folder', 2] },
  );
  const received: string[] = [];
  followed(
    ({ texts, total }) => received.push(`${texts} of ${total}`),
    (error) => expect.unreachable(`${error}`),
  );
  // Goes to folder 1, which the filter leaves out, so nothing is received.
  await add(database, 1, 'elsewhere');
  // Note 2 is inserted into the folder and note 1 moves there. Both happen in one commit, so a
  // single result shows a total of 2, with note 1 first by id.
  const [, moved] = await database.batch([
    database.insertInto('notes').values({ id: 2, folder: 2, text: 'b' }),
    database.updateTable('notes').set({ folder: 2 }).where('id', '=', 1).returning('text'),
  ]);
  // The row no longer has the value 2 after this update, but it had before, and that has to count
  // too.
  await database.updateTable('notes').set({ folder: 1 }).where('id', '=', 1).execute();
  expect(moved).toEqual([{ text: 'elsewhere' }]);
  expect(received).toEqual([' of 0', 'elsewhere of 2', 'b of 1']);
});

test('a batch takes effect as a whole or not at all', async () => {
  const { database, received, add } = openNotes();
  const note = (id: number) => database.insertInto('notes').values({ id, folder: 1, text: `${id}` });
  // The third note repeats the id of the first. Had the first two stayed, the last entry below
  // would be `1,2,c`.
  await expect(database.batch([note(1), note(2), note(1)])).rejects.toMatchObject({ code: 1555 });
  await add(database, 3, 'c');
  expect(received).toEqual(['', 'c']);
});

test('a row that stayed as it was keeps its value', async () => {
  const { database, add } = openNotes();
  await add(database, 1, 'a');
  await add(database, 2, 'b');
  const results: (readonly object[])[] = [];
  // The largest integer of SQLite comes along, which is no number.
  const notes = database
    .selectFrom('notes')
    .select(['id', 'text', sql`9223372036854775807`.as('largest')])
    .orderBy('id', 'desc')
    .limit(2);
  // The reader makes a new object on each call, so finding the same object again proves that the
  // row wasn't read anew.
  database.watch(
    notes,
    (row) => ({ ...row }),
    (values) => results.push(values),
  );
  await add(database, 3, 'c');
  await database.updateTable('notes').set({ text: 'changed' }).where('id', '=', 2).execute();
  // By id downwards and two at a time, the results hold notes 2 and 1, then 3 and 2, then 3 and
  // the changed 2.
  const [first, second, third] = results;
  expect(second).toMatchObject([{ id: 3 }, { id: 2 }]);
  // Note 2 went from the first place to the second, so a row has to be recognised by its content
  // and not by its position.
  expect(second?.[1]).toBe(first?.[0]);
  expect(third?.[0]).toBe(second?.[0]);
  expect(third?.[1]).toMatchObject({ text: 'changed' });
});

test('a row that can’t be read is told, and the next result comes all the same', async () => {
  const { database, add } = openNotes();
  await add(database, 1, '{');
  const received: unknown[] = [];
  const tell = (news: unknown) => received.push(news);
  // Values and errors go to the same list, which shows their order as well.
  database.watch(database.selectFrom('notes').select('text'), ({ text }) => JSON.parse(text), tell, tell);
  await database.updateTable('notes').set({ text: '{}' }).execute();
  expect(received).toEqual([expect.any(SyntaxError), [{}]]);
});

test('every value comes back as it was stored', async () => {
  const { database } = openNotes();
  // The edges of each type: the largest safe integer is still a number, while 2 to the power of 53
  // comes back as a bigint. The long text begins with a byte order mark, which a decoder drops by
  // default, and contains a zero character, at which a C string would end.
  const values = [
    0,
    -1.5,
    2 ** 53 - 1,
    2n ** 53n,
    -(2n ** 63n),
    null,
    '',
    '\uFEFF足疗 \0 💆',
    new Uint8Array([0, 255]),
  ];
  const columns = sql.join(values.map((value, place) => sql`${value} as ${sql.ref(`v${place}`)}`));
  const { rows } = await sql<object>`select ${columns}`.execute(database);
  expect(Object.values(rows[0] ?? {})).toEqual(values);
});

test('a transaction has the database to itself', async () => {
  const { database, add } = openNotes();
  const count = () => database.selectFrom('notes').select('id').execute();
  const seen: number[] = [];
  await Promise.all([
    database.transaction().execute(async (transaction) => {
      await add(transaction, 1, 'a');
      // Leaves the transaction open across a timer, so that the other queries would get in between
      // if they could.
      await new Promise((resolve) => setTimeout(resolve, 5));
      await add(transaction, 2, 'b');
    }),
    count().then((notes) => seen.push(notes.length)),
    add(database, 3, 'c')
      .then(count)
      .then((notes) => seen.push(notes.length)),
  ]);
  // The plain count sees both notes of the transaction, never just the first, and the last count
  // sees its own note as well.
  expect(seen).toEqual([2, 3]);
});

test('a refused statement says why and leaves the database usable', async () => {
  const { database, add } = openNotes();
  await add(database, 1, 'a');
  await expect(add(database, 1, 'again')).rejects.toMatchObject({ name: 'DatabaseError', code: 1555 });
  await add(database, 2, 'b');

  // SQLite ends the transaction by itself, as it does on a full disk.
  const ended = database
    .transaction()
    .execute((transaction) => sql`insert or rollback into notes (id) values (1)`.execute(transaction));
  // The caller gets the reason for the refusal, not a complaint that there is no transaction left
  // to roll back.
  await expect(ended).rejects.toMatchObject({ code: 1555 });
  await database.transaction().execute((transaction) => add(transaction, 3, 'c'));
});

test('a transaction that meets damage fails, and everybody goes on with a new file', async () => {
  const { database, received, add } = openNotes();
  await add(database, 1, 'old');
  // The table now seems to lie where there is nothing.
  await sql`pragma writable_schema = on`.execute(database);
  await sql`update sqlite_schema set rootpage = 99 where name = 'notes'`.execute(database);
  // A changed schema version makes SQLite read the schema again; until then it would go on using
  // the old root page.
  await sql`pragma schema_version = 99`.execute(database);
  const failed = database.transaction().execute((transaction) => add(transaction, 2, 'lost'));
  let losses = 0;
  // Added before the failure is awaited, so that the loss can't be missed.
  database.onLoss(() => (losses += 1));
  await expect(failed).rejects.toThrow(/malformed, in: insert into "notes"/);
  await add(database, 3, 'new');
  // The watch carries on by itself: after `old` it gets the new file's empty table, then the note
  // written there. The lost note never shows, and the loss is told once.
  expect([received, losses]).toEqual([['', 'old', '', 'new'], 1]);
});

test('a key is drawn once, and anew in place of one that can’t open anything', async () => {
  const storage = memorySecureStorage();
  // Not 64 lowercase hex digits, so the next call replaces it.
  await storage.write('key', 'ABC');
  const key = await databaseKey(storage, 'key');
  expect(key).toMatch(/^[0-9a-f]{64}$/);
  // The second call must find the stored key, as another one couldn't open what the first has
  // encrypted.
  expect(await databaseKey(storage, 'key')).toBe(key);
});
