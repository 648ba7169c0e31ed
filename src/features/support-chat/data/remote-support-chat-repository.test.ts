import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { signedInEndpoint } from '#api/deferred-endpoint.ts';
import { SupportChatApi } from '#api/support-chat-api.ts';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { supportChat } from '#demo/areas/support-chat.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { openWorld, type World } from '#demo/testing/open-world.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { memoryFiles } from '#platform/files/index.ts';
import { randomNumbers } from '#runtime/async/testing/random-numbers.ts';
import type { SupportChatSnapshot } from '../domain/support-chat-repository.ts';
import { RemoteSupportChatRepository } from './remote-support-chat-repository.ts';

let world: World;
beforeAll(async () => {
  world = await openWorld();
  world.demo.control.takeOver();
});
afterAll(() => world.demo.close());

const sounds = {
  playIncomingMessage: vi.fn(),
  vibrateIncomingMessage: vi.fn(),
  playMessageSent: vi.fn(),
};

async function openChat(
  person: { readonly phone: string },
  database = openMemoryDatabase(conversationDefinition),
) {
  const token = await world.signIn(person);
  const api = world.endpoint(SupportChatApi);
  const repository = new RemoteSupportChatRepository({
    accountId: accountIdOf(person),
    api: signedInEndpoint(
      async () => api,
      (action) => action(token as never),
    ),
    database,
    files: memoryFiles(),
    adoptPicture: () => Promise.reject(new Error('no')),
    sounds,
    isForeground: () => true,
    claimAlert: async () => true,
  });
  const id = await repository.open();
  const shown: { chat?: SupportChatSnapshot } = {};
  repository.watchChat(id, 100)(
    (chat) => {
      shown.chat = chat;
    },
    (error) => expect.unreachable(String(error)),
  );
  return { repository, id, shown };
}

test('over a network that loses requests and answers, every message arrives once', async () => {
  const seed = Date.now() % 10_000;
  const random = randomNumbers(seed + 1);
  const { control } = world.demo;
  const { postsOf } = world.demo.use(supportChat).actions;
  const [customer] = people;
  const { repository, id, shown } = await openChat(customer);
  const written = Array.from({ length: 40 }, (_, number) => `第 ${number} 句`);
  for (const text of written) {
    const kind = random();
    if (kind < 0.4) {
      control.disturb('POST /customer/support-chat/*/messages', { lose: kind < 0.2 ? 'request' : 'answer' });
    }
    if (kind > 0.9) control.disturb('GET /customer/support-chat/*/messages', { lose: 'answer' });
    await repository.send(id, { text });
  }
  await vi.waitFor(async () => {
    await repository.sync(id).catch(() => false);
    for (const { clientMessageId, failure } of shown.chat?.pending ?? []) {
      if (failure !== undefined) await repository.retry(clientMessageId);
    }
    expect(shown.chat?.pending).toEqual([]);
  }, 10_000);
  await repository.sync(id);
  const arrived = postsOf(accountIdOf(customer)).map(({ content }) => content);
  expect([...arrived].sort(), `seed ${seed}`).toEqual([...written].sort());
  expect(shown.chat?.messages.map(({ content }) => content)).toEqual(arrived);
  await repository.close();
});

test('what was refused is there to be sent, and what only lacked a network goes with the next start', async () => {
  const [, , person] = people;
  const database = openMemoryDatabase(conversationDefinition);
  const { repository, id, shown } = await openChat(person, database);
  const refuse = { status: 422, code: 'BUSY', message: '客服系统维护中' } as const;
  const place = { latitude: 30.27, longitude: 120.15, name: '武林广场', automatic: true };
  for (const [request, draft] of [
    ['location', { location: place }],
    ['messages', { text: '在吗' }],
  ] as const) {
    world.demo.control.disturb(`POST /customer/support-chat/*/${request}`, { refuse });
    await repository.send(id, draft);
    await vi.waitFor(() => expect(shown.chat?.pending.at(-1)?.failure).toBe(refuse.message));
    // Nobody misses an address that was shared by itself.
    expect(await repository.hasUnsent()).toBe(request === 'messages');
  }
  for (let time = 0; time < 2; time += 1) {
    world.demo.control.disturb('POST /customer/support-chat/*/messages', { lose: 'request' });
  }
  await repository.send(id, { text: '没网时写的' });
  await vi.waitFor(() => expect(shown.chat?.pending.at(-1)?.failure).toContain('网络'));
  await repository.close();

  const restarted = await openChat(person, database);
  const { postsOf } = world.demo.use(supportChat).actions;
  const sent = () => postsOf(accountIdOf(person)).map(({ content }) => content);
  await vi.waitFor(() => expect(sent()).toEqual(['没网时写的']));
  await vi.waitFor(() => expect(restarted.shown.chat?.pending).toHaveLength(2));
  await restarted.repository.close();
});

test('an answer sounds once and counts as read as far as it was fetched', async () => {
  const [, person] = people;
  const { answer, readThrough } = world.demo.use(supportChat).actions;
  const accountId = accountIdOf(person);
  const { repository, id } = await openChat(person);
  sounds.playIncomingMessage.mockClear();
  answer(accountId, '你好');
  answer(accountId, '请说');
  expect(await repository.markRead(id, 2)).toBe(0);
  expect(await repository.sync(id)).toBe(true);
  expect(await repository.sync(id)).toBe(false);
  await vi.waitFor(() => expect(sounds.playIncomingMessage).toHaveBeenCalledOnce());
  expect(await repository.markRead(id, 2)).toBe(2);
  expect(readThrough(accountId)).toBe(2);
  expect(await repository.summary()).toMatchObject({ unreadCount: 0, lastMessagePreview: '请说' });
  await repository.close();
});
