/*
 * Checks against an in-memory database which messages the store keeps, what outlasts a sign-out,
 * and how the history and the inbox preview are cut. Before each test two accounts are set up in
 * one newly opened database, and the tests act on account a. Messages are read back through
 * watchChat, so its order and its cut to a count are tested along with what was stored.
 */
import { beforeEach, expect, test } from 'vitest';
import { AccountDatabase } from '#core/chat/account-database.ts';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import type { SupportChatSnapshot } from '../domain/support-chat-repository.ts';
import { SupportChatLocalStore } from './support-chat-local-store.ts';

const conversation = (customerReadSequence: number, latestSequence: number) => ({
  id: 'c',
  status: 'OPEN',
  latestSequence,
  customerReadSequence,
  unreadCount: 0,
});
const message = (sequence: number, senderType = 'CUSTOMER', more: object = {}) => ({
  id: `m${sequence}`,
  sequence,
  senderType,
  type: 'TEXT',
  content: `text ${sequence}`,
  createdAt: '2027-01-01T08:00:00.000Z',
  ...more,
});
/**
 * The numbers in this conversation don't move the marks of the sync state, as saveSync takes those
 * from the items.
 */
const page = (...items: readonly object[]) => ({ conversation: conversation(0, 99), items, hasMore: false });

let store: SupportChatLocalStore;
let shown: (count?: number) => Promise<readonly number[]>;

/**
 * Settles on the first emission. The conversation must have been opened by then, since watchChat
 * emits nothing without one.
 */
const snapshot = (from: SupportChatLocalStore, count: number) =>
  new Promise<SupportChatSnapshot>((resolve, reject) => from.watchChat('c', count)(resolve, reject));

beforeEach(async () => {
  const database = openMemoryDatabase(conversationDefinition);
  const storeOf = (accountId: string) => new SupportChatLocalStore(new AccountDatabase(database, accountId));
  store = storeOf('a');
  shown = async (count = 50) => (await snapshot(store, count)).messages.map(({ sequence }) => sequence);
  // Account b holds the same conversation id, so a query that forgot account_id could find its
  // rows.
  await storeOf('b').open(conversation(1, 1));
});

test('a device keeps what is new to it, and of the old only what the staff wrote unread', async () => {
  await store.open(conversation(5, 9));
  // Leaves the marks at 5 and 9. With 8 and 20 in their place, neither 7 nor 10 would be kept
  // below.
  await store.open(conversation(8, 20));
  const saved = await store.saveSync(page(message(6), message(7, 'ADMIN'), message(10)));
  expect([saved.items.length, saved.syncSequence]).toEqual([2, 10]);
  await store.saveSent('c', message(12));
  expect(await shown()).toEqual([7, 10, 12]);
  expect(await store.syncState('c')).toMatchObject({ synced_sequence: 10, live_after_sequence: 9 });
});

test('what was cleared with the sign-out never comes back', async () => {
  await store.open(conversation(0, 0));
  await store.saveSync(page(message(1)));
  await store.saveSent('c', message(3));
  await store.clearAccount();
  expect(await store.conversationId()).toBeUndefined();
  // Message 3 was sent while the synced mark stood at 1, yet both marks reach it.
  expect(await store.syncState('c')).toMatchObject({ synced_sequence: 3, cleared_through_sequence: 3 });
  await store.open(conversation(0, 3));
  await store.saveSync(page(message(3), message(4)));
  await store.saveSent('c', message(2));
  expect(await shown()).toEqual([4]);
});

test('history comes 50 at a time, and the preview is the newest that somebody wrote', async () => {
  await store.open(conversation(0, 0));
  const automatic = {
    type: 'LOCATION',
    payload: { automatic: true, name: '家', latitude: 31, longitude: 121 },
  };
  const messages = Array.from({ length: 51 }, (_, index) => message(index + 1));
  await store.saveSync(page(...messages, message(52, 'CUSTOMER', automatic)));
  // Of 52 messages the newest 50 begin with 3.
  expect(await snapshot(store, 50)).toMatchObject({ hasEarlier: true, messages: { 0: { sequence: 3 } } });
  expect(await snapshot(store, 52)).toMatchObject({ hasEarlier: false });
  // Message 52 is an automatic location, so 51 is the newest that counts, and it ties with the
  // backend's 51.
  expect(await store.inboxPreview('c', 51, 'from the backend')).toBe('text 51');
  expect(await store.inboxPreview('c', 60, 'from the backend')).toBe('from the backend');
});
