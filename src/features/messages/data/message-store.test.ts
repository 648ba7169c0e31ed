import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ConversationEventModel, ConversationMessageModel } from '#api/conversations-models.ts';
import { AccountDatabase, type ConversationDatabase } from '#core/chat/account-database.ts';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { memoryFiles } from '#platform/files/index.ts';
import { randomNumbers } from '#runtime/async/testing/random-numbers.ts';
import { ConversationMediaFileStore } from './conversation-media-file-store.ts';
import { ConversationStore } from './conversation-store.ts';
import { MessageStore } from './message-store.ts';
import { OutboxStore } from './outbox-store.ts';

const conversationId = 'c';
const me = { id: 'me', displayName: '我', isWorker: false };
const other = { id: 'other', displayName: '技师', isWorker: true };
const timeOf = (sequence: number) => new Date(Date.UTC(2027, 0, 1, 8, sequence));

const message = (
  id: string,
  sequence: number,
  more: Partial<ConversationMessageModel> = {},
): ConversationMessageModel => ({
  id,
  conversationId,
  sender: other,
  type: 'TEXT',
  content: `text ${id}`,
  sequence,
  createdAt: timeOf(sequence),
  deliveryState: 'sent',
  ...more,
});
const event = (sequence: number, type: string, more: Partial<ConversationEventModel> = {}) =>
  ({ conversationId, sequence, type, ...more }) as ConversationEventModel;
const created = (id: string, sequence: number, more?: Partial<ConversationMessageModel>) =>
  event(sequence, 'MESSAGE_CREATED', { message: message(id, sequence, more) });

const mine = (sequence: number) =>
  message('mine', sequence, { sender: me, clientMessageId: 'x', content: 'waits' });

/** The stores of one account in a database. */
class Device {
  readonly account: AccountDatabase;
  readonly messages: MessageStore;
  readonly conversations: ConversationStore;
  readonly outbox: OutboxStore;
  readonly media: ConversationMediaFileStore;
  readonly files = memoryFiles();

  constructor(database: ConversationDatabase, accountId = me.id) {
    this.account = new AccountDatabase(database, accountId);
    this.messages = new MessageStore(this.account);
    this.conversations = new ConversationStore(this.account);
    this.outbox = new OutboxStore(this.account);
    this.media = new ConversationMediaFileStore(this.account, this.files);
  }

  /** The backend's list has the conversation, with its last message if it says so. */
  async list(more = {}) {
    await this.conversations.cacheConversations([
      {
        id: conversationId,
        counterpart: other,
        unreadCount: 0,
        latestSequence: 0,
        lastReadSequence: 0,
        updatedAt: timeOf(0),
        ...more,
      },
    ]);
  }

  async apply(events: readonly ConversationEventModel[], more = {}) {
    const applied = await this.messages.appliedSequence(conversationId);
    const cursorSequence = events.at(-1)?.sequence ?? applied;
    return this.messages.applyDeliveryPage(
      conversationId,
      { items: events, cursorSequence, latestSequence: cursorSequence, hasMore: false, ...more },
      applied,
    );
  }

  async shown() {
    return (await this.messages.messages(conversationId, 50, 0)).map(({ content }) => content);
  }

  async chat() {
    const [chat] = await this.conversations.conversations();
    return chat && { ...chat, preview: chat.lastMessage?.preview };
  }
}

let database: ConversationDatabase;
let device: Device;
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: timeOf(59) });
  database = openMemoryDatabase(conversationDefinition);
  device = new Device(database);
  await device.list();
});

afterEach(() => {
  vi.useRealTimers();
});

test('a page of events leaves the same as its events one by one', async () => {
  for (let seed = 1; seed <= 60; seed += 1) {
    const random = randomNumbers(seed);
    const below = (count: number) => Math.floor(random() * count);
    const [whole, piecemeal] = ['whole', 'piecemeal'].map((name) => new Device(database, `${name} ${seed}`));
    const logFor = (accountId: string): ConversationEventModel[] => {
      const draw = randomNumbers(seed + 1000);
      const pick = (count: number) => Math.floor(draw() * count);
      return Array.from({ length: 12 }, (_, index) => {
        const sequence = index + 1 + (index > 6 ? 3 : 0);
        const number = pick(6);
        const id = `m${number}`;
        const sender = number % 2 ? { ...me, id: accountId } : other;
        const sent = { sender, clientMessageId: `client ${number}` };
        const kind = pick(7);
        if (kind < 3) return created(id, sequence, sent);
        if (kind === 3) return created(id, sequence, { ...sent, deletedAt: timeOf(sequence) });
        if (kind === 4) {
          return event(sequence, 'MESSAGE_EDITED', {
            message: message(id, sequence, { content: `edit ${sequence}`, payload: { sequence } }),
          });
        }
        if (kind === 5) return event(sequence, 'MESSAGE_DELETED', { payload: { messageId: id } });
        return event(sequence, 'READ_UPDATED', {
          actorAccountId: pick(2) ? accountId : other.id,
          payload: pick(2) ? { lastReadSequence: pick(sequence) } : undefined,
        });
      });
    };
    const pageSizes = [12, 1 + below(3)];
    const rows = [];
    for (const [index, phone] of [whole, piecemeal].entries()) {
      if (!phone) continue;
      await phone.list();
      await phone.outbox.add({ conversationId, clientMessageId: 'client 1', type: 'TEXT', content: 'waits' });
      const log = logFor(phone.account.accountId);
      const size = pageSizes[index] ?? 1;
      for (let start = 0; start < log.length; start += size)
        await phone.apply(log.slice(start, start + size));
      const stored = await Promise.all(
        (
          [
            'cached_messages',
            'cached_conversations',
            'outgoing_message_jobs',
            'conversation_message_sync_states',
          ] as const
        ).map((table) =>
          database.selectFrom(table).selectAll().where('account_id', '=', phone.account.accountId).execute(),
        ),
      );
      rows.push(
        JSON.parse(
          JSON.stringify(stored, (key, value) =>
            // When something was last written isn't the point.
            /^(updated_at|last_synced_at|next_attempt_at)$/.test(key) ? undefined : value,
          ).replaceAll(phone.account.accountId, 'me'),
        ),
      );
    }
    expect(rows[1], `seed ${seed}, pages of ${pageSizes[1]}`).toEqual(rows[0]);
  }
});

test('a log is applied once, over gaps, and never for another conversation', async () => {
  await device.apply([created('1', 1), created('5', 5)]);
  await device.apply([created('late', 3), created('6', 6)]);
  expect(await device.shown()).toEqual(['text 1', 'text 5', 'text 6']);
  const foreign = { ...created('8', 8), conversationId: 'another' };
  await expect(device.apply([created('7', 7), foreign])).rejects.toThrow('消息投递会话不匹配');
  expect(await device.messages.appliedSequence(conversationId)).toBe(6);
  await device.apply([], { cursorSequence: 20 });
  expect(await device.messages.appliedSequence(conversationId)).toBe(20);
  // The database was lost, or the chat cleared, while this was on its way: what lies before it would never be fetched.
  const late = { items: [created('99', 99)], cursorSequence: 99, latestSequence: 99, hasMore: false };
  await expect(device.messages.applyDeliveryPage(conversationId, late, 98)).rejects.toThrow();
  expect(await device.shown()).toEqual(['text 1', 'text 5', 'text 6']);
});

test('what was sent takes the place of what waited, with its files', async () => {
  const path = 'conversation-outbox/me/outgoing_mine.JPG';
  const sent = { clientMessageId: 'mine', type: 'IMAGE', content: '[图片]' };
  await device.outbox.add({ ...sent, conversationId, localMediaPath: path });
  // Somebody else may have chosen the same id.
  await device.apply([created('theirs', 1, { clientMessageId: 'mine' })]);
  expect(await device.shown()).toEqual(['text theirs', '[图片]']);
  await device.apply([created('7', 2, { ...sent, sender: me })]);
  expect(await device.messages.messages(conversationId, 1, 0)).toMatchObject([
    { id: '7', localMediaPath: path, deliveryState: 'sent' },
  ]);
  expect([await device.outbox.all(), await device.outbox.haveFile(path)]).toEqual([[], true]);
  expect(await device.apply([event(3, 'MESSAGE_DELETED', { payload: { messageId: '7' } })])).toEqual([path]);
  expect(await device.outbox.haveFile(path)).toBe(false);
});

test('the list shows the newest message, and old ones that are caught up are no news', async () => {
  await device.list({ latestSequence: 9, lastMessage: { preview: 'newest', createdAt: timeOf(9) } });
  await device.apply([created('1', 1), created('2', 2)], { hasMore: true });
  expect(await device.chat()).toMatchObject({ preview: 'newest' });
  await device.apply([created('8', 8), created('9', 9)]);
  expect(await device.chat()).toMatchObject({ preview: 'text 9', unreadCount: 4 });
  await device.apply([event(10, 'MESSAGE_EDITED', { message: message('9', 9, { content: 'corrected' }) })]);
  expect(await device.chat()).toMatchObject({ preview: 'corrected' });
  await device.conversations.markRead(conversationId, 8);
  await device.messages.removeMessage(conversationId, '9');
  expect(await device.chat()).toMatchObject({ preview: 'text 8', unreadCount: 0, lastReadSequence: 8 });
  // What was read here doesn't come back with an answer that doesn't know of it.
  await device.list({ unreadCount: 3, lastReadSequence: 2 });
  expect(await device.chat()).toMatchObject({ unreadCount: 0, lastReadSequence: 8 });
  // The messages themselves may be long in coming.
  await device.list({ unreadCount: 3, lastReadSequence: 8, latestSequence: 13 });
  expect(await device.chat()).toMatchObject({ unreadCount: 3 });
});

test('what was refused stays where it was written, and the list shows what is newer', async () => {
  const write = (clientMessageId: string) =>
    device.outbox.add({ conversationId, clientMessageId, type: 'TEXT', content: clientMessageId });
  const refuse = (id: string) =>
    device.outbox.updateOutgoingJob(id, { state: 'FAILED', deliveryState: 'FAILED', error: 'no' });
  await device.apply([created('1', 1)]);
  for (const text of ['taken', 'refused', 'refused too']) await write(text);
  await device.apply([created('2', 2, { sender: me, clientMessageId: 'taken' })]);
  await refuse('refused');
  await refuse('refused too');
  expect(await device.chat()).toMatchObject({ preview: 'refused too' });
  await device.apply([created('3', 3)]);
  await device.list({ latestSequence: 3, lastMessage: { preview: 'text 3', createdAt: timeOf(3) } });
  expect(await device.shown()).toEqual(['text 1', 'text 2', 'refused', 'refused too', 'text 3']);
  expect(await device.chat()).toMatchObject({ preview: 'text 3', unreadCount: 2 });
  await write('refused');
  expect((await device.shown()).slice(-2)).toEqual(['text 3', 'refused']);
  await refuse('refused');
  expect(await device.conversations.markRead(conversationId)).toBe(3);
});

test('a cleared conversation is gone until something new is said', async () => {
  await device.apply([created('1', 1)]);
  await device.outbox.add({ conversationId, clientMessageId: 'x', type: 'TEXT', content: 'waits' });
  await device.conversations.clearConversation(conversationId);
  expect([await device.chat(), await device.shown(), await device.outbox.readyOutgoingJobs()]).toEqual([
    undefined,
    [],
    [],
  ]);
  await device.list({ lastMessage: { preview: 'old', createdAt: timeOf(1) } });
  expect(await device.chat()).toBeUndefined();
  await device.apply([created('2', 2)]);
  expect(await device.chat()).toMatchObject({ preview: 'text 2', unreadCount: 1 });
  expect(await device.shown()).toEqual(['text 2']);
});

test.each([
  ['is on its way', async () => {}],
  ['has just arrived', () => device.messages.saveSent('x', mine(0))],
  ['has just arrived in its place', () => device.messages.saveSent('x', mine(2))],
  [
    'failed once its answer had been lost',
    () => device.outbox.updateOutgoingJob('x', { state: 'FAILED', deliveryState: 'FAILED', error: 'no' }),
  ],
])(
  'a conversation that is cleared while a message %s stays away until something new is said',
  async (_, happen) => {
    await device.apply([created('1', 1)]);
    await device.outbox.add({ conversationId, clientMessageId: 'x', type: 'TEXT', content: 'waits' });
    await happen();
    await device.conversations.clearConversation(conversationId);
    await device.messages.saveSent('x', mine(2));
    await device.apply([event(2, 'MESSAGE_CREATED', { message: mine(2) })]);
    expect([await device.chat(), await device.shown()]).toEqual([undefined, []]);
    // Somebody opens it again, from an order for instance, before all of the log is here.
    await device.list({ latestSequence: 3, lastMessage: { preview: 'waits', createdAt: timeOf(2) } });
    await device.conversations.showConversation(conversationId);
    await device.apply([event(3, 'READ_UPDATED')]);
    expect(await device.chat()).toMatchObject({ lastMessage: undefined });

    // The same id may be that of another person, or of another try.
    await device.apply([created('4', 4, { clientMessageId: 'x' })]);
    expect([(await device.chat())?.preview, await device.shown()]).toEqual(['text 4', ['text 4']]);
    await device.outbox.add({ conversationId, clientMessageId: 'x', type: 'TEXT', content: 'once more' });
    await device.apply([event(5, 'MESSAGE_CREATED', { message: { ...mine(5), content: 'once more' } })]);
    expect(await device.shown()).toEqual(['text 4', 'once more']);
  },
);

test('what waits carries the account’s name, also after the first message was deleted before it had one', async () => {
  const write = (id: string) =>
    device.outbox.add({ conversationId: id, clientMessageId: id, type: 'TEXT', content: 'waits' });
  await write('first');
  await device.conversations.clearConversation('first');
  await device.apply([created('1', 1, { sender: { ...me, displayName: '林小鹿' } })]);
  expect(await write('new')).toMatchObject([{ sender: { displayName: '林小鹿' } }]);
  // From then on what waits knows it, too.
  await device.messages.removeMessage(conversationId, '1');
  expect(await write('newer')).toMatchObject([{ sender: { displayName: '林小鹿' } }]);
});

test('an order’s card follows the order', async () => {
  const card = (id: string, payload: object) =>
    created(id, Number(id), { type: 'ORDER', payload: payload as never });
  await device.apply([
    card('1', { orderId: 'o1', status: 'ACCEPTED', serviceName: '肩颈' }),
    card('2', { status: 'ACCEPTED' }),
  ]);
  await device.messages.updateOrderStatuses(conversationId, { o1: 'EN_ROUTE', o2: 'COMPLETED' });
  const cards = await device.messages.messages(conversationId, 2, 0);
  expect(cards.map(({ payload }) => payload)).toEqual([
    { orderId: 'o1', status: 'EN_ROUTE', serviceName: '肩颈' },
    { status: 'ACCEPTED' },
  ]);
});

test('a file that isn’t what it was is forgotten, and neither an empty one nor that of a deleted message is kept', async () => {
  await device.apply([created('1', 1), created('2', 2)]);
  const fetchVoice = (id: string, meanwhile = async () => {}) =>
    device.media.cacheDownloadedMessageUsing(id, '.ogg', async (path) => {
      await meanwhile();
      await device.files.write(path, 'voice');
    });
  await fetchVoice('1');
  const path = await device.media.messagePath('1');
  expect(path).toBe('conversation-outbox/me/message_1.ogg');
  await device.files.write(`${path}`, 'cut');
  expect(await device.media.messagePath('1')).toBeUndefined();
  await expect(device.media.cacheDownloadedMessageUsing('2', undefined, async () => {})).rejects.toThrow(
    '媒体缓存文件为空',
  );
  const late = await fetchVoice('2', async () => {
    await device.messages.removeMessage(conversationId, '2');
  });
  expect(await device.files.read(late)).toBeUndefined();
});

test('once an account has left, nothing is written for it any more', async () => {
  await device.account.close();
  await expect(device.apply([created('1', 1)])).rejects.toMatchObject({ name: 'SessionChangedException' });
});
