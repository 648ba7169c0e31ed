import { sql } from 'kysely';
import { expect, test } from 'vitest';
import { Database } from '#platform/database/index.ts';
import { connectMemory } from '#platform/database/memory-connection.ts';
import { conversationDefinition } from './conversation-database.ts';

test('what waits in an older file for a network alone goes by itself after the update', async () => {
  const connection = await connectMemory();
  const open = (definition: typeof conversationDefinition) =>
    new Database(definition, async () => connection);
  const old = open({ ...conversationDefinition, upgrades: {} });
  const noNetwork = '网络连接失败，请检查网络后重试';
  for (const statement of [
    sql`pragma user_version = 3`,
    sql`alter table outgoing_message_jobs drop column lacks_network`,
    sql`alter table support_outbox drop column lacks_network`,
    sql`insert into outgoing_message_jobs (
        account_id, client_message_id, conversation_id, position, message_type, content, next_attempt_at, last_error,
        created_at, updated_at
      )
      values ('me', 'lost', 'c', 1, 'TEXT', '', 0, ${`ApiConnectionException: ${noNetwork}`}, 0, 0),
        ('me', 'refused', 'c', 2, 'TEXT', '', 0, 'ApiException: 对方已注销', 0, 0),
        ('me', 'new', 'c', 3, 'TEXT', '', 0, null, 0, 0)`,
    sql`insert into support_outbox (account_id, client_message_id, conversation_id, draft_json, written_at, failure)
      values ('me', 'lost', 'c', '{}', 0, ${noNetwork}), ('me', 'refused', 'c', '{}', 0, '语音不能超过 5 MB'),
        ('me', 'new', 'c', '{}', 0, null)`,
  ]) {
    await statement.execute(old);
  }
  const updated = open(conversationDefinition);
  for (const table of ['outgoing_message_jobs', 'support_outbox'] as const) {
    const rows = await updated.selectFrom(table).select(['client_message_id', 'lacks_network']).execute();
    expect(
      rows.map((row) => Object.values(row)),
      table,
    ).toEqual([
      ['lost', 1],
      ['refused', 0],
      ['new', 0],
    ]);
  }
});
