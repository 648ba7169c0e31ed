import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { SessionExpiredException } from '#api/client/errors.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { JsonObject } from '#api/json/index.ts';
import type { SupportChatApi } from '#api/support-chat-api.ts';
import type { SupportAttachment } from '#api/support-chat-models.ts';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { PhoneLife } from '#core/chat/testing/phone-life.ts';
import type { ChosenMedia } from '#core/media/chosen-media.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { type Files, memoryFiles } from '#platform/files/index.ts';
import { randomNumbers } from '#runtime/async/testing/random-numbers.ts';
import type { SupportChatSnapshot } from '../domain/support-chat-repository.ts';
import { removeSupportChatOf } from './open-support-chat.ts';
import { RemoteSupportChatRepository } from './remote-support-chat-repository.ts';

/*
 * Somebody writes to the staff, sends pictures, videos and voices, deletes what still waits, leaves the chat and comes
 * back, over a network that loses requests and answers, on a slow phone whose app is killed at any moment, and whose
 * session ends here or elsewhere. In the end all that the app has taken must have arrived once, and no other file be left.
 */

const runs = 200;
const steps = 12;
const conversationId = 'chat';
const pageSize = 5;

interface Post extends JsonObject {
  readonly id: string;
  readonly sequence: number;
  readonly senderType: string;
  readonly clientMessageId?: string;
  readonly content: string;
}

/** A backend in memory: the messages of one customer and the staff. */
class Backend {
  readonly posts: Post[] = [];
  /** What came with them, by their ids. */
  readonly files = new Map<string, readonly File[]>();
  #read = 0;

  post(
    senderType: string,
    type: string,
    content: string,
    clientMessageId?: string,
    files: File[] = [],
  ): Post {
    const known = this.posts.find((post) => clientMessageId && post.clientMessageId === clientMessageId);
    if (known) return known;
    const sequence = this.posts.length + 1;
    const createdAt = new Date().toISOString();
    const post = {
      id: `m${sequence}`,
      sequence,
      senderType,
      type,
      content,
      createdAt,
      ...(clientMessageId && { clientMessageId }),
    };
    this.posts.push(post);
    this.files.set(post.id, files);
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

interface Written {
  /** The client message id, the text, and what its files say. */
  readonly name: string;
  /** The app has said that it has it. Of the others nobody knows, since it was killed before. */
  isTaken?: boolean;
  /** Its file has been copied. Until then it is lost if the app is killed, though not if the session ends. */
  isWhole?: boolean;
  /** Was deleted, or is gone with a sign-out: it may have been on its way. */
  isGone?: boolean;
  /** From now on no request may begin. */
  mustStay?: boolean;
}

const database = openMemoryDatabase(conversationDefinition);

class Customer {
  readonly accountId: string;
  readonly written = new Map<string, Written>();
  /** What shouldn't have happened. */
  readonly faults: string[] = [];
  /** One that couldn't be sent is passed by, and comes later than it was written. */
  wasPassedBy = false;
  app!: RemoteSupportChatRepository;
  readonly files = memoryFiles();
  readonly #backend: Backend;
  readonly #random: () => number;
  /** What couldn't be sent at once. */
  readonly #failures = new Set<string>();
  readonly #isBad: () => boolean;
  #life!: PhoneLife;
  #hasSessionEnded = false;
  /** Between two sessions. */
  #isAway = false;
  #isSigningOut = false;
  #polling?: ReturnType<typeof setInterval> | undefined;

  constructor(accountId: string, backend: Backend, random: () => number, isBad: () => boolean) {
    this.accountId = accountId;
    this.#backend = backend;
    this.#random = random;
    this.#isBad = isBad;
    this.#life = new PhoneLife({ random, isBad });
    this.signIn();
  }

  /** The app is killed and started again. */
  restart() {
    this.stop();
    for (const message of this.written.values()) {
      if (message.isWhole === false) message.isGone = true;
    }
    this.#life = new PhoneLife({ random: this.#random, isBad: this.#isBad });
    // The next start goes on with a sign-out.
    if (this.#isSigningOut) void this.#clear(this.#life).then(() => this.signIn());
    else this.signIn();
  }

  stop() {
    this.leave();
    this.#life.end();
  }

  signIn() {
    this.#hasSessionEnded = false;
    this.#isAway = false;
    const life = this.#life;
    this.app = new RemoteSupportChatRepository({
      accountId: this.accountId,
      api: this.#api(),
      database: life.database(database),
      files: life.files(this.#watched(this.files)),
      adoptPicture: async (picture) => {
        const path = this.files.temporary('jpg');
        await this.#phone().write(path, new File(['smaller ', picture], 'smaller.jpg'));
        return { path };
      },
      describeVideo: async ({ file }) => {
        const thumbnailPath = this.files.temporary('jpg');
        await this.#phone().write(thumbnailPath, new File(['cover of ', file], 'cover.jpg'));
        return { durationSeconds: 3, thumbnailPath };
      },
      sounds: { playIncomingMessage() {}, vibrateIncomingMessage() {}, playMessageSent() {} },
      sayUnsent() {},
      isForeground: () => true,
      claimAlert: async () => true,
    });
    this.app.sendLeft().catch(() => {});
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
      const forget = () => {
        for (const message of this.written.values()) message.isGone = true;
      };
      forget();
      await life.unlessOver(() => this.app.close());
      forget();
      await this.#clear(life);
    });

  async #clear(life: PhoneLife) {
    const gone = [...this.written.values()];
    await removeSupportChatOf(this.accountId, {
      database: life.database(database),
      files: life.files(this.files),
    });
    this.#isSigningOut = false;
    for (const message of gone) message.mustStay = true;
  }

  async #changeSession(change: (life: PhoneLife) => Promise<void>) {
    if (this.#isAway) return;
    const life = this.#life;
    this.leave();
    this.#isAway = true;
    await change(life);
    if (life === this.#life) this.signIn();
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
  async write(...types: readonly ('TEXT' | ChosenMedia['type'])[]) {
    const drafts = types.map((type) => {
      const name = `${type} ${this.written.size + 1}`;
      const message: Written = { name };
      this.written.set(name, message);
      if (type === 'TEXT') return { clientMessageId: name, text: name };
      message.isWhole = false;
      const file = new File([name], `${name}.${type}`);
      if (type !== 'AUDIO') return { clientMessageId: name, media: { type, file } };
      const path = `recorded/${name}`;
      void this.files.write(path, file);
      return { clientMessageId: name, media: { type, file, path, durationSeconds: 2 } };
    });
    const { app } = this;
    // Nobody can write in a chat that hasn't opened yet.
    if ((await app.storedConversationId()) === undefined) await app.open();
    await app.send(conversationId, ...drafts);
    for (const { clientMessageId } of drafts) this.#find(clientMessageId).isTaken = true;
  }

  async discard(random: () => number) {
    const { app } = this;
    const { pending = [] } = (await this.look()) ?? {};
    const unsent = pending.filter(({ failure, isOriginal }) => failure !== undefined || isOriginal);
    const chosen = unsent[Math.floor(random() * unsent.length)];
    if (!chosen || app !== this.app) return;
    const message = this.#find(chosen.clientMessageId);
    message.isGone = true;
    await app.discard(message.name);
    message.mustStay = true;
  }

  async retry() {
    const { app } = this;
    const { pending = [] } = (await this.look()) ?? {};
    for (const { clientMessageId, failure } of pending) {
      if (failure === undefined) continue;
      this.wasPassedBy ||= !failure.includes('网络');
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
    const folder = `support-chat/${this.accountId}/`;
    const lists = await Promise.all(['outbox', 'messages'].map((name) => this.files.list(folder + name)));
    return lists.flat().map(({ path }) => path.replace(folder, ''));
  }

  #find(name: string) {
    return this.written.get(name) as Written;
  }

  #phone = () => this.#life.files(this.files);

  /** Notes down what is whole in the folder of the account. */
  #watched(files: Files): Files {
    const note = (name: string) => {
      const message = this.written.get(name);
      if (message) message.isWhole = true;
    };
    return {
      ...files,
      async write(path, content) {
        await files.write(path, content);
        if (content instanceof File) note(content.name.replace(/\.\w+$/, ''));
      },
      async move(from, to) {
        await files.move(from, to);
        note(from.replace('recorded/', ''));
      },
    };
  }

  #api() {
    const backend = this.#backend;
    const request = <Parts extends readonly unknown[], T>(operation: (...parts: Parts) => T | Promise<T>) =>
      this.#life.overNetwork(async (...parts: Parts) => {
        if (this.#hasSessionEnded) throw new SessionExpiredException();
        return operation(...parts);
      });
    const sending = <Content>(operation: (id: string, content: Content) => Post | Promise<Post>) => {
      const carryOut = request(operation);
      return async (_: string, id: string, content: Content) => {
        if (this.#find(id).mustStay) this.faults.push(`${id} was sent after it had been removed`);
        try {
          return await carryOut(id, content);
        } catch (error) {
          this.wasPassedBy ||= this.#failures.has(id) || !id.startsWith('TEXT');
          this.#failures.add(id);
          throw error;
        }
      };
    };
    return {
      open: request(backend.describe),
      messages: request((_: string, after: number) => ({
        conversation: backend.describe(),
        items: backend.posts.slice(after, after + pageSize),
        hasMore: backend.posts.length > after + pageSize,
      })),
      markRead: request((_: string, sequence: number) => backend.markRead(sequence)),
      sendText: sending((id, text: string) => backend.post('CUSTOMER', 'TEXT', text, id)),
      sendMedia: sending(async (id, { mediaType, path, thumbnailPath }: SupportAttachment) => {
        const paths = [path, ...(mediaType === 'VIDEO' ? [thumbnailPath ?? ''] : [])];
        const held = await Promise.all(paths.map(this.files.read));
        if (held.includes(undefined)) throw new Error(`The file of ${id} is missing`);
        return backend.post('CUSTOMER', mediaType, id, id, held as File[]);
      }),
    } as unknown as SignedIn<SupportChatApi>;
  }
}

beforeAll(async () => {
  await database.selectFrom('support_outbox').select('position').execute();
  vi.useFakeTimers({ now: new Date('2027-01-01T08:00:00Z') });
});
afterEach(() => vi.useRealTimers());

test(`in ${runs} random talks with the staff nothing is lost, repeated or left behind`, async () => {
  for (let seed = 1; seed <= runs; seed += 1) {
    await talk(seed);
    vi.clearAllTimers();
  }
}, 300_000);

async function talk(seed: number) {
  const random = randomNumbers(seed);
  const backend = new Backend();
  let isBad = false;
  const customer = new Customer(`seed-${seed}`, backend, random, () => isBad);
  await customer.app.open();
  isBad = true;

  const deeds = Object.entries({
    write: [3, () => customer.write('TEXT')],
    'send pictures': [2, () => customer.write('IMAGE', 'IMAGE')],
    'send a video': [1, () => customer.write('VIDEO')],
    'send a voice': [1, () => customer.write('AUDIO')],
    'get an answer': [1, () => backend.post('ADMIN', 'TEXT', 'answer')],
    kill: [2, () => customer.restart()],
    delete: [1, () => customer.discard(random)],
    retry: [1, () => customer.retry()],
    enter: [1, () => customer.enter()],
    leave: [1, () => customer.leave()],
    'be signed out elsewhere': [1, () => customer.returnToSession()],
    'sign out': [1, () => customer.signOut()],
    wait: [4, () => vi.advanceTimersByTimeAsync(random() * 5000)],
  } as const).flatMap(([name, [weight, carryOut]]) => Array(weight).fill({ name, carryOut }));
  const done: string[] = [];
  for (let step = 0; step < steps; step += 1) {
    const { name, carryOut } = deeds[Math.floor(random() * deeds.length)];
    done.push(name);
    const doing = Promise.resolve(carryOut()).catch(() => {});
    if (name === 'wait') await doing;
    for (let turns = Math.floor(random() * 30); turns > 0; turns -= 1) await undefined;
  }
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
  const story = `seed ${seed}: ${done.join(', ')}`;
  await expectAllArrived(customer, backend, chat, story);

  for (const { clientMessageId } of chat.pending) await customer.app.discard(clientMessageId);
  customer.restart();
  await customer.app.open();
  await vi.advanceTimersByTimeAsync(10_000);
  const ofMessages = chat.messages.flatMap(({ id }) =>
    ['file', 'thumbnail'].map((kind) => `messages/${conversationId}-${id}-${kind}`),
  );
  expect(ofMessages, story).toEqual(expect.arrayContaining(await customer.keptFiles()));

  isBad = true;
  customer.write('IMAGE', 'VIDEO', 'AUDIO').catch(() => {});
  await vi.advanceTimersByTimeAsync(random() * 3000);
  void customer.signOut();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await customer.keptFiles(), `${story}, and signed out at last`).toEqual([]);
  customer.stop();
}

async function expectAllArrived(
  { written, faults, wasPassedBy }: Customer,
  { posts, files }: Backend,
  { messages, pending }: SupportChatSnapshot,
  story: string,
) {
  const isGone = (name: string) => written.get(name)?.isGone;
  expect(faults, story).toEqual([]);
  expect(
    pending.filter(({ clientMessageId }) => !isGone(clientMessageId)),
    story,
  ).toEqual([]);

  const own = posts.filter(({ senderType }) => senderType === 'CUSTOMER');
  const arrived = own.map(({ content }) => content);
  const expected = [...written.values()].flatMap(({ name, isTaken }) =>
    isTaken || arrived.includes(name) ? name : [],
  );
  const inOrder = (names: readonly string[]) => {
    const wanted = names.filter((name) => !isGone(name));
    return wasPassedBy ? wanted.sort() : wanted.filter((name) => !name.startsWith('VIDEO'));
  };
  expect(inOrder(arrived), story).toEqual(inOrder(expected));
  for (const { id, content } of own) {
    const texts = await Promise.all((files.get(id) ?? []).map((file) => file.text()));
    // If the app was killed over it, a picture may be made smaller again.
    expect(texts.join().replace(/(smaller )+/, 'smaller '), story).toBe(contentOf(content));
  }

  // What a sign-out has removed stays away.
  const first = messages[0]?.sequence ?? Number.POSITIVE_INFINITY;
  const shown = messages.map(({ id }) => id);
  expect(shown, story).toEqual(posts.filter(({ sequence }) => sequence >= first).map(({ id }) => id));
}

function contentOf(name: string) {
  if (name.startsWith('IMAGE')) return `smaller ${name}`;
  if (name.startsWith('VIDEO')) return `${name},cover of ${name}`;
  return name.startsWith('AUDIO') ? name : '';
}
