/*
 * Runs the conversation repository against the demo backend, with its database, files and secure
 * storage held in memory. Tests get their repository from `open`, disturb requests or spy on the
 * api, emit news on plain broadcasts that stand where the sockets would be, and wait until the
 * repository shows the outcome. A restart of the app is played by opening another repository on
 * the database and files of an earlier one. The backend in `world` is shared by the whole run, so
 * messages written by one test are still there for the next, and the order of the tests matters.
 */
import { sql } from 'kysely';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { ApiConnectionException, SessionExpiredException } from '#api/client/errors.ts';
import { ConversationsApi } from '#api/conversations-api.ts';
import type { ConversationEventModel } from '#api/conversations-models.ts';
import { signedInEndpoint } from '#api/deferred-endpoint.ts';
import type { OrderRealtimeChangeModel } from '#api/realtime/order-realtime-change-model.ts';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { conversations } from '#demo/areas/conversations.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { openWorld, type World } from '#demo/testing/open-world.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { files as appFiles, memoryFiles } from '#platform/files/index.ts';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import type { ConversationMessageSnapshot } from '../domain/conversation-repository.ts';
import { type ConversationParts, RemoteConversationRepository } from './remote-conversation-repository.ts';
import { unsentKeyOf } from './unsent-copy.ts';

const [lin, , shen] = people;
let world: World;
beforeAll(async () => {
  world = await openWorld();
  world.demo.control.takeOver();
});
afterAll(() => world.demo.close());

/**
 * Without a second argument each call starts as a new device, with an empty database and no files.
 * The result carries `database` and `files`, so passing it back in as that argument opens the same
 * device again. Secure storage is a parameter of its own and starts empty unless a test hands it
 * over.
 */
async function open(
  person: { readonly phone: string },
  { database, files } = { database: openMemoryDatabase(conversationDefinition), files: memoryFiles() },
  describeVideo: ConversationParts['describeVideo'] = () => Promise.reject(new Error('no')),
  secureStorage = memorySecureStorage(),
) {
  const token = await world.signIn(person);
  // The same object is returned to the test, so a spy set on `api` also catches the calls that the
  // repository makes through the signed-in endpoint.
  const api = world.endpoint(ConversationsApi);
  const client = { connect() {}, disconnect() {} };
  // Nothing is emitted here by itself: a message written in the demo world stays unannounced until
  // a test emits an event or a connection.
  const events = { ...client, events: new Broadcast<ConversationEventModel>(), connections: new Broadcast() };
  const orderEvents = {
    ...client,
    changes: new Broadcast<Partial<OrderRealtimeChangeModel>>(),
    ready: new Broadcast(),
  };
  const network = new Broadcast();
  const playIncomingMessage = vi.fn();
  const repository = new RemoteConversationRepository({
    accountId: accountIdOf(person),
    api: signedInEndpoint(
      async () => api,
      (action) => action(token as never),
    ),
    // Work that no test here expects is refused at once, so a message that took this way by
    // mistake would fail instead of seeming sent.
    adoptPicture: () => Promise.reject(new Error('no')),
    describeVideo,
    sendLargeVideo: () => Promise.reject(new Error('no')),
    images: {} as never,
    database,
    files,
    secureStorage,
    events: events as never,
    orderEvents: orderEvents as never,
    sounds: { playIncomingMessage, vibrateIncomingMessage() {}, playMessageSent() {} },
    sayUnsent() {},
    onFull() {},
    onNetwork: network.listen,
    // `EventSync` alerts to incoming messages only in the foreground, so the sound could never be
    // heard in these tests if this were false.
    isForeground: () => true,
    claimAlert: async () => true,
  });
  return { repository, api, database, files, events, orderEvents, network, playIncomingMessage };
}

test('a chat shows what was written, and what is written now is sent', async () => {
  const { repository } = await open(lin);
  const { items } = await repository.list();
  const chat = items.find(({ counterpart }) => counterpart.id === accountIdOf(shen));
  if (!chat) throw new Error('They have never written each other');
  let shown: ConversationMessageSnapshot | undefined;
  // The watcher keeps the latest snapshot only, and the assertions below poll it. `fail` is
  // declared at the end of the module, which works because test bodies run after the module has
  // been evaluated.
  const stop = repository.watchMessageSnapshots(chat.id)((snapshot) => {
    shown = snapshot;
  }, fail);
  // This waits for the first full snapshot, and holds only while nobody has written in this chat
  // since the world was opened. A test that writes to it must therefore come later.
  await vi.waitFor(() => expect(shown?.messages.at(-1)?.type).toBe('COUPON_GRANT'));

  await repository.send(chat.id, 'c_1', '我到楼下了');
  await vi.waitFor(() =>
    expect(shown?.messages.at(-1)).toMatchObject({ content: '我到楼下了', deliveryState: 'sent' }),
  );
  // The backend's count has to match the shown total. If the local row stayed beside the message
  // that came back for it, the total would be one too high.
  expect(world.demo.use(conversations).actions.messagesOf(accountIdOf(lin), accountIdOf(shen))).toHaveLength(
    shown?.total ?? 0,
  );
  const inList = async () => (await repository.cachedConversations()).find(({ id }) => id === chat.id);
  // Sending a message doesn't count as reading: the two unread ones stay until `markRead`.
  expect(await inList()).toMatchObject({ unreadCount: 2, lastMessage: { preview: '我到楼下了' } });
  await repository.markRead(chat.id);
  expect(await inList()).toMatchObject({ unreadCount: 0 });
  stop();
  await repository.close();
});

// The first entry is used three times: in the title, to choose the signal, and as the text of the
// message, which lets the end of the test recognise it.
test.each([
  ['told of it', 'GET /account/conversations/*/events'],
  ['connected again', 'GET /account/conversations'],
] as const)('whoever is %s gets a message, although the first request was lost', async (cause, request) => {
  const { repository, events } = await open(lin);
  const { items } = await repository.list();
  const chat = items.find(({ counterpart }) => counterpart.id === accountIdOf(shen));
  if (!chat) throw new Error('They have never written each other');
  // The log is brought up to date before the disturbance is set, so this fetch can't use it up and
  // the message written next is real news.
  await repository.fetchNew(chat.id);
  const { write, messagesOf } = world.demo.use(conversations).actions;
  write(accountIdOf(shen), accountIdOf(lin), cause);
  // The sequence has to be that of the new message. `EventSync` asks for nothing when its cursor
  // has already reached the sequence it is told of, as it would have with 0.
  const { sequence = 0 } = messagesOf(accountIdOf(shen), accountIdOf(lin)).at(-1) ?? {};
  world.demo.control.disturb(request, { lose: 'request' });
  if (cause === 'told of it') events.events.emit({ conversationId: chat.id, sequence } as never);
  else events.connections.emit(undefined);
  const newest = async () => (await repository.messages(chat.id)).items.at(-1)?.content;
  // The lost request is made up for after a real delay, which may exceed the one second that
  // `waitFor` allows by default.
  await vi.waitFor(async () => expect(await newest()).toBe(cause), { timeout: 4000 });
  await repository.close();
});

test('news are asked for as long as the backend doesn’t answer', async () => {
  const { repository, api, events } = await open(lin);
  const [chat] = (await repository.list()).items;
  await repository.fetchNew(chat?.id ?? '');
  const failing = vi.spyOn(api, 'syncEvents').mockRejectedValue(new ApiConnectionException());
  // Only `setTimeout` is replaced, and only after the chat has been fetched, so the setup runs in
  // real time and just the waits between attempts are skipped.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  // No cursor can reach this sequence, so the chat counts as behind however often it is asked
  // about.
  events.events.emit({ conversationId: chat?.id, sequence: Number.MAX_SAFE_INTEGER } as never);
  // An hour goes by first, so that the waits between attempts have settled before anything is
  // counted.
  await vi.advanceTimersByTimeAsync(3_600_000);
  const asked = failing.mock.calls.length;
  await vi.advanceTimersByTimeAsync(320_000);
  // Ten requests in 320 seconds make one every 32 seconds on average. More would mean that the
  // attempts come too fast, fewer that they slow down further or stop.
  expect(failing.mock.calls.length - asked).toBe(10);
  vi.useRealTimers();
  await repository.close();
});

test('a message is heard once, also when a quiet request has brought it before anybody told of it', async () => {
  const { repository, events, playIncomingMessage } = await open(lin);
  const { items } = await repository.list();
  const chat = items.find(({ counterpart }) => counterpart.id === accountIdOf(shen));
  if (!chat) throw new Error('They have never written each other');
  const { write, messagesOf } = world.demo.use(conversations).actions;
  write(accountIdOf(shen), accountIdOf(lin), '您好，今晚有空吗');
  const message = messagesOf(accountIdOf(shen), accountIdOf(lin)).at(-1);
  // This pull isn't live, so the message is stored without an alert and without being noted as
  // announced. The event that follows can still ring for it.
  await repository.fetchNew(chat.id);
  expect(playIncomingMessage).not.toHaveBeenCalled();
  const event = { conversationId: chat.id, sequence: message?.sequence, type: 'MESSAGE_CREATED', message };
  // The message is stored by now, so only the announced sequence decides. Were it 7, the first
  // event would pass as 7 > 0 and note 7; the second fails 7 > 7 and stays silent.
  for (let time = 0; time < 2; time += 1) events.events.emit(event as never);
  await vi.waitFor(() => expect(playIncomingMessage).toHaveBeenCalled());
  // The first sound may come before the second event has been dealt with. Another fetch gives it
  // time to ring wrongly before the calls are counted.
  await repository.fetchNew(chat.id);
  expect(playIncomingMessage).toHaveBeenCalledTimes(1);
  await repository.close();
});

test('a damaged database is made anew, and what waited in it is sent all the same', async () => {
  const { repository, database } = await open(lin);
  const { items } = await repository.list();
  const [chat] = items;
  if (!chat) throw new Error('There is no chat');
  // With its request lost, the message never reaches the backend and exists on this device alone.
  // A new database can't get it back by asking for the chat again.
  world.demo.control.disturb('POST /account/conversations/*/messages', { lose: 'request' });
  await repository.send(chat.id, 'c_2', '门禁是 1203');
  await vi.waitFor(async () =>
    expect((await repository.messages(chat.id)).items.at(-1)).toMatchObject({ deliveryState: 'queued' }),
  );
  // A table now seems to lie where there is nothing.
  await sql`pragma writable_schema = on`.execute(database);
  // The schema entry now points to a page far beyond the end of this small database, so reading
  // the table fails as it would with a damaged file.
  await sql`update sqlite_schema set rootpage = 9999 where name = 'cached_messages'`.execute(database);
  // SQLite keeps the parsed schema of an open connection. A changed version makes it read the
  // schema again; without this the old root page would stay in use and nothing would fail.
  await sql`pragma schema_version = 99`.execute(database);
  // The read that meets the damage isn't rescued itself: it rejects, and the repair shows only in
  // later reads.
  await expect(repository.messages(chat.id)).rejects.toThrow();
  await vi.waitFor(async () => {
    // Reads may fail or come back incomplete while the database is rebuilt, so both checks are
    // repeated together until the chats are back and the waiting message has gone out.
    expect((await repository.cachedConversations()).length).toBeGreaterThanOrEqual(items.length);
    expect((await repository.messages(chat.id)).items.at(-1)).toMatchObject({
      content: '门禁是 1203',
      deliveryState: 'sent',
    });
  });
  await repository.close();
});

test('what was written after the sign-in had ended elsewhere can still be lost', async () => {
  const { repository, api } = await open(lin);
  const [{ id = '' } = {}] = (await repository.list()).items;
  expect(await repository.hasUnsent()).toBe(false);
  // Only the first attempt is refused. An ended session makes the message `failed`, whereas a lost
  // connection leaves it `queued` for another try.
  vi.spyOn(api, 'send').mockRejectedValueOnce(new SessionExpiredException());
  await repository.send(id, 'c_8', '我到楼下了');
  const newest = async () => (await repository.messages(id)).items.at(-1);
  await vi.waitFor(async () => expect(await newest()).toMatchObject({ deliveryState: 'failed' }));
  // A failed message still counts as unsent, since nobody but this device has it.
  expect(await repository.hasUnsent()).toBe(true);
  await repository.close();
});

/** A video is chosen in the first chat; `describe` stands for what takes a while then. */
async function chooseVideo(describe: () => Promise<{ durationSeconds: number; thumbnailPath: string }>) {
  const opened = await open(lin, undefined, describe);
  const [{ id = '' } = {}] = (await opened.repository.list()).items;
  // The upload is refused as well as watched, so a video that gets this far can never arrive in
  // the shared world.
  const send = vi.spyOn(opened.api, 'sendVideo').mockRejectedValue(new Error('It goes out'));
  const file = new File(['a video'], 'clip.mp4');
  await opened.repository.sendMedia(id, [{ clientMessageId: 'c_9', type: 'VIDEO', file }]);
  return { ...opened, id, send };
}

test('whoever deletes a chat while a video is made ready for it ends that', async () => {
  // A placeholder until `describing` is called, which swaps in the resolver of its promise.
  // Calling `describe` before that would do nothing, hence the wait for `describing` below.
  let describe = (_: { durationSeconds: number; thumbnailPath: string }) => {};
  const describing = vi.fn(
    () => new Promise<Parameters<typeof describe>[0]>((resolve) => (describe = resolve)),
  );
  const { repository, files, database, id, send } = await chooseVideo(describing);
  await vi.waitFor(() => expect(describing).toHaveBeenCalled());
  expect(await repository.hasUnsent()).toBe(true);
  await repository.clearConversation(id);
  // The cover must exist before the description names it. Otherwise the work could end over a
  // missing file, and the test would pass without the deletion having stopped anything.
  await files.write('cover.jpg', 'a cover');
  describe({ durationSeconds: 3, thumbnailPath: 'cover.jpg' });
  const folder = `conversation-outbox/${accountIdOf(lin)}`;
  // The description arrives after the chat was cleared, so what is still running has to notice
  // that and leave neither a file in the outbox nor a row for it.
  await vi.waitFor(async () => {
    expect(await files.list(folder)).toEqual([]);
    expect(await database.selectFrom('cached_conversation_media').selectAll().execute()).toEqual([]);
  });
  expect((await repository.cachedConversations()).map((chat) => chat.id)).not.toContain(id);
  expect(send).not.toHaveBeenCalled();
  await repository.close();
});

test.each(['a message', 'a whole chat'])(
  'whoever deletes %s before it was sent finds it gone, though there is a network again, or the app is killed at once',
  async (what) => {
    // Both repositories get this one storage, because the copy of unsent messages in it outlives a
    // killed app just as the database does.
    const storage = memorySecureStorage();
    const first = await open(lin, undefined, undefined, storage);
    const [{ id = '' } = {}] = (await first.repository.list()).items;
    const text = `不去了，${what}`;
    const isWaiting = async (repository: typeof first.repository) =>
      (await repository.messages(id)).items.some(({ content }) => content === text);
    const send = vi.spyOn(first.api, 'send').mockRejectedValue(new ApiConnectionException());
    const message = await first.repository.send(id, crypto.randomUUID(), text);
    // From here on the text lies in the database and in secure storage. Deleting before the copy
    // is written would leave the harder case untested, where both have to go.
    await vi.waitFor(async () => expect(await storage.read(unsentKeyOf(accountIdOf(lin)))).toContain(text));
    const { write } = storage;
    // Every later write of the copy takes 300 ms, so the deletion is still under way when the
    // network returns and the next start begins.
    storage.write = async (...entry) => {
      await new Promise((resolve) => setTimeout(resolve, 300));
      return write(...entry);
    };
    // This forgets the attempts made so far but keeps the rejection, so any call counted below was
    // made after the deletion.
    send.mockClear();
    // The deletion is deliberately not awaited: the network signal has to meet it halfway.
    if (what === 'a message') void first.repository.deleteMessage(id, message.id);
    else void first.repository.clearConversation(id);
    first.network.emit();
    await vi.waitFor(async () => expect(await isWaiting(first.repository)).toBe(false));
    expect(send).not.toHaveBeenCalled();
    // The first repository isn't closed, as a killed app gets no chance to finish. The second one
    // starts on whatever lies in the database and the storage at this moment.
    const second = await open(lin, first, undefined, storage);
    await second.repository.list();
    // Half a second outlasts the delayed write of 300 ms, so a message brought back late from the
    // old copy would be seen.
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(await isWaiting(second.repository)).toBe(false);
    send.mockRestore();
    for (const { repository } of [first, second]) await repository.close();
  },
);

test('what the app was killed over is sent by its next start, unless it dies of that again', async () => {
  // A description that never settles leaves the video in the state in which a killed app would
  // leave it.
  const hanging = vi.fn(() => new Promise<never>(() => {}));
  const first = await chooseVideo(hanging);
  const { id, files, repository } = first;
  // The first repository is asked throughout. It reads the database that all of them share, so it
  // also shows what the later starts have done.
  const newest = async () => (await repository.messages(id)).items.at(-1);
  await vi.waitFor(() => expect(hanging).toHaveBeenCalled());
  const second = await open(lin, first, hanging);
  await vi.waitFor(() => expect(hanging).toHaveBeenCalledTimes(2));
  expect(await newest()).toMatchObject({ type: 'VIDEO', deliveryState: 'uploading' });
  // Two starts have hung on this video by now, so the third gives it up and doesn't describe it
  // again. That is why the count goes from 2 to just 3 after the retry below.
  const third = await open(lin, first, hanging);
  const failed = { deliveryState: 'failed', failureMessage: '视频没有发出，请重试' };
  await vi.waitFor(async () => expect(await newest()).toMatchObject(failed));

  const failedMessage = await newest();
  if (!failedMessage) throw new Error('It is gone');
  await third.repository.sendMediaAgain(failedMessage);
  await vi.waitFor(() => expect(hanging).toHaveBeenCalledTimes(3));
  // With the local file gone there is nothing left to send, so the next start asks for the video
  // to be chosen again instead of offering a retry.
  await files.remove(failedMessage.localMediaPath ?? '');
  await open(lin, first, hanging);
  const lost = { deliveryState: 'failed', failureMessage: '视频没有发出，请重新选择' };
  await vi.waitFor(async () => expect(await newest()).toMatchObject(lost));
  for (const opened of [first, second, third]) await opened.repository.close();
});

test('a full phone says so, and a video that had no room is sent once there is some', async () => {
  const files = memoryFiles();
  // Every write fails until `mockRestore`, which has to come before the retry. `sendMedia` still
  // resolves, and the lack of room shows on the message itself.
  const write = vi.spyOn(files, 'write').mockRejectedValue(new DOMException('', 'QuotaExceededError'));
  const phone = { database: openMemoryDatabase(conversationDefinition), files };
  // It needn't finish: being called at all proves that the video has got past the step that had no
  // room.
  const describeVideo = vi.fn(() => new Promise<never>(() => {}));
  const { repository } = await open(lin, phone, describeVideo);
  const [{ id = '' } = {}] = (await repository.list()).items;
  const file = new File(['a video'], 'clip.mp4');
  await repository.sendMedia(id, [{ clientMessageId: crypto.randomUUID(), type: 'VIDEO', file }]);
  const newest = async () => (await repository.messages(id)).items.at(-1);
  const failureMessage = '存储空间不足，请清理手机空间后重试';
  await vi.waitFor(async () => expect(await newest()).toMatchObject({ failureMessage }));
  write.mockRestore();
  await repository.sendMediaAgain((await newest()) as never);
  await vi.waitFor(() => expect(describeVideo).toHaveBeenCalled());
  await repository.close();
});

test.each(['until there is a network again', 'for as long as a picture may take'])(
  'a video on a dead connection holds up what was written after it only %s',
  async (end) => {
    const files = memoryFiles();
    // Code that reads through the app's own `files` has to find the clip and the cover too, and
    // they exist only in this test's memory.
    vi.spyOn(appFiles, 'read').mockImplementation(files.read);
    const { repository, network } = await open(
      lin,
      { database: openMemoryDatabase(conversationDefinition), files },
      async () => {
        await files.write('cover.jpg', 'a cover');
        return { durationSeconds: 3, thumbnailPath: 'cover.jpg' };
      },
    );
    const [{ id = '' } = {}] = (await repository.list()).items;
    const upload = 'POST /account/conversations/*/messages/video';
    const uploads = () => world.demo.control.requests(upload).length;
    // The world keeps its record of requests from one case to the next, so uploads are counted
    // from here.
    const before = uploads();
    // Ten minutes is far more than the 90 seconds that pass below, so the upload can't get through
    // just by waiting out its delay.
    world.demo.control.disturb(upload, { delayMs: 600_000 });
    // Both are replaced before anything is sent, so that the limits on the upload run on the fake
    // clock and can also be cancelled there.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const file = new File(['a video'], 'clip.mp4', { type: 'video/mp4' });
    const clientMessageId = crypto.randomUUID();
    await repository.sendMedia(id, [{ clientMessageId, type: 'VIDEO', file }]);
    await repository.send(id, crypto.randomUUID(), '到楼下了');
    await vi.waitFor(() => expect(uploads()).toBe(before + 1));
    // A row that waits to be sent has an id made from its client id. The backend may already be
    // receiving the video, so deleting it is refused while the upload runs.
    const deleting = repository.deleteMessage(id, `local:${clientMessageId}`);
    await expect(deleting, 'it may arrive at any moment').rejects.toThrow('消息正在发送，请稍后再删除');
    if (end === 'until there is a network again') network.emit();
    else await vi.advanceTimersByTimeAsync(90_000);
    const newest = async () =>
      (await repository.messages(id)).items.slice(-2).map(({ type, deliveryState }) => [type, deliveryState]);
    // The order matters as much as the states: the text was written second and mustn't overtake
    // the video.
    const sent = [
      ['VIDEO', 'sent'],
      ['TEXT', 'sent'],
    ];
    // With fake timers on, `waitFor` moves the clock forward at each check, so a wait before the
    // next attempt passes as well.
    await vi.waitFor(async () => expect(await newest()).toEqual(sent), { timeout: 4000 });
    await repository.close();
    vi.useRealTimers();
    // The spy on `appFiles` sits on a module that all tests share and would otherwise reach into
    // the next one.
    vi.restoreAllMocks();
  },
);

test('whoever has taken an order stands among the chats', async () => {
  const { repository, orderEvents } = await open(lin);
  const before = (await repository.list()).items.map(({ counterpart }) => counterpart.id);
  // Only somebody without a chat will do, since an existing one would satisfy the check at the end
  // before anything had happened.
  const taker = people.find((person) => person !== lin && !before.includes(accountIdOf(person)));
  if (!taker) throw new Error('She knows everybody');
  world.demo.use(conversations).actions.write(accountIdOf(taker), accountIdOf(lin), '我已接单');
  // No conversation event is emitted, and the change names no person, so the new chat can only be
  // found by asking the backend after the order was accepted.
  orderEvents.changes.emit({ orderId: 'order', status: 'ACCEPTED' });
  await vi.waitFor(async () =>
    expect((await repository.cachedConversations()).map(({ counterpart }) => counterpart.id)).toContain(
      accountIdOf(taker),
    ),
  );
  await repository.close();
});

test('a message that can’t be read is left out, and those after it arrive', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { repository } = await open(lin);
  const { write, messagesOf } = world.demo.use(conversations).actions;
  // The content is an object where a text is expected. The readable message after it shows that
  // the log moves on past the broken one.
  write(accountIdOf(shen), accountIdOf(lin), { text: '…' } as never);
  write(accountIdOf(shen), accountIdOf(lin), '我在路上了');
  // The id comes from the backend because the chats are never listed here: `fetchNew` has to
  // manage with the id alone.
  const id = messagesOf(accountIdOf(shen), accountIdOf(lin))[0]?.conversationId ?? '';
  await repository.fetchNew(id);
  expect((await repository.messages(id)).items.at(-1)?.content).toBe('我在路上了');
  expect(warn).toHaveBeenCalledWith('Left out of a list:', expect.stringContaining('Expected a text'));
  warn.mockRestore();
  await repository.close();
});

test('after an outage one chat is caught up after another, and an open one waits for none', async () => {
  const { repository, api, events } = await open(lin);
  const { items } = await repository.list();
  const { id = '' } = items.find(({ counterpart }) => counterpart.id === accountIdOf(shen)) ?? {};
  // The original is bound before the spy takes its place; calling `api.syncEvents` from inside the
  // mock would call the mock again.
  const syncEvents = api.syncEvents.bind(api);
  const hanging: string[] = [];
  // The raw api takes the token first, which the signed-in endpoint fills in for its callers. All
  // chats but the open one hang for ever.
  vi.spyOn(api, 'syncEvents').mockImplementation((token, chat, after) => {
    if (chat === id) return syncEvents(token, chat, after);
    hanging.push(chat);
    return new Promise(() => {});
  });
  let shown: ConversationMessageSnapshot | undefined;
  const stop = repository.watchMessageSnapshots(id)((snapshot) => {
    shown = snapshot;
  }, fail);
  const { write } = world.demo.use(conversations).actions;
  for (const { counterpart } of items) write(counterpart.id, accountIdOf(lin), '我出发了');
  events.connections.emit(undefined);
  await vi.waitFor(() => expect(shown?.messages.at(-1)?.content).toBe('我出发了'));
  // All the listed chats have news, yet just one of the others has been asked for: the rest wait
  // behind it. Asked for all at once, each would appear here.
  expect(hanging).toHaveLength(1);

  write(accountIdOf(shen), accountIdOf(lin), '到楼下了');
  // The catching up from the first outage still hangs at this point, and the open chat must get
  // its message regardless.
  events.connections.emit(undefined);
  await vi.waitFor(() => expect(shown?.messages.at(-1)?.content, 'after another outage').toBe('到楼下了'));
  stop();
  vi.restoreAllMocks();
  await repository.close();
});

test('a notification finds its chat, also one that was deleted here or that this device has never heard of', async () => {
  const { repository } = await open(lin);
  const { items } = await repository.list();
  const [chat] = items;
  if (!chat) throw new Error('There is no chat');
  await repository.clearConversation(chat.id);
  expect((await repository.cachedConversations()).map(({ id }) => id)).not.toContain(chat.id);
  // The lookup by id still succeeds although the cached list no longer has the chat.
  expect(await repository.conversation(chat.id)).toMatchObject({ counterpart: chat.counterpart });

  const stranger = people.find(
    (person) => !items.some(({ counterpart }) => counterpart.id === accountIdOf(person)) && person !== lin,
  );
  if (!stranger) throw new Error('She knows everybody');
  const { write, messagesOf } = world.demo.use(conversations).actions;
  // Writing makes the chat in the backend without any event, so this device can learn of it only
  // through the lookup.
  write(accountIdOf(stranger), accountIdOf(lin), '你好');
  const [first] = messagesOf(accountIdOf(stranger), accountIdOf(lin));
  expect(await repository.conversation(first?.conversationId ?? '')).toMatchObject({
    lastMessage: { preview: '你好' },
  });
  // An id that nobody knows gives undefined and doesn't throw.
  expect(await repository.conversation('nobody')).toBeUndefined();
  await repository.close();
});

/**
 * Handed to the watchers as their error callback, so that a watch that breaks fails with its own
 * error as the text.
 */
const fail = (error: unknown) => expect.unreachable(String(error));
