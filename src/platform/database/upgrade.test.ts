import { sql } from 'kysely';
import { expect, test } from 'vitest';
import type { DatabaseDefinition, DatabaseStep } from './definition.ts';
import { connectMemory } from './memory-connection.ts';
import { upgrade } from './upgrade.ts';

const say =
  (...words: readonly string[]): DatabaseStep =>
  async (transaction) => {
    await sql`create table if not exists said (word text)`.execute(transaction);
    for (const word of words) await sql`insert into said values (${word})`.execute(transaction);
  };

const fail: DatabaseStep = async (transaction) => {
  await say('half')(transaction);
  throw new Error('No space left');
};

async function oldFile(version: number) {
  const connection = await connectMemory();
  await connection.execute(`pragma user_version = ${version}`, []);
  const upgradeWith = (definition: Omit<DatabaseDefinition<unknown>, 'name'>) =>
    upgrade(connection, { name: 'words', ...definition });
  const state = async () => {
    const { rows: versions } = await connection.execute('pragma user_version', []);
    const { rows: words } = await connection.execute('select word from said', []);
    return [versions[0]?.user_version, ...words.map(({ word }) => word)];
  };
  return { upgradeWith, state };
}

const create = say('created');
const upgrades = { 2: say('two'), 3: say('three'), 10: say('ten') };

test.each([
  ['a new file starts at the latest version', 0, [10, 'created']],
  ['an old file takes the steps it lacks, in order', 2, [10, 'three', 'ten']],
])('%s', async (_, version, expected) => {
  const { upgradeWith, state } = await oldFile(version);
  await upgradeWith({ create, upgrades });
  await upgradeWith({ create, upgrades });
  expect(await state()).toEqual(expected);
});

test('a failed step leaves no trace, and the next opening goes on from there', async () => {
  const { upgradeWith, state } = await oldFile(1);
  await expect(upgradeWith({ create, upgrades: { ...upgrades, 3: fail } })).rejects.toThrow('No space left');
  expect(await state()).toEqual([2, 'two']);
  await upgradeWith({ create, upgrades });
  expect(await state()).toEqual([10, 'two', 'three', 'ten']);
});

test('a file from a newer app keeps its version', async () => {
  const { upgradeWith, state } = await oldFile(1);
  await upgradeWith({ create, upgrades });
  await upgradeWith({ create, upgrades: { 2: say('never') } });
  expect(await state()).toEqual([10, 'two', 'three', 'ten']);
});
