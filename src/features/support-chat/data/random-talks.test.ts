import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { SessionExpiredException } from '#api/client/errors.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { SupportChatApi } from '#api/support-chat-api.ts';
import type { SupportAttachment } from '#api/support-chat-models.ts';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { hasRightFiles, mediaTools, PhoneFiles, typeOf } from '#core/chat/testing/phone-files.ts';
import { type Circumstances, PhoneLife } from '#core/chat/testing/phone-life.ts';
import { actAtRandom, seedsOf } from '#core/chat/testing/random-deeds.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { randomNumbers } from '#runtime/async/testing/random-numbers.ts';
import type { SupportChatSnapshot } from '../domain/support-chat-repository.ts';
import { removeSupportChatOf } from './open-support-chat.ts';
import { RemoteSupportChatRepository } from './remote-support-chat-repository.ts';

/*
 * Somebody writes to the staff, sends pictures, videos and voices, deletes what still waits, leaves the chat and comes
 * back, over a network that loses requests and answers, on a slow phone whose app is killed at any moment, and whose
 * session ends here or elsewhere. In the end all that the app has taken must have arrived once, and no other file be left.
 */

const seeds = seedsOf(200);
const steps = 12;
const conversationId = 'chat';
const pageSize = 5;

/** A backend in memory: the messages of one customer and the staff. */
class Backend {
  readonly posts: { id: string; sequence: number; clientMessageId?: string }[] = [];
  /** What came with a message, by its client message id. */
  readonly files = new Map<string, readonly string[]>();
  #read = 0;

  post(senderType: string, clientMessageId?: string) {
    const known = this.posts.find((post) => clientMessageId && post.clientMessageId === clientMessageId);
    if (known) return known;
    const sequence = this.posts.length + 1;
    const post = {
      id: `m${sequence}`,
      sequence,
      senderType,
      type: typeOf(clientMessageId ?? ''),
      content: '',
      createdAt: new Date().toISOString(),
      ...(clientMessageId && { clientMessageId }),
    };
    this.posts.push(post);
    return post;
  }

  markRead(sequence: number) {
    this.#read = Math.max(this.#read, sequence);
  }

  describe = () => ({
    id: conversationId,
    status: 'WAITING',
    latestSequence: this.posts.length,
    customerReadSequence: this.#read,
    unreadCount: 0,
  });
}

const database = openMemoryDatabase(conversationDefinition);

class Customer {
  readonly name = 'customer';
  /** By client message id, in the order of writing. */
  readonly written: string[] = [];
  /** The app has said that it has them. Of the others nobody knows, since it was killed before. */
  readonly taken = new Set<string>();
  /** Deleted, or gone with a sign-out or before it was whole. It may have been on its way. */
  readonly gone = new Set<string>();
  /** What shouldn't have happened. */
  readonly faults: string[] = [];
  /** One that couldn't be sent is passed by, and comes later than it was written. */
  wasPassedBy = false;
  /** The app was killed after a sign-out: nobody removes the file of a message that was just being written then. */
  mayLeaveFiles = false;
  app!: RemoteSupportChatRepository;
  readonly #accountId: string;
  readonly #backend: Backend;
  readonly #circumstances: Circumstances;
  readonly #files = new PhoneFiles();
  /** No request for them may begin any more. */
  readonly #withdrawn = new Set<string>();
  /** What couldn't be sent at once. */
  readonly #failures = new Set<string>();
  #life!: PhoneLife;
  #hasSessionEnded = false;
  /** Between two sessions. */
  #isAway = false;
  #isSigningOut = false;
  #hasSignedOut = false;
  #polling?: ReturnType<typeof setInterval> | undefined;

  constructor(accountId: string, backend: Backend, circumstances: Circumstances) {
    this.#accountId = accountId;
    this.#backend = backend;
    this.#circumstances = circumstances;
    this.#life = new PhoneLife(circumstances);
    this.#signIn();
  }

  /** The app is killed and started again. */
  restart() {
    this.stop();
    for (const id of this.written) if (!this.#files.isWhole(id)) this.gone.add(id);
    this.mayLeaveFiles ||= this.#hasSignedOut;
    this.#life = new PhoneLife(this.#circumstances);
    // The next start goes on with a sign-out.
    if (this.#isSigningOut) void this.#clear(this.#life).then(() => this.#signIn());
    else this.#signIn();
  }

  stop() {
    this.leave();
    this.#life.end();
  }

  #signIn() {
    this.#hasSessionEnded = false;
    this.#isAway = false;
    const files = this.#files.during(this.#life);
    this.app = new RemoteSupportChatRepository({
      accountId: this.#accountId,
      api: this.#api(),
      database: this.#life.database(database),
      files,
      ...mediaTools(files),
      sounds: { playIncomingMessage() {}, vibrateIncomingMessage() {}, playMessageSent() {} },
      sayUnsent() {},
      isForeground: () => true,
      claimAlert: async () => true,
    });
    this.app.sendLeft().catch(() => {});
  }

  #api() {
    const backend = this.#backend;
    const request = <Parts extends readonly unknown[], T>(operation: (...parts: Parts) => T | Promise<T>) =>
      this.#life.overNetwork((...parts: Parts) => {
        if (this.#hasSessionEnded) throw new SessionExpiredException();
        return operation(...parts);
      });
    const post = request(async (id: string, paths: readonly string[]) => {
      const files = await Promise.all(paths.map(this.#files.stored.read));
      if (files.includes(undefined)) throw new Error(`A file of ${id} is missing`);
      backend.files.set(id, await Promise.all(files.map((file) => file?.text() ?? '')));
      return backend.post('CUSTOMER', id);
    });
    const send = async (id: string, paths: readonly string[] = []) => {
      if (this.#withdrawn.has(id)) this.faults.push(`${id} was sent after it had been removed`);
      try {
        return await post(id, paths);
      } catch (error) {
        this.wasPassedBy ||= this.#failures.has(id) || typeOf(id) !== 'TEXT';
        this.#failures.add(id);
        throw error;
      }
    };
    return {
      open: request(backend.describe),
      messages: request((_: string, after: number) => ({
        conversation: backend.describe(),
        items: backend.posts.slice(after, after + pageSize),
        hasMore: backend.posts.length > after + pageSize,
      })),
      markRead: request((_: string, sequence: number) => backend.markRead(sequence)),
      sendText: (_: string, id: string) => send(id),
      sendMedia: (_: string, id: string, { path, thumbnailPath }: SupportAttachment) =>
        send(id, thumbnailPath ? [path, thumbnailPath] : [path]),
    } as unknown as SignedIn<SupportChatApi>;
  }

  /** They are signed out by another phone, and sign in again. */
  returnToSession = () =>
    this.#changeSession(async (life) => {
      this.#hasSessionEnded = true;
      this.wasPassedBy = true;
      await life.delay();
      await life.unlessOver(() => this.app.close());
      await life.delay();
    });

  signOut = () =>
    this.#changeSession(async (life) => {
      this.#isSigningOut = true;
      await life.unlessOver(() => this.app.close());
      await this.#clear(life);
    });

  async #clear(life: PhoneLife) {
    const written = [...this.written];
    for (const id of written) this.gone.add(id);
    await removeSupportChatOf(this.#accountId, {
      database: life.database(database),
      files: this.#files.during(life),
    });
    this.#isSigningOut = false;
    this.#hasSignedOut = true;
    for (const id of written) this.#withdrawn.add(id);
  }

  async #changeSession(change: (life: PhoneLife) => Promise<void>) {
    if (this.#isAway) return;
    this.leave();
    this.#isAway = true;
    const life = this.#life;
    await change(life);
    if (life === this.#life) this.#signIn();
  }

  /** Opens the page of the chat, which asks for news. */
  enter() {
    const { app } = this;
    this.leave();
    app.open().catch(() => {});
    this.#polling = setInterval(() => app.sync(conversationId).catch(() => {}), 3000);
  }

  leave() {
    clearInterval(this.#polling);
  }

  /** Several at once come from the album. */
  async write(...types: readonly string[]) {
    const { app } = this;
    const ids = types.map((type, index) => `${this.written.length + index + 1} ${type}`);
    this.written.push(...ids);
    const drafts = ids.map((id) =>
      typeOf(id) === 'TEXT' ? { text: id } : { media: this.#files.choose(id) },
    );
    // Nobody can write in a chat that hasn't opened yet.
    if ((await app.storedConversationId()) === undefined) await app.open();
    const newId = vi.spyOn(crypto, 'randomUUID');
    for (const id of ids) newId.mockReturnValueOnce(id as ReturnType<typeof crypto.randomUUID>);
    await app.send(conversationId, ...drafts);
    for (const id of ids) this.taken.add(id);
  }

  /** Gives up one that has failed or is still being made ready. An earlier try may have arrived all the same. */
  async discard() {
    const { app } = this;
    const { pending = [] } = (await this.look()) ?? {};
    const unsent = pending.filter(({ failure, isOriginal }) => failure !== undefined || isOriginal);
    const chosen = unsent[Math.floor(this.#circumstances.random() * unsent.length)];
    if (!chosen || app !== this.app) return;
    this.gone.add(chosen.clientMessageId);
    await app.discard(chosen.clientMessageId);
    this.#withdrawn.add(chosen.clientMessageId);
  }

  async retry() {
    const { app } = this;
    const { pending = [] } = (await this.look()) ?? {};
    for (const { clientMessageId, failure, lacksNetwork } of pending) {
      if (failure === undefined) continue;
      this.wasPassedBy ||= !lacksNetwork;
      await app.retry(clientMessageId);
    }
  }

  /** What the chat shows; nothing while this phone knows of none. */
  async look(): Promise<SupportChatSnapshot | undefined> {
    const { app } = this;
    if ((await app.storedConversationId()) === undefined) return undefined;
    return new Promise((resolve, reject) => {
      const stop = app.watchChat(conversationId, 1000)((chat) => {
        resolve(chat);
        queueMicrotask(() => stop());
      }, reject);
    });
  }

  /** Those in the folder of the account. */
  async keptFiles() {
    const folder = `support-chat/${this.#accountId}/`;
    const { list } = this.#files.stored;
    const lists = await Promise.all(['outbox', 'messages'].map((name) => list(folder + name)));
    return lists.flat().map(({ path }) => path.replace(folder, ''));
  }
}

beforeAll(async () => {
  await database.selectFrom('support_outbox').select('position').execute();
  vi.useFakeTimers({ now: new Date('2027-01-01T08:00:00Z') });
});
afterEach(() => vi.useRealTimers());

test(`in ${seeds.length} random talks with the staff nothing is lost, repeated or left behind`, async () => {
  for (const seed of seeds) await talk(seed);
}, 300_000);

async function talk(seed: number) {
  const random = randomNumbers(seed);
  const backend = new Backend();
  let isBad = false;
  const customer = new Customer(`seed-${seed}`, backend, { random, isBad: () => isBad });
  await customer.app.open();
  isBad = true;
  const done = await actAtRandom(
    [customer],
    {
      write: [3, () => customer.write('TEXT')],
      'send pictures': [2, () => customer.write('IMAGE', 'IMAGE')],
      'send a video': [1, () => customer.write('VIDEO')],
      'send a voice': [1, () => customer.write('AUDIO')],
      answer: [1, () => backend.post('ADMIN')],
      kill: [2, () => customer.restart()],
      discard: [1, () => customer.discard()],
      retry: [1, () => customer.retry()],
      enter: [1, () => customer.enter()],
      leave: [1, () => customer.leave()],
      'be signed out elsewhere': [1, () => customer.returnToSession()],
      'sign out': [1, () => customer.signOut()],
      wait: [4, () => vi.advanceTimersByTimeAsync(random() * 5000)],
    },
    { steps, random },
  );
  const story = `seed ${seed}: ${done}`;
  await vi.advanceTimersByTimeAsync(30_000);

  isBad = false;
  customer.leave();
  // There is a network again, and nobody looks at the chat.
  customer.app.sendLeft().catch(() => {});
  await vi.advanceTimersByTimeAsync(300_000);
  await customer.retry();
  await vi.advanceTimersByTimeAsync(100_000);
  await customer.app.open();
  await customer.app.sync(conversationId);
  const chat = (await customer.look()) as SupportChatSnapshot;
  expectAllArrived(customer, backend, chat, story);

  for (const { clientMessageId } of chat.pending) await customer.app.discard(clientMessageId);
  const { mayLeaveFiles } = customer;
  customer.restart();
  await customer.app.open();
  await vi.advanceTimersByTimeAsync(10_000);
  const ofMessages = chat.messages.flatMap(({ id }) =>
    ['file', 'thumbnail'].map((kind) => `messages/${conversationId}-${id}-${kind}`),
  );
  const kept = (await customer.keptFiles()).filter((path) => !mayLeaveFiles || path.startsWith('outbox'));
  expect(ofMessages, story).toEqual(expect.arrayContaining(kept));

  isBad = true;
  customer.write('IMAGE', 'VIDEO', 'AUDIO').catch(() => {});
  await vi.advanceTimersByTimeAsync(random() * 3000);
  void customer.signOut();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await customer.keptFiles(), `${story}, and signed out at last`).toEqual([]);
  customer.stop();
  vi.clearAllTimers();
}

function expectAllArrived(
  { written, taken, gone, faults, wasPassedBy }: Customer,
  { posts, files }: Backend,
  { messages, pending }: SupportChatSnapshot,
  story: string,
) {
  const unsent = pending.filter(({ clientMessageId }) => !gone.has(clientMessageId));
  expect([...unsent, ...faults], story).toEqual([]);
  const arrived = posts.flatMap(({ clientMessageId }) => clientMessageId ?? []);
  const inOrder = (ids: readonly string[]) => {
    const wanted = ids.filter((id) => !gone.has(id));
    return wasPassedBy ? wanted.sort() : wanted.filter((id) => typeOf(id) !== 'VIDEO');
  };
  const expected = written.filter((id) => taken.has(id) || arrived.includes(id));
  expect(inOrder(arrived), story).toEqual(inOrder(expected));
  const wrong = [...files].filter(([id, contents]) => !hasRightFiles(id, contents));
  expect(wrong, story).toEqual([]);

  // What a sign-out has removed stays away.
  const first = messages[0]?.sequence ?? Number.POSITIVE_INFINITY;
  const ids = posts.filter(({ sequence }) => sequence >= first).map(({ id }) => id);
  expect(
    messages.map(({ id }) => id),
    story,
  ).toEqual(ids);
}
