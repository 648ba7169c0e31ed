import { conversationDatabase } from '#core/chat/conversation-database.ts';
import { tryAll } from '#core/session/sign-out.ts';
import { files } from '#platform/files/index.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { folderOf } from './conversation-media-file-store.ts';
import { unsentKeyOf } from './unsent-copy.ts';

const tables = [
  'outgoing_message_jobs',
  'cached_conversation_media',
  'conversation_message_sync_states',
  'conversation_list_sync_states',
  'cached_messages',
  'cached_conversations',
] as const;

/**
 * Removes the conversations of an account from this device. Messages go first: whoever still writes a file looks for them
 * afterwards.
 */
export function removeConversationsOf(
  accountId: string,
  on = { database: conversationDatabase, files, secureStorage },
): Promise<void> {
  return tryAll([
    () => on.secureStorage.delete(unsentKeyOf(accountId)),
    () =>
      on.database.batch(
        tables.map((table) => on.database.deleteFrom(table).where('account_id', '=', accountId)),
      ),
    () => on.files.remove(folderOf(accountId)),
  ]);
}
