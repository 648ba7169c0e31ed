/*
 * Runs the repository of the support chat against a demo backend in the same process, whose
 * control loses, delays or refuses chosen requests, and compares what the screen shows with what
 * the backend received. The helpers build on each other: `connect` makes a repository as an app
 * start does, and `openChat` also opens the conversation and keeps the latest snapshot in `shown`.
 * Sending goes on after `send` has resolved, so outcomes are mostly polled with `vi.waitFor`. The
 * world, the memory files and the mocks are shared by the tests, which therefore write from
 * different accounts and clear a mock before counting its calls. A restart is played by handing
 * one memory database to a second repository.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import { signedInEndpoint } from '#api/deferred-endpoint.ts';
import { SupportChatApi } from '#api/support-chat-api.ts';
import type { SupportMessage } from '#api/support-chat-models.ts';
import { AccountDatabase } from '#core/chat/account-database.ts';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { supportChat } from '#demo/areas/support-chat.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { openWorld, type World } from '#demo/testing/open-world.ts';
import { technicians } from '#demo/world/technicians.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { files as appFiles, memoryFiles } from '#platform/files/index.ts';
import { randomNumbers } from '#runtime/async/testing/random-numbers.ts';
import type { SupportChatSnapshot } from '../domain/support-chat-repository.ts';
import { removeSupportChatOf } from './open-support-chat.ts';
import { RemoteSupportChatRepository, type SupportChatParts } from './remote-support-chat-repository.ts';
import { SupportChatLocalStore } from './support-chat-local-store.ts';

let world: World;
beforeAll(async () => {
  world = await openWorld();
  world.demo.control.takeOver();
});
afterAll(() => world.demo.close());

/**
 * One store for the whole run. The outbox folders are kept apart by account id, but a plain name
 * such as `smaller.jpg` is the same file for whichever test writes it.
 */
const files = memoryFiles();
const sounds = {
  playIncomingMessage: vi.fn(),
  vibrateIncomingMessage: vi.fn(),
  playMessageSent: vi.fn(),
};
const sayUnsent = vi.fn();

/** What each start of the app does before it has found the chat. */
async function connect(
  person: { readonly phone: string },
  database = openMemoryDatabase(conversationDefinition),
  adoptPicture: SupportChatParts['adoptPicture'] = () => Promise.reject(new Error('no')),
) {
  const token = await world.signIn(person);
  const api = world.endpoint(SupportChatApi);
  // A mutable object, read again at each call of the endpoint, so a test can cut the network and
  // bring it back after the repository was built.
  const network = { isDown: false, failure: undefined as string | undefined };
  const repository = new RemoteSupportChatRepository({
    accountId: accountIdOf(person),
    api: signedInEndpoint(
      async () => api,
      async (action) => {
        // The cause matters: the repository takes a connection error without one for something
        // that never came to the network, and would show its text as a refusal and not send the
        // message again by itself.
        if (network.isDown) throw new ApiConnectionException(network.failure, { cause: 'no network' });
        return action(token as never);
      },
    ),
    database,
    files,
    adoptPicture,
    describeVideo: () => Promise.reject(new Error('no')),
    sounds,
    sayUnsent,
    isForeground: () => true,
    claimAlert: async () => true,
  });
  return { repository, api, network };
}

async function openChat(...start: Parameters<typeof connect>) {
  const { repository, network } = await connect(...start);
  // Opening also notes the latest sequence, up to which answers make no sound, and starts sending
  // whatever the database still holds. In a test with a reused database, old messages may be on
  // their way before this helper returns.
  const id = await repository.open();
  const shown: { chat?: SupportChatSnapshot } = {};
  repository.watchChat(id, 100)(
    (chat) => {
      // Each change replaces the snapshot, so tests have to read `shown.chat` anew inside their
      // polling. A message taken out of it earlier keeps its old state.
      shown.chat = chat;
    },
    (error) => expect.unreachable(String(error)),
  );
  return { repository, id, shown, network };
}

test('over a network that loses requests and answers, every message arrives once, in the order of writing', async () => {
  // The seed comes from the clock, so each run loses other requests. The failing assertion prints
  // it, which lets a run be repeated. The generator gets one more than the printed number and so
  // never zero.
  const seed = Date.now() % 10_000;
  const random = randomNumbers(seed + 1);
  const { control } = world.demo;
  const { postsOf } = world.demo.use(supportChat).actions;
  const [customer] = people;
  const { repository, id, shown } = await openChat(customer);
  const written = Array.from({ length: 40 }, (_, number) => `第 ${number} 句`);
  const post = 'POST /customer/support-chat/*/messages';
  // Low enough that the very first request can be lost: with nothing posted yet, 0 > -2 + 1 holds.
  let lastLost = -2;
  for (const text of written) {
    const kind = random();
    const posted = control.requests(post).length;
    // Whoever loses one request after the other is passed by in the end.
    if (kind < 0.4 && posted > lastLost + 1) {
      // Below 0.2 the backend never sees the message, from 0.2 to 0.4 it has stored it and only
      // the answer is missing. The second case would give doubles if the repeated post did not
      // carry the same client message id. If this is set after 3 posts, the fourth is hit, and the
      // next loss can be set from 5 posts on, so the fifth gets through.
      control.disturb(post, { lose: kind < 0.2 ? 'request' : 'answer' });
      lastLost = posted;
    }
    // After a post with an unknown outcome the repository asks for news to see whether the message
    // has arrived. Losing that answer too makes it decide without knowing.
    if (kind > 0.9) control.disturb('GET /customer/support-chat/*/messages', { lose: 'answer' });
    await repository.send(id, { text });
    // Up to 20 ms, so that writing overlaps with sending and messages pile up behind one that is
    // being tried again.
    await new Promise((resolve) => setTimeout(resolve, random() * 20));
  }
  // A lost answer may make `sync` reject, which merely leads to another round here. Messages that
  // used up their tries wait for a retry by hand, so the loop plays the customer who taps it.
  await vi.waitFor(async () => {
    await repository.sync(id);
    for (const { clientMessageId, failure } of shown.chat?.pending ?? []) {
      if (failure !== undefined) await repository.retry(clientMessageId);
    }
    expect(shown.chat?.pending).toEqual([]);
  }, 10_000);
  const arrived = postsOf(accountIdOf(customer)).map(({ content }) => content);
  // Comparing the whole list finds a missing message, a double and a swapped pair alike. All 40
  // fit into the 100 newest that `openChat` watches, so the screen can be held against the same
  // list.
  expect(arrived, `seed ${seed}`).toEqual(written);
  expect(shown.chat?.messages.map(({ content }) => content)).toEqual(arrived);
  await repository.close();
});

test('what was written during an outage arrives before what corrects it right afterwards', async () => {
  const [person] = technicians as [(typeof technicians)[number]];
  const { repository, id, shown, network } = await openChat(person);
  network.isDown = true;
  sayUnsent.mockClear();
  await repository.send(id, { text: '改到周五' });
  await repository.send(id, { text: '下午三点' });
  await vi.waitFor(() =>
    expect(shown.chat?.pending.map(({ failure }) => failure)).toEqual([
      expect.stringContaining('网络'),
      expect.stringContaining('网络'),
    ]),
  );
  // Only the second message is retried, but the run begins with the first, which still waits for a
  // network. That one fails again and takes the second with it.
  await repository.retry(shown.chat?.pending[1]?.clientMessageId ?? '');
  // Each message is announced when it first fails. In the retry the first still carried its
  // failure and stays silent, while the second had its failure cleared by `retry` and so is
  // announced again: three calls, not four.
  await vi.waitFor(() => expect(sayUnsent.mock.calls.flat()).toEqual(['改到周五', '下午三点', '下午三点']));
  network.isDown = false;
  // Sending starts a run over everything that waits. The two earlier messages are still marked as
  // unreached, so they go ahead of this one in the order of writing.
  await repository.send(id, { text: '不对，改到周六' });
  await repository.sync(id);
  await vi.waitFor(() => expect(shown.chat?.pending).toEqual([]));
  const { postsOf } = world.demo.use(supportChat).actions;
  expect(postsOf(accountIdOf(person)).map(({ content }) => content)).toEqual([
    '改到周五',
    '下午三点',
    '不对，改到周六',
  ]);
  await repository.close();
});

test.each([
  ['without a network', technicians[7], undefined],
  ['over one that didn’t answer', technicians[13], '请求超时，请重试'],
])(
  'what was written %s goes once there is one, though the chat was left, and an answer from meanwhile sounds',
  async (_, who, failure) => {
    const person = who as (typeof technicians)[number];
    const { repository, id, shown, network } = await openChat(person);
    const { answer, postsOf } = world.demo.use(supportChat).actions;
    Object.assign(network, { isDown: true, failure });
    await repository.send(id, { text: '我在电梯里' });
    await vi.waitFor(() => expect(shown.chat?.pending.at(-1)?.failure).toBeDefined());
    // Written after the chat was opened, so its sequence lies above the one noted then. Opening
    // the chat again on the way would raise that mark and silence the sound expected below.
    answer(accountIdOf(person), '你在哪里？');
    sounds.playIncomingMessage.mockClear();
    // Left running on purpose. Its first attempt comes at once and fails, the next one 500 ms
    // later finds the network that returns after 100 ms. That attempt is a sync, which fetches the
    // answer and then sets off the waiting message.
    const sending = repository.sendLeft();
    // The phone has told of its network a moment too early.
    setTimeout(() => {
      network.isDown = false;
    }, 100);
    await sending;
    await vi.waitFor(() =>
      expect(postsOf(accountIdOf(person)).map(({ content }) => content)).toEqual([
        '你在哪里？',
        '我在电梯里',
      ]),
    );
    await vi.waitFor(() => expect(sounds.playIncomingMessage).toHaveBeenCalledOnce());
    await repository.close();
  },
);

test.each([
  ['the code that makes it smaller', technicians[11], false],
  ['everything else as well', technicians[12], true],
])('so does a picture for which the network has lost %s', async (_, person, isDown) => {
  const adoptPicture = vi.fn<SupportChatParts['adoptPicture']>();
  // A rejection with a cause, as when code loaded on demand can't be fetched. The picture then
  // counts as lacking a network, even in the first case, where the backend itself still answers.
  adoptPicture.mockRejectedValue(new ApiConnectionException(undefined, { cause: 'no code' }));
  const { repository, id, shown, network } = await openChat(
    person as (typeof technicians)[number],
    undefined,
    adoptPicture,
  );
  // Cut only after the chat was opened, since opening needs the backend in both cases.
  network.isDown = isDown;
  await repository.send(id, { media: { type: 'IMAGE', file: new File(['a photo'], 'a.jpg') } });
  const picture = () => shown.chat?.pending[0];
  await vi.waitFor(() => expect(picture()?.failure).toContain('网络'));
  adoptPicture.mockImplementation(async () => {
    await files.write('smaller.jpg', 'a smaller photo');
    return { path: 'smaller.jpg' };
  });
  network.isDown = false;
  // When the backend did answer, the picture was not put among the unreached in memory. `sendLeft`
  // finds it by the `lacksNetwork` mark in the database, so this covers both cases.
  await repository.sendLeft();
  await vi.waitFor(() => expect(picture()).not.toHaveProperty('isOriginal'));
  await repository.close();
});

test('a voice that finds no room on the phone can be sent once there is some', async () => {
  // The repository works on the memory files it was given, but `sendMedia` is handed paths only.
  // Reading through the app's own files is led to the same memory, so that an upload finds what
  // was written there.
  vi.spyOn(appFiles, 'read').mockImplementation(files.read);
  const noRoom = new DOMException('', 'QuotaExceededError');
  // Stays in force until `mockRestore`, so nothing of the voice reaches the store before the
  // retry. The retry can succeed only if the outbox still has the chosen file.
  const writing = vi.spyOn(files, 'write').mockRejectedValue(noRoom);
  const { repository, id, shown } = await openChat(technicians[8] as (typeof technicians)[number]);
  const file = new File(['a voice'], 'a.ogg', { type: 'audio/ogg' });
  await repository.send(id, { media: { type: 'AUDIO', file, durationSeconds: 2 } });
  // A full disk is no lack of network, so the message keeps its own reason and waits for the
  // customer to retry it.
  await vi.waitFor(() => expect(shown.chat?.pending[0]?.failure).toBe('存储空间不足，请清理手机空间后重试'));
  writing.mockRestore();
  await repository.retry(shown.chat?.pending[0]?.clientMessageId ?? '');
  await vi.waitFor(() => expect(shown.chat?.messages.map(({ type }) => type)).toEqual(['AUDIO']));
  await repository.close();
  // The spies sit on objects shared with the following tests and would go on acting there.
  vi.restoreAllMocks();
});

test('whoever opens a voice as soon as it has arrived waits for its file, and downloads nothing', async () => {
  vi.spyOn(appFiles, 'read').mockImplementation(files.read);
  // Taken before the spy replaces it, since the mock calls it and would otherwise call itself.
  const { write } = files;
  vi.spyOn(files, 'write').mockImplementation(async (...file) => {
    await new Promise((resolve) => setTimeout(resolve, 100));
    return write(...file);
  });
  const { repository, id, shown } = await openChat(technicians[10] as (typeof technicians)[number]);
  const file = new File(['a voice'], 'a.ogg', { type: 'audio/ogg' });
  await repository.send(id, { media: { type: 'AUDIO', file, durationSeconds: 2 } });
  // Polls every 5 ms to get hold of the message soon after it is stored. The file is moved to its
  // final place only after that, and the slowed writing widens the gap.
  await vi.waitFor(() => expect(shown.chat?.messages).toHaveLength(1), { interval: 5 });
  // `mediaPath` queues behind the adoption of the same message id before it looks for the file.
  // Without that wait it would find nothing and start a download.
  const path = await repository.mediaPath(id, shown.chat?.messages[0] as SupportMessage);
  expect(await (await files.read(path))?.text()).toBe('a voice');
  // The list covers the whole world and not just this chat, so a test further up that downloads a
  // file would break this line.
  expect(world.demo.control.requests('GET /customer/support-chat/*/messages/*/file')).toEqual([]);
  await repository.close();
  vi.restoreAllMocks();
});

test('what an earlier start has left arrives before what is written while this one still looks for the chat', async () => {
  const person = technicians[3] as (typeof technicians)[number];
  const database = openMemoryDatabase(conversationDefinition);
  const { repository, id, shown, network } = await openChat(person, database);
  network.isDown = true;
  await repository.send(id, { text: '改到周五' });
  await vi.waitFor(() => expect(shown.chat?.pending.at(-1)?.failure).toContain('网络'));
  await repository.close();

  // An update may word it otherwise.
  await database.updateTable('support_outbox').set({ failure: '没有信号' }).execute();
  // Connected but not opened, so `send` is the first call on this repository and its run has to
  // take up the older message itself. It does so by the stored mark, which the changed wording
  // leaves alone.
  const restarted = await connect(person, database);
  await restarted.repository.send(id, { text: '不对，改到周六' });
  const { postsOf } = world.demo.use(supportChat).actions;
  await vi.waitFor(() =>
    expect(postsOf(accountIdOf(person)).map(({ content }) => content)).toEqual([
      '改到周五',
      '不对，改到周六',
    ]),
  );
  await restarted.repository.close();
});

test('what was refused is there to be sent, and what only lacked a network goes with the next start', async () => {
  const [, , person] = people;
  const database = openMemoryDatabase(conversationDefinition);
  const { repository, id, shown, network } = await openChat(person, database);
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
  // The expired session counts as neither a reason to show nor a missing network. The text falls
  // back to the general one, and the next start leaves the message where it is.
  world.demo.control.disturb('POST /customer/support-chat/*/messages', {
    refuse: { status: 401, code: 'SESSION_INVALID', message: '登录状态已失效，请重新登录' },
  });
  await repository.retry(shown.chat?.pending.at(-1)?.clientMessageId ?? '');
  // Whoever reads it has signed in again.
  await vi.waitFor(() => expect(shown.chat?.pending.at(-1)?.failure).toBe('发送失败，请重试'));
  network.isDown = true;
  await repository.send(id, { text: '没网时写的' });
  await vi.waitFor(() => expect(shown.chat?.pending.at(-1)?.failure).toContain('网络'));
  await repository.close();

  const restarted = await openChat(person, database);
  const { postsOf } = world.demo.use(supportChat).actions;
  const sent = () => postsOf(accountIdOf(person)).map(({ content }) => content);
  // The restart takes up only what carries the mark for a missing network. The refused address and
  // the refused text keep their failures, which makes the two that remain below.
  await vi.waitFor(() => expect(sent()).toEqual(['没网时写的']));
  await vi.waitFor(() => expect(restarted.shown.chat?.pending).toHaveLength(2));
  await restarted.repository.close();
});

test('a picture that is given up while it is made ready is not sent, and the others go on waiting for their turn', async () => {
  const [, person] = technicians as [unknown, (typeof technicians)[number]];
  const database = openMemoryDatabase(conversationDefinition);
  // Never settles, so the first repository stays stuck in its first picture and sends nothing. It
  // is left open, like an app that was killed in the middle of its work.
  const hanging = vi.fn(() => new Promise<never>(() => {}));
  const killed = await openChat(person, database, hanging);
  const media = { type: 'IMAGE', file: new File(['a photo'], 'a.jpg') } as const;
  await killed.repository.send(killed.id, { media });
  await killed.repository.send(killed.id, { media });
  await killed.repository.send(killed.id, { text: '就是这两张' });
  await vi.waitFor(() => expect(hanging).toHaveBeenCalled());

  let adopt = (_: { path: string }) => {};
  // Hands the resolver out to `adopt`, so the test decides when the picture is ready and can give
  // it up before that.
  const adoptPicture = vi.fn(() => new Promise<{ path: string }>((resolve) => (adopt = resolve)));
  const { repository, shown } = await openChat(person, database, adoptPicture);
  await vi.waitFor(() => expect(adoptPicture).toHaveBeenCalledOnce());
  const [first, second, text] = shown.chat?.pending ?? [];
  expect(shown.chat?.pending.map(({ failure }) => failure)).toEqual([undefined, undefined, undefined]);
  // Who taps “重试” can do so again while others are on their way.
  await repository.retry(text?.clientMessageId ?? '');
  // Allowed because neither picture is being posted yet. When the first is ready, `#deliver` looks
  // for it in the store once more, finds nothing and lets the run go on to the text.
  for (const pending of [first, second]) await repository.discard(pending?.clientMessageId ?? '');
  await files.write('smaller.jpg', 'a smaller photo');
  adopt({ path: 'smaller.jpg' });
  const { postsOf } = world.demo.use(supportChat).actions;
  await vi.waitFor(() => expect(postsOf(accountIdOf(person)).map(({ type }) => type)).toEqual(['TEXT']));
  // One call for two pictures: the second was gone from the store before its turn came, so nobody
  // began to make it ready.
  expect(adoptPicture).toHaveBeenCalledOnce();
  for (const opened of [killed, { repository }]) await opened.repository.close();
});

test('a voice outlives the moment between two networks', async () => {
  vi.spyOn(appFiles, 'read').mockImplementation(files.read);
  const { repository, id, shown } = await openChat(technicians[4] as (typeof technicians)[number]);
  // The upload is lost, and so is the question whether it arrived. The sync that then tests the
  // connection gets through, so the second of the three tries delivers the voice without any tap.
  world.demo.control.disturb('POST /customer/support-chat/*/media', { lose: 'request' });
  world.demo.control.disturb('GET /customer/support-chat/*/messages', { lose: 'request' });
  const file = new File(['a voice'], 'a.ogg', { type: 'audio/ogg' });
  await repository.send(id, { media: { type: 'AUDIO', file, durationSeconds: 2 } });
  await vi.waitFor(() => expect(shown.chat?.messages.map(({ type }) => type)).toEqual(['AUDIO']));
  await repository.close();
  vi.restoreAllMocks();
});

test('what is given up between two tries is not sent', async () => {
  const person = technicians[5] as (typeof technicians)[number];
  const { repository, id, shown } = await openChat(person);
  const news = 'GET /customer/support-chat/*/messages';
  const asked = () => world.demo.control.requests(news).length;
  const before = asked();
  world.demo.control.disturb('POST /customer/support-chat/*/messages', { lose: 'request' });
  world.demo.control.disturb(news, { lose: 'request' });
  // Disturbances of one request are used up in order: the first question for news is lost, the
  // second takes 300 ms. That delay is the gap between two tries in which the message is given up.
  world.demo.control.disturb(news, { delayMs: 300 });
  await repository.send(id, { text: '算了' });
  // Two more questions mean that the first try has failed and the delayed check of the connection
  // is under way. Discarding earlier could meet the post itself and be rejected.
  await vi.waitFor(() => expect(asked()).toBe(before + 2));
  await repository.discard(shown.chat?.pending[0]?.clientMessageId ?? '');
  await repository.send(id, { text: '你好' });
  const { postsOf } = world.demo.use(supportChat).actions;
  await vi.waitFor(() =>
    expect(postsOf(accountIdOf(person)).map(({ content }) => content)).toContain('你好'),
  );
  // Messages go in the order of writing, so once the later text is there, the earlier one would
  // have arrived before it. No further waiting is needed to show its absence.
  expect(postsOf(accountIdOf(person)).map(({ content }) => content)).toEqual(['你好']);

  const post = 'POST /customer/support-chat/*/messages';
  const posted = world.demo.control.requests(post).length;
  world.demo.control.disturb(post, { delayMs: 300 });
  await repository.send(id, { text: '在路上' });
  // The request has reached the backend but its answer is held back, so the id is in `#posting`.
  // Removing the message now could hide one that the staff receive all the same.
  await vi.waitFor(() => expect(world.demo.control.requests(post)).toHaveLength(posted + 1));
  const underWay = shown.chat?.pending[0]?.clientMessageId ?? '';
  await expect(repository.discard(underWay)).rejects.toThrow('消息正在发送，请稍后再删除');
  await repository.close();
});

test('what an earlier start has left to be sent goes with its files', async () => {
  vi.spyOn(appFiles, 'read').mockImplementation(files.read);
  const person = technicians[9] as (typeof technicians)[number];
  const database = openMemoryDatabase(conversationDefinition);
  // Opened once only to get the conversation stored and its id known, to which the messages below
  // are added.
  const first = await openChat(person, database);
  await first.repository.close();
  const outbox = `support-chat/${accountIdOf(person)}/outbox`;
  // `left.jpg` belongs to no message and is there for the sweep. Each file holds its own name, so
  // none is empty.
  for (const name of ['1.mp4', '1.mp4-cover.jpg', '2.ogg', 'left.jpg'])
    await files.write(`${outbox}/${name}`, name);
  const writtenAt = new Date();
  // Written past the repository, straight into its tables, as an earlier start would have left
  // them. Without a failure both count as waiting, so the next opening sends them.
  await new SupportChatLocalStore(new AccountDatabase(database, accountIdOf(person))).addPending(first.id, [
    {
      clientMessageId: '1',
      attachment: {
        mediaType: 'VIDEO',
        path: `${outbox}/1.mp4`,
        thumbnailPath: `${outbox}/1.mp4-cover.jpg`,
        durationSeconds: 3,
      },
      writtenAt,
    },
    {
      clientMessageId: '2',
      attachment: { mediaType: 'AUDIO', path: `${outbox}/2.ogg`, durationSeconds: 2 },
      isOriginal: true,
      writtenAt,
    },
  ]);
  const { repository, shown } = await openChat(person, database);
  // Sorted because a video is sent beside the queue and may arrive before or after the voice.
  await vi.waitFor(() =>
    expect(shown.chat?.messages.map(({ type }) => type).sort()).toEqual(['AUDIO', 'VIDEO']),
  );
  // The sweep is started without being awaited, after the waiting messages were taken up, hence
  // the polling.
  await vi.waitFor(async () => expect(await files.size(`${outbox}/left.jpg`)).toBeUndefined());
  await repository.close();
  vi.restoreAllMocks();
});

test('a picture that is made smaller while its customer signs out leaves nothing behind', async () => {
  const person = technicians[6] as (typeof technicians)[number];
  let adopt = (_: { path: string }) => {};
  const adoptPicture = vi.fn(() => new Promise<{ path: string }>((resolve) => (adopt = resolve)));
  const database = openMemoryDatabase(conversationDefinition);
  const { repository, id } = await openChat(person, database, adoptPicture);
  await repository.send(id, { media: { type: 'IMAGE', file: new File(['a photo'], 'a.jpg') } });
  await vi.waitFor(() => expect(adoptPicture).toHaveBeenCalled());
  await repository.close();
  await removeSupportChatOf(accountIdOf(person), { database, files });
  // Made only after the account's data was removed, and outside its folder, so the removal can't
  // have caught it. The interrupted preparation has to clear it away itself when it resumes.
  await files.write('smaller.jpg', 'a smaller photo');
  adopt({ path: 'smaller.jpg' });
  await vi.waitFor(async () => expect(await files.size('smaller.jpg')).toBeUndefined());
  await vi.waitFor(async () =>
    expect(await files.list(`support-chat/${accountIdOf(person)}/outbox`)).toEqual([]),
  );
});

test('an answer sounds once and counts as read as far as it was fetched', async () => {
  const [, person] = people;
  const { answer, readThrough } = world.demo.use(supportChat).actions;
  const accountId = accountIdOf(person);
  const { repository, id } = await openChat(person);
  sounds.playIncomingMessage.mockClear();
  answer(accountId, '你好');
  answer(accountId, '请说');
  // Nothing was fetched yet, so the lower of 2 and 0 is taken and the backend isn't told anything.
  // Otherwise answers that this device has never had would count as read.
  expect(await repository.markRead(id, 2)).toBe(0);
  expect(await repository.sync(id)).toBe(true);
  expect(await repository.sync(id)).toBe(false);
  // Both answers came in one page and are passed on together, which makes one sound for two
  // messages.
  await vi.waitFor(() => expect(sounds.playIncomingMessage).toHaveBeenCalledOnce());
  expect(await repository.markRead(id, 2)).toBe(2);
  expect(readThrough(accountId)).toBe(2);
  expect(await repository.summary()).toMatchObject({ unreadCount: 0, lastMessagePreview: '请说' });
  await repository.close();
});

test('a phone without any room left shows a picture all the same', async () => {
  const { repository, api } = await connect(people[0]);
  // Spied on the very object that the endpoint hands to the repository. Keeping the file fails for
  // want of room, and the picture then has to come from `file`, straight into memory. As both
  // calls are mocked, the made-up conversation and message ids never reach the backend.
  vi.spyOn(api, 'download').mockRejectedValue(new DOMException('', 'QuotaExceededError'));
  vi.spyOn(api, 'file').mockResolvedValue(new TextEncoder().encode('a picture'));
  const message = { id: 'm', type: 'IMAGE' } as SupportMessage;
  const picture = await repository.mediaPicture('chat', message, { thumbnail: false });
  expect(await picture?.text()).toBe('a picture');
  await repository.close();
});
