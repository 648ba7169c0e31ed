/*
 * Runs an `Outbox` against an in-memory database, with a faked clock and a mocked transfer. Each
 * test adds messages, moves the clock, then compares what the stored chat shows with the tries the
 * mock recorded. The database, the stores and the outbox are rebuilt for each test, and the mocks
 * are reset. Because pauses pass only when a test advances the clock, a promise that depends on a
 * timer or a held transfer must not be awaited before that has been released.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException, SessionExpiredException } from '#api/client/errors.ts';
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import { AccountDatabase } from '#core/chat/account-database.ts';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { ConversationStore } from './conversation-store.ts';
import { MessageStore } from './message-store.ts';
import { Outbox, type Transfer } from './outbox.ts';
import { OutboxStore, type OutgoingJob, type OutgoingMessage } from './outbox-store.ts';
import { UnsentCopy, unsentKeyOf } from './unsent-copy.ts';

/**
 * The status decides what becomes of a message: 502 leads to another try, 403 ends them, and with
 * 409 the code decides.
 */
const refusal = (status: number, code = 'REFUSED') =>
  new ApiException(status, { code, message: `refused: ${code}`, requestId: '' });
/**
 * The content equals the client message id, so the same word identifies a message in `sent()` and
 * in `shown()`. There is no payload, so the outbox takes even a file for ready and skips
 * `prepare`.
 */
const outgoing = (clientMessageId: string, conversationId = 'c', type = 'TEXT'): OutgoingMessage => ({
  clientMessageId,
  conversationId,
  type,
  content: clientMessageId,
});

const transfer = vi.fn<Transfer>();
const prepare = vi.fn();
const onRefused = vi.fn();
let account: AccountDatabase;
let outbox: Outbox;
let jobs: OutboxStore;
let messages: MessageStore;
let sequence: number;

/**
 * Numbers messages in the order in which they arrive, not in which they were written. The
 * backend's id differs from the local one: `1` becomes `m 1`.
 */
const delivered = async ({
  client_message_id,
  conversation_id,
  content,
  message_type,
}: OutgoingJob): Promise<ConversationMessageModel> => ({
  id: `m ${client_message_id}`,
  conversationId: conversation_id,
  sender: { id: 'me', displayName: '我', isWorker: false },
  type: message_type,
  content,
  clientMessageId: client_message_id,
  sequence: ++sequence,
  createdAt: new Date(),
  deliveryState: 'sent',
});
/** It ends when one of the returned functions is called. */
function delayNextTransfer() {
  // These do nothing until the transfer has begun and put its own resolve and reject in their
  // place. Whoever calls one earlier leaves the transfer hanging, so advance the clock first and
  // call them on the returned object.
  const end = { arrive() {}, fail(_: Error) {} };
  transfer.mockImplementationOnce(async (job) => {
    await new Promise<void>((resolve, reject) => Object.assign(end, { arrive: resolve, fail: reject }));
    return delivered(job);
  });
  return end;
}
/**
 * Lists tries, not arrivals: a message is in it from the moment its transfer starts, and once more
 * for each further try.
 */
const sent = () => transfer.mock.calls.map(([{ client_message_id }]) => client_message_id).join();
const shown = async (conversationId = 'c') =>
  (await messages.messages(conversationId, 50, 0)).map(
    ({ content, deliveryState }: ConversationMessageModel) => `${content} ${deliveryState}`,
  );

beforeEach(async () => {
  const database = openMemoryDatabase(conversationDefinition);
  account = new AccountDatabase(database, 'me');
  messages = new MessageStore(account);
  jobs = new OutboxStore(account);
  // One query runs to its end while the timers are still real, so nothing it sets going depends on
  // a clock that only tests move.
  await jobs.readyOutgoingJobs();
  vi.useFakeTimers();
  sequence = 0;
  // The reset also drops one-time answers that an earlier test queued but did not use up.
  transfer.mockReset().mockImplementation(delivered);
  prepare.mockReset();
  onRefused.mockReset();
  outbox = new Outbox({ jobs, messages, prepare, transfer, onSent() {}, onRefused });
});
afterEach(() => {
  // Closing comes first, while the faked `clearTimeout` that belongs to the pending timer is still
  // in place.
  outbox.close();
  vi.useRealTimers();
});

test('what can’t be sent now is tried again after longer and longer pauses, and nothing overtakes it', async () => {
  transfer.mockRejectedValue(new ApiConnectionException()).mockRejectedValueOnce(refusal(502));
  await outbox.add(outgoing('1'));
  await outbox.add(outgoing('2'));
  await outbox.add(outgoing('elsewhere', 'other'));
  // The tries fall at 0, 1, 3, 7 and 15 seconds. The sixth would come at 31, so 16.5 lies well
  // between two of them.
  await vi.advanceTimersByTimeAsync(16_500);
  // After 1, 2, 4 and 8 seconds.
  expect(sent().replaceAll('elsewhere', '').match(/1/g)).toHaveLength(5);
  expect(sent()).not.toContain('2');
  expect(await shown()).toEqual(['1 queued', '2 queued']);
  transfer.mockImplementation(delivered);
  // The network comes back in the middle of a try that fails all the same, and more is written.
  const slow = delayNextTransfer();
  // The clock reaches 32.5 seconds, past the try due at 31, which is now held open.
  await vi.advanceTimersByTimeAsync(16_000);
  // Not awaited yet: it ends with a drain, and the one that is running waits for the held
  // transfer. The failure below comes after the recovery was counted, so its pause is 0 instead of
  // 16 seconds or more.
  const hurried = outbox.hurry();
  await outbox.add(outgoing('3'));
  slow.fail(new ApiConnectionException());
  await hurried;
  await vi.advanceTimersByTimeAsync(1000);
  expect(await shown()).toEqual(['1 sent', '2 sent', '3 sent']);
  expect(await shown('other')).toEqual(['elsewhere sent']);
});

test('what only the network was missing for goes at once when that is back, and nothing else does', async () => {
  transfer.mockImplementation(async ({ conversation_id }) => {
    throw conversation_id === 'c' ? new ApiConnectionException() : refusal(502);
  });
  await outbox.add(outgoing('1'), outgoing('elsewhere', 'other'));
  await vi.advanceTimersByTimeAsync(16_500);
  transfer.mockImplementation(delivered);
  // Both have their next try at 31 seconds. Only the failure without any answer was stored as
  // lacking the network; a 502 is an answer, so that message keeps its pause.
  await outbox.hurry();
  expect([await shown(), await shown('other')]).toEqual([['1 sent'], ['elsewhere queued']]);
});

test.each([
  [refusal(403), 'refused: REFUSED'],
  [
    refusal(409, 'VERIFIED_PHONE_REQUIRED'),
    '发送消息前，请在“我的—设置—账号与安全—账号绑定”绑定并验证手机号',
  ],
  [new Error('The file is gone'), '消息发送失败，请稍后重试'],
  // Whoever reads it has signed in again.
  [new SessionExpiredException(), '消息发送失败，请稍后重试'],
])('%s ends the tries and says why; the next message goes out', async (error, failureMessage) => {
  transfer.mockRejectedValueOnce(error);
  await outbox.add(outgoing('1'));
  await outbox.add(outgoing('2'));
  await vi.advanceTimersByTimeAsync(0);
  expect((await messages.messages('c', 5, 0)).find(({ content }) => content === '1')).toMatchObject({
    deliveryState: 'failed',
    failureMessage,
  });
  expect(await shown()).toEqual(['1 failed', '2 sent']);
  // The first try fails in passing and the second for good. Only the second may report a refusal,
  // so the total rises from one to two.
  transfer.mockRejectedValueOnce(new ApiConnectionException()).mockRejectedValueOnce(error);
  await outbox.add(outgoing('1'));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(onRefused.mock.calls, 'once for each try that somebody made').toMatchObject([
    [{ content: '1' }],
    [{ content: '1' }],
  ]);
  // Adding the same client message id again revives the failed message. It arrives second and gets
  // sequence 2, after the other one with 1.
  await outbox.add(outgoing('1'));
  await vi.advanceTimersByTimeAsync(0);
  expect(await shown()).toEqual(['2 sent', '1 sent']);
});

test.each([
  ['VIDEO', 'uploading'],
  ['IMAGE', 'sending'],
  ['AUDIO', 'sending'],
])(
  'a file (%s) holds up nobody but those behind it, and its conversation can be cleared meanwhile',
  async (type, state) => {
    const file = delayNextTransfer();
    await outbox.add(outgoing('file', 'c', type));
    await outbox.add(outgoing('behind it'));
    await outbox.add(outgoing('elsewhere', 'other'));
    await vi.advanceTimersByTimeAsync(0);
    expect([await shown(), await shown('other')]).toEqual([
      [`file ${state}`, 'behind it queued'],
      ['elsewhere sent'],
    ]);
    // The held transfer isn't ended by this. Its job is gone, though, so the late answer must not
    // bring the message back, and `behind it` is never tried.
    await new ConversationStore(account).clearConversation('c');
    await outbox.add(outgoing('new'));
    await vi.advanceTimersByTimeAsync(0);
    expect(await shown()).toEqual(['new sent']);
    file.arrive();
    await vi.advanceTimersByTimeAsync(0);
    expect([await shown(), sent()]).toEqual([['new sent'], 'file,elsewhere,new']);
  },
);

test('what waits its turn is deleted, what is just being sent stays, and what has arrived meanwhile goes as well', async () => {
  const slow = delayNextTransfer();
  await outbox.add(outgoing('1'), outgoing('2', 'other'));
  await vi.advanceTimersByTimeAsync(0);
  const remove = (id: string, conversationId = 'c') => messages.removeMessage(conversationId, `local:${id}`);
  // The drain sends texts one after another, so this one waits even though its conversation is
  // free. The drain may already hold its job, but finds it gone when it marks it as under way, and
  // skips the transfer.
  await remove('2', 'other');
  await expect(remove('1')).rejects.toThrow('消息正在发送，请稍后再删除');
  slow.arrive();
  await vi.advanceTimersByTimeAsync(0);
  expect([await shown(), await shown('other'), sent()]).toEqual([['1 sent'], [], '1']);
  // The local id still finds the message after the backend's has taken its place.
  await remove('1');
  expect(await shown()).toEqual([]);
});

test('a picture that waits for one of another chat can be deleted', async () => {
  // `isOriginal` makes the outbox call `prepare`, which here swaps in the finished file. Both
  // pictures are prepared at once but share one lane, where the second stays queued and so can be
  // deleted.
  prepare.mockImplementation((id) => jobs.replaceMedia(id, { type: 'IMAGE', path: `${id}.jpg` }));
  const slow = delayNextTransfer();
  const picture = (id: string) => ({ ...outgoing(id, id, 'IMAGE'), payload: { isOriginal: true } });
  await outbox.add(picture('1'), picture('2'));
  await vi.advanceTimersByTimeAsync(0);
  await messages.removeMessage('2', 'local:2');
  slow.arrive();
  await vi.advanceTimersByTimeAsync(0);
  expect([await shown('1'), sent()]).toEqual([['1 sent'], '1']);
});

test('a video that the album fetches from far away holds up nobody for long', async () => {
  let fetched = () => {};
  prepare.mockReturnValueOnce(new Promise<void>((resolve) => (fetched = resolve)));
  await outbox.add({ ...outgoing('from a cloud', 'c', 'VIDEO'), payload: { isOriginal: true } });
  await outbox.add(outgoing('到楼下了'), outgoing('elsewhere', 'other', 'VIDEO'));
  // A file enters its lane only when it is ready, so the other video passes at once. The text in
  // the same conversation has to wait until the 5 seconds of patience are over.
  await vi.advanceTimersByTimeAsync(2_000);
  expect(sent()).toBe('elsewhere');
  await vi.advanceTimersByTimeAsync(3_000);
  expect(sent()).toBe('elsewhere,到楼下了');
  fetched();
  await vi.advanceTimersByTimeAsync(0);
  expect(await shown()).toEqual(['到楼下了 sent', 'from a cloud sent']);
});

test('a slow video arrives, though the network comes and goes all the time', async () => {
  transfer.mockImplementation(async (job, signal) => {
    await new Promise((resolve, reject) => {
      setTimeout(resolve, 100_000);
      signal.addEventListener('abort', () => reject(new ApiConnectionException()));
    });
    return delivered(job);
  });
  await outbox.add(outgoing('video', 'c', 'VIDEO'));
  // The network returns every 5 seconds for 300 seconds. A try is ended only after 2 to the power
  // of its attempt count in seconds, so 64 are too few for a transfer of 100, and 128 are enough.
  for (let times = 0; times < 60; times += 1) {
    await vi.advanceTimersByTimeAsync(5000);
    void outbox.resend();
  }
  expect(await shown()).toEqual(['video sent']);
});

test('what has arrived is never shown as failed, though it could not be stored', async () => {
  const storing = vi.spyOn(messages, 'saveSent').mockRejectedValueOnce(new Error('The disk is full'));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await outbox.add(outgoing('1'));
  await vi.advanceTimersByTimeAsync(0);
  expect([storing.mock.calls.length, await shown()]).toEqual([1, ['1 sending']]);
  // The failed store postpones the next drain by 30 seconds. The outbox has kept the backend's
  // answer meanwhile and only stores it, so the transfer is called just once.
  await vi.advanceTimersByTimeAsync(30_000);
  expect([await shown(), sent()]).toEqual([['1 sent'], '1']);
});

test('what waits to be sent outlives a database that is lost', async () => {
  const storage = memorySecureStorage();
  transfer.mockRejectedValue(new ApiConnectionException());
  const copy = new UnsentCopy(storage, 'me', jobs);
  await outbox.add(outgoing('1'));
  await outbox.add({ ...outgoing('2'), type: 'ORDER', payload: { orderId: 'o1' } });
  copy.renew();
  await vi.advanceTimersByTimeAsync(0);
  // A new, empty database for the same account, because the copy is kept under a key made from the
  // account id.
  const anew = new OutboxStore(new AccountDatabase(openMemoryDatabase(conversationDefinition), 'me'));
  vi.useRealTimers();
  await new UnsentCopy(storage, 'me', anew).restore();
  expect(await anew.all()).toEqual(await jobs.all());
});

test('what is deleted before a slow phone has read the second copy stays away', async () => {
  const storage = memorySecureStorage();
  transfer.mockRejectedValue(new ApiConnectionException());
  const write = (text: string) => outbox.add(outgoing(text));
  await write('1');
  await write('2');
  new UnsentCopy(storage, 'me', jobs).renew();
  await vi.advanceTimersByTimeAsync(0);
  // The original `read` is kept for the wrapper and for the last check, which then needs no clock.
  const { read } = storage;
  storage.read = async (key) => {
    const stored = await read(key);
    await new Promise((resolve) => setTimeout(resolve, 100));
    return stored;
  };
  const copy = new UnsentCopy(storage, 'me', jobs);
  // Awaiting this here would hang, since the slow read ends only when the clock is advanced. The
  // deletion and the renewal thus fall between the start of the read and its result, which still
  // contains the deleted message.
  const restored = copy.restore();
  await messages.removeMessage('c', 'local:2');
  copy.renew();
  await vi.advanceTimersByTimeAsync(100);
  await restored;
  expect(await shown()).toEqual(['1 queued']);
  await vi.advanceTimersByTimeAsync(0);
  expect(await read(unsentKeyOf('me'))).not.toContain('"2"');
});
