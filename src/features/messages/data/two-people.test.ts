import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { ApiException } from '#api/client/errors.ts';
import type { ConversationsApi } from '#api/conversations-api.ts';
import type {
  ConversationEventModel,
  ConversationMessageModel,
  ConversationModel,
} from '#api/conversations-models.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { ConversationDatabase } from '#core/chat/account-database.ts';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { PhoneLife } from '#core/chat/testing/phone-life.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { memoryFiles } from '#platform/files/index.ts';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { randomNumbers } from '#runtime/async/testing/random-numbers.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { RemoteConversationRepository } from './remote-conversation-repository.ts';

/*
 * Two people write each other, one of them on two phones, over a network that loses requests, answers and events, delays
 * them and lets them overtake each other, with apps that are killed at any moment. In the end all must have the same
 * messages, but for those that were removed from a phone.
 */

const runs = 1000;
const steps = 10;
const conversationId = 'chat';
const refusal = { code: 'REFUSED', message: '暂时无法发送', requestId: '' };

/** A backend in memory: the log of one conversation. */
class Backend {
  readonly log: ConversationEventModel[] = [];
  readonly messages = new Map<string, ConversationMessageModel>();
  readonly read = new Map<string, number>();
  readonly onEvent = new Broadcast<ConversationEventModel>();

  record(event: Partial<ConversationEventModel> & { readonly type: string }) {
    const sequence = this.log.length + 1;
    const entry = { conversationId, sequence, ...event } as ConversationEventModel;
    this.log.push(entry);
    this.onEvent.emit(entry);
  }

  post(senderId: string, clientMessageId: string, content: string): ConversationMessageModel {
    const key = `${senderId}:${clientMessageId}`;
    const known = this.messages.get(key);
    if (known) return known;
    const message: ConversationMessageModel = {
      id: `m${this.messages.size + 1}`,
      conversationId,
      sender: { id: senderId, displayName: senderId, isWorker: false },
      type: 'TEXT',
      content,
      clientMessageId,
      sequence: this.log.length + 1,
      createdAt: new Date(),
      deliveryState: 'sent',
    };
    this.messages.set(key, message);
    this.record({ type: 'MESSAGE_CREATED', message });
    return message;
  }

  markRead(accountId: string, through: number) {
    if (through <= (this.read.get(accountId) ?? 0)) return;
    this.read.set(accountId, through);
    this.record({
      type: 'READ_UPDATED',
      actorAccountId: accountId,
      payload: { lastReadSequence: through },
    });
  }

  unreadOf(accountId: string) {
    const read = this.read.get(accountId) ?? 0;
    return [...this.messages.values()].filter(
      ({ sender, sequence }) => sender?.id !== accountId && sequence > read,
    ).length;
  }

  describe(accountId: string): ConversationModel {
    const last = [...this.messages.values()].at(-1);
    return {
      id: conversationId,
      counterpart: { id: 'the other', displayName: '', isWorker: false },
      lastMessage: last && { preview: last.content, createdAt: last.createdAt },
      unreadCount: this.unreadOf(accountId),
      latestSequence: this.log.length,
      lastReadSequence: this.read.get(accountId) ?? 0,
      updatedAt: new Date(),
    };
  }
}

/** A phone with the app on it, which may be killed and started again. What is stored stays. */
class Phone {
  readonly name: string;
  readonly accountId: string;
  /** What was written here, in its order. */
  readonly written: string[] = [];
  /** The app has said that it has them. Of the others nobody knows, since it was killed before. */
  readonly taken = new Set<string>();
  /** Whatever was refused comes later than it was written, or is sent again by hand. */
  wasRefused = false;
  /** Was removed here and must stay away. */
  readonly removed = new Set<string>();
  /** Was on its way when the chat was cleared here: nobody can say whether it is among the rest. */
  readonly uncertain = new Set<string>();
  app!: RemoteConversationRepository;
  readonly #backend: Backend;
  readonly #database: ConversationDatabase;
  readonly #random: () => number;
  readonly #isBad: () => boolean;
  readonly #storage = memorySecureStorage();
  #end = () => {};

  constructor(
    name: string,
    backend: Backend,
    database: ConversationDatabase,
    random: () => number,
    isBad: () => boolean,
  ) {
    this.name = name;
    this.accountId = name.toLowerCase();
    this.#backend = backend;
    this.#database = database;
    this.#random = random;
    this.#isBad = isBad;
    this.start();
  }

  start() {
    this.#end();
    const life = new PhoneLife({ random: this.#random, isBad: this.#isBad });
    const { overNetwork } = life;
    const { accountId } = this;
    const backend = this.#backend;
    const api = {
      list: overNetwork(() => ({
        items: [backend.describe(accountId)],
        suppressedConversationIds: [],
        page: 1,
        pageSize: 20,
        total: 1,
      })),
      syncEvents: overNetwork((_: string, after: number) => {
        const items = backend.log.slice(after, after + 5);
        return {
          items,
          cursorSequence: after + items.length,
          latestSequence: backend.log.length,
          hasMore: after + items.length < backend.log.length,
        };
      }),
      acknowledgeEvents: overNetwork(() => undefined),
      markRead: overNetwork((_: string, through: number) => backend.markRead(accountId, through)),
      send: overNetwork((_: string, id: string, content: string) => {
        if (this.#isBad() && this.#random() < 0.05) {
          this.wasRefused = true;
          throw new ApiException(403, refusal);
        }
        const message = backend.post(accountId, id, content);
        // An answer may leave the message's place open.
        return this.#random() < 0.2 ? { ...message, sequence: 0 } : message;
      }),
    } as unknown as SignedIn<ConversationsApi>;

    const client = { connect: () => connections.emit(), disconnect() {} };
    const connections = new Broadcast();
    const events = new Broadcast<ConversationEventModel>();
    const stop = backend.onEvent.listen(async (event) => {
      if (this.#isBad() && this.#random() < 0.4) return;
      await life.delay();
      if (!life.isOver) events.emit(event);
    });
    this.#end = () => {
      life.end();
      stop();
    };
    this.app = new RemoteConversationRepository({
      accountId,
      api,
      database: life.database(this.#database),
      files: memoryFiles(),
      secureStorage: { ...this.#storage, write: life.slowly(this.#storage.write) },
      events: { ...client, events, connections } as never,
      orderEvents: {
        connect() {},
        disconnect() {},
        changes: new Broadcast(),
        ready: new Broadcast(),
      } as never,
      sounds: { playIncomingMessage() {}, vibrateIncomingMessage() {}, playMessageSent() {} },
      sayUnsent() {},
      images: undefined as never,
      adoptPicture: async () => ({ path: '' }),
      describeVideo: undefined as never,
      sendLargeVideo: undefined as never,
      onNetwork: () => () => {},
      isForeground: () => true,
      claimAlert: async () => true,
    });
    void this.app.list().catch(() => {});
  }

  stop() {
    this.#end();
  }

  /** Its client message id is the text itself. */
  async write(text: string) {
    if (!this.written.includes(text)) this.written.push(text);
    await this.app.send(conversationId, text, text);
    this.taken.add(text);
  }

  read() {
    this.app.fetchNew(conversationId).catch(() => {});
    return this.app.markRead(conversationId).catch(() => {});
  }

  /** Whatever else is done meanwhile, such as writing, must be there afterwards. */
  async clear() {
    const isSame = await this.#lookAtChat();
    const shown = await this.shown();
    if (!isSame()) return;
    for (const { content } of this.#backend.messages.values()) this.uncertain.add(content);
    for (const text of this.written) this.uncertain.add(text);
    await this.app.clearConversation(conversationId);
    for (const text of shown) this.removed.add(text);
  }

  async removeNewest() {
    const isSame = await this.#lookAtChat();
    const { items } = await this.app.messages(conversationId);
    const newest = items.filter(({ deliveryState }) => deliveryState === 'sent').at(-1);
    if (!newest || !isSame()) return;
    await this.app.deleteMessage(conversationId, newest.id);
    this.removed.add(newest.content);
  }

  /** Takes a moment, in which the app may be killed. */
  async #lookAtChat() {
    const { app } = this;
    await new Promise((resolve) => setTimeout(resolve, 20));
    return () => app === this.app;
  }

  async shown() {
    const { items } = await this.app.messages(conversationId);
    return items.map(
      ({ content, deliveryState }) => `${content}${deliveryState === 'sent' ? '' : ` ${deliveryState}`}`,
    );
  }
}

/** By phone. `A` is another one of the person who has `a`. */
const databases: Readonly<Record<string, ConversationDatabase>> = {
  a: openMemoryDatabase(conversationDefinition),
  b: openMemoryDatabase(conversationDefinition),
  A: openMemoryDatabase(conversationDefinition),
};
beforeAll(async () => {
  for (const database of Object.values(databases)) {
    await database.selectFrom('cached_messages').select('position').execute();
  }
  vi.useFakeTimers({ now: new Date('2027-01-01T08:00:00Z') });
});
afterEach(() => vi.useRealTimers());

test(`${runs} random chats over a bad network, with apps that are killed, lose and repeat nothing`, async () => {
  for (let seed = 1; seed <= runs; seed += 1) {
    const random = randomNumbers(seed);
    const backend = new Backend();
    let isBad = true;
    const phones = Object.entries(databases).map(
      ([name, database]) => new Phone(`${name}${seed}`, backend, database, random, () => isBad),
    );
    const done: string[] = [];
    for (let step = 0; step < steps; step += 1) {
      const phone = phones[Math.floor(random() * phones.length)] as Phone;
      const deed = random();
      if (deed < 0.5) {
        const text = `${phone.name} ${phone.written.length + 1}`;
        done.push(`write ${text}`);
        void phone.write(text);
      } else if (deed < 0.65) {
        done.push(`kill ${phone.name}`);
        phone.start();
      } else if (deed < 0.75) {
        done.push(`read ${phone.name}`);
        void phone.read();
      } else if (deed < 0.79) {
        done.push(`clear ${phone.name}`);
        void phone.clear();
      } else if (deed < 0.84) {
        done.push(`remove ${phone.name}`);
        void phone.removeNewest();
      } else {
        done.push('wait');
        await vi.advanceTimersByTimeAsync(random() * 5000);
      }
      for (let turns = Math.floor(random() * 30); turns > 0; turns -= 1) await undefined;
    }

    isBad = false;
    for (const { app } of phones) void app.reconnect();
    await vi.advanceTimersByTimeAsync(300_000);
    const story = `seed ${seed}: ${done.join(', ')}`;
    for (const phone of phones) {
      for (const text of (await phone.shown()).filter((text) => text.endsWith(' failed'))) {
        await phone.write(text.replace(' failed', ''));
      }
    }
    await vi.advanceTimersByTimeAsync(10_000);
    const all = [...backend.messages.values()].map(({ content }) => content);
    for (const phone of phones) {
      const { name, accountId, written, taken, wasRefused, removed, uncertain, app } = phone;
      const context = `${story}; on ${name}`;
      const shown = await phone.shown();
      const mayLack = (text: string) => removed.has(text) || (uncertain.has(text) && !shown.includes(text));
      expect(shown, context).toEqual(all.filter((text) => !mayLack(text)));

      const own = all.filter((text) => text.startsWith(name) && !uncertain.has(text));
      const expected = written.filter(
        (text) => (taken.has(text) && !uncertain.has(text)) || own.includes(text),
      );
      const inOrder = (texts: string[]) => (wasRefused ? texts.sort() : texts);
      expect(inOrder(own), context).toEqual(inOrder(expected));

      if (shown.length === 0) continue;
      const [chat] = await app.cachedConversations();
      expect(chat?.lastMessage?.preview, context).toBe(shown.at(-1));
      if (shown.length === all.length) expect(chat?.unreadCount, context).toBe(backend.unreadOf(accountId));
    }
    for (const phone of phones) phone.stop();
    vi.clearAllTimers();
  }
}, 300_000);
