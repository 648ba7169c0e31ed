/*
 * Measures how the time to store a conversation list again grows with its length. Each list is
 * prepared once in a memory database of its own, and the benchmarks then repeat only the storing.
 */
import { bench } from 'vitest';
import type { ConversationModel } from '#api/conversations-models.ts';
import { AccountDatabase } from '#core/chat/account-database.ts';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { ConversationStore } from './conversation-store.ts';
import { MessageStore } from './message-store.ts';

/*
 * Each start and each new connection stores the whole list of chats again. Ten times as many may take ten times as long,
 * and not a hundred times.
 */

const pageSize = 100;

const chat = (index: number): ConversationModel => ({
  id: `chat-${index}`,
  counterpart: { id: `person-${index}`, displayName: `${index}`, isWorker: false },
  lastMessage: { preview: '好的', createdAt: new Date() },
  unreadCount: 0,
  latestSequence: 1,
  lastReadSequence: 1,
  updatedAt: new Date(),
});

/**
 * Returns the function to be measured, once its rows exist, so each measured run updates chats
 * instead of inserting them.
 */
async function openList(count: number) {
  const account = new AccountDatabase(openMemoryDatabase(conversationDefinition), 'me');
  const [list, messages] = [new ConversationStore(account), new MessageStore(account)];
  const chats = Array.from({ length: count }, (_, index) => chat(index));
  const takeIn = async () => {
    // Stored in batches as a paged list would be: 150 chats take two writes, 1,500 take fifteen.
    for (let start = 0; start < count; start += pageSize) {
      await list.cacheConversations(chats.slice(start, start + pageSize));
    }
  };
  await takeIn();
  // The cursor equals each chat's latestSequence, because the store recounts and renews previews
  // only where something of the log has been applied. Without this step the costly joins would
  // find no rows.
  const page = { items: [], cursorSequence: 1, latestSequence: 1, hasMore: false };
  for (const { id } of chats) await messages.applyDeliveryPage(id, page, 0);
  return takeIn;
}

/**
 * Awaited up here so that the preparation isn't part of the measured time.
 */
const [few, many] = [await openList(150), await openList(1500)];
bench('a list of 150 chats', few);
bench('a list of 1,500 chats', many);
