/*
 * Runs random chats between three phones and a backend in memory, on a fake clock, and compares
 * what each phone shows with what the backend has. A Phone drives a real
 * RemoteConversationRepository, whose requests, events and files pass through a PhoneLife that
 * ends when the app is killed. While it acts, it notes which messages must arrive, must stay away
 * or may do either. After the random deeds, chat() repairs the network, reconnects, retries what
 * failed and only then checks those notes. One seeded source of random numbers feeds a whole chat,
 * and the seed is part of each failure's context.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { ApiException, SessionExpiredException } from '#api/client/errors.ts';
import type { ConversationsApi } from '#api/conversations-api.ts';
import type {
  ConversationEventModel,
  ConversationMessageModel,
  ConversationModel,
} from '#api/conversations-models.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { ConversationDatabase } from '#core/chat/account-database.ts';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { hasRightFiles, mediaTools, PhoneFiles, typeOf } from '#core/chat/testing/phone-files.ts';
import { PhoneLife } from '#core/chat/testing/phone-life.ts';
import { actAtRandom, seedsOf } from '#core/chat/testing/random-deeds.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import type { Files } from '#platform/files/index.ts';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { randomNumbers } from '#runtime/async/testing/random-numbers.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { folderOf } from './conversation-media-file-store.ts';
import { RemoteConversationRepository } from './remote-conversation-repository.ts';
import { removeConversationsOf } from './remove-account.ts';

/*
 * Two people write each other, one of them on two phones, over a network that loses requests, answers and events, delays
 * them and lets them overtake each other, with apps that are killed at any moment. In the end all must have the same
 * messages, but for those that were removed from a phone.
 *
 * In every other chat they also send pictures, videos and voices, delete what still waits, and have sessions that end here
 * or elsewhere. Then no file may be missing, and none be left of what has gone.
 */

const seeds = seedsOf(1000);
const steps = 10;
const conversationId = 'chat';
const refusal = { code: 'REFUSED', message: '暂时无法发送', requestId: '' };

/** A backend in memory: the log of one conversation. */
class Backend {
  /**
   * Entries are only appended: the one with sequence n sits at index n - 1, and syncEvents relies
   * on this when it uses a cursor as the start of a slice.
   */
  readonly log: ConversationEventModel[] = [];
  /**
   * The keys join sender and client message id. A Map keeps the order of insertion, so its values
   * are in the order of arrival, which the phones must show in the end.
   */
  readonly messages = new Map<string, ConversationMessageModel>();
  /** What came with a message, by its client message id. */
  readonly files = new Map<string, readonly string[]>();
  /**
   * Kept by account and not by phone, so what is read on one phone counts as read on the person's
   * other one.
   */
  readonly read = new Map<string, number>();
  readonly onEvent = new Broadcast<ConversationEventModel>();

  record(event: Partial<ConversationEventModel> & { readonly type: string }) {
    const sequence = this.log.length + 1;
    const entry = { conversationId, sequence, ...event } as ConversationEventModel;
    this.log.push(entry);
    this.onEvent.emit(entry);
  }

  /**
   * A request that is repeated because its answer was lost gets the first message back and adds no
   * event. Without this, retries would show up as duplicates.
   */
  post(senderId: string, clientMessageId: string, content: string, type = 'TEXT'): ConversationMessageModel {
    const key = `${senderId}:${clientMessageId}`;
    const known = this.messages.get(key);
    if (known) return known;
    const message: ConversationMessageModel = {
      id: `m${this.messages.size + 1}`,
      conversationId,
      sender: { id: senderId, displayName: senderId, isWorker: false },
      type,
      content,
      clientMessageId,
      sequence: this.log.length + 1,
      createdAt: new Date(),
      deliveryState: 'sent',
    };
    this.messages.set(key, message);
    // The message took log.length + 1 as its sequence and record() counts the same way, so nothing
    // may be logged in between. With four entries in the log, both get 5.
    this.record({ type: 'MESSAGE_CREATED', message });
    return message;
  }

  markRead(accountId: string, through: number) {
    // Reading never goes back: after 7, a late request for 5 or a second one for 7 changes nothing
    // and logs nothing.
    if (through <= (this.read.get(accountId) ?? 0)) return;
    this.read.set(accountId, through);
    this.record({
      type: 'READ_UPDATED',
      actorAccountId: accountId,
      payload: { lastReadSequence: through },
    });
  }

  /**
   * Sequences also number the read events, so a difference of sequences would count too many. With
   * a message at 1, its reading at 2 and another message at 3, the reader has one unread message,
   * though 3 - 1 is 2.
   */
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
  /** What was written here, in its order, by its client message id. */
  readonly written: string[] = [];
  /** The app has said that it has them. Of the others nobody knows, since it was killed before. */
  readonly taken = new Set<string>();
  /** Whatever was refused comes later than it was written, or is sent again by hand. */
  wasRefused = false;
  /** Was removed here and must stay away. */
  readonly removed = new Set<string>();
  /** May have been on its way when it was removed here: nobody can say whether it is among the rest. */
  readonly uncertain = new Set<string>();
  /** What should not have happened. */
  readonly faults: string[] = [];
  /** Nobody removes then what was to go. */
  wasKilled = false;
  app!: RemoteConversationRepository;
  readonly #backend: Backend;
  readonly #database: ConversationDatabase;
  readonly #random: () => number;
  readonly #isBad: () => boolean;
  /**
   * Storage and files belong to the phone and outlive a kill, unlike the life and the app, which
   * are replaced.
   */
  readonly #storage = memorySecureStorage();
  readonly #files = new PhoneFiles();
  /**
   * Deleted here while waiting, or written before a sign-out. Sending one of these afterwards in
   * the current session is a fault.
   */
  readonly #withdrawn = new Set<string>();
  #life!: PhoneLife;
  #lifeFiles!: Files;
  #stopEvents = () => {};
  /** The backend accepts requests of this one only. */
  #session?: symbol | undefined;
  /** Between two sessions. */
  #isAway = false;

  constructor(
    name: string,
    backend: Backend,
    database: ConversationDatabase,
    random: () => number,
    isBad: () => boolean,
  ) {
    this.name = name;
    // Phones `a7` and `A7` both get the account `a7`, which makes them two phones of one person.
    // The name keeps its case and so still tells which of them wrote a message.
    this.accountId = name.toLowerCase();
    this.#backend = backend;
    this.#database = database;
    this.#random = random;
    this.#isBad = isBad;
    this.#begin();
  }

  /**
   * Between two sessions a kill is skipped, as #changeSession is still working with the current
   * life and will sign in on it.
   */
  restart() {
    if (this.#isAway) return;
    this.stop();
    this.wasKilled = true;
    // What wasn't whole when the app was killed may never be sent, so nothing is demanded of it
    // later.
    for (const id of this.written) {
      if (!this.#files.isWhole(id)) this.uncertain.add(id);
    }
    this.#begin();
  }

  /**
   * The app itself isn't closed, since a killed one gets no chance to tidy up. Only signing out
   * closes it first.
   */
  stop() {
    this.#life.end();
    this.#stopEvents();
  }

  #begin() {
    this.#life = new PhoneLife({ random: this.#random, isBad: this.#isBad });
    this.#lifeFiles = this.#files.during(this.#life);
    this.#signIn();
  }

  #signIn() {
    this.#isAway = false;
    const life = this.#life;
    const { accountId } = this;
    const backend = this.#backend;
    const connections = new Broadcast();
    const client = { connect: () => connections.emit(), disconnect() {} };
    const events = new Broadcast<ConversationEventModel>();
    // Ends the listener of the session before, which would otherwise go on feeding events to a
    // replaced app.
    this.#stopEvents();
    this.#stopEvents = backend.onEvent.listen(async (event) => {
      // While the network is bad, four in ten events are lost. The others each wait for a delay of
      // their own, so they can overtake each other.
      if (this.#isBad() && this.#random() < 0.4) return;
      await life.delay();
      // Asked after the delay, because the app may have been killed during it.
      if (!life.isOver) events.emit(event);
    });
    const files = this.#lifeFiles;
    const encode = async (path: string) => {
      const file = await files.read(path);
      if (!file) throw new Error('There is no picture');
      return { bytes: new Uint8Array(await file.arrayBuffer()) };
    };
    this.app = new RemoteConversationRepository({
      accountId,
      api: this.#api(),
      database: life.database(this.#database),
      files,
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
      onFull() {},
      images: {
        prepareImmediateThumbnail: encode,
        prepareChatThumbnail: encode,
        prepareChatImage: encode,
      } as never,
      ...mediaTools(files),
      sendLargeVideo: undefined as never,
      onNetwork: () => () => {},
      isForeground: () => true,
      claimAlert: async () => true,
    });
    // The first request may well fail on the bad network. Its rejection is caught so that it
    // doesn't end the test as an unhandled one.
    void this.app.list().catch(() => {});
  }

  #api() {
    const backend = this.#backend;
    const { accountId } = this;
    // Each sign-in gets a symbol of its own, so an API object left over from an earlier session
    // can't pass for the current one.
    const session = Symbol();
    this.#session = session;
    const request = <Parts extends readonly unknown[], T>(operation: (...parts: Parts) => T | Promise<T>) =>
      this.#life.overNetwork((...parts: Parts) => {
        // Compared inside the network call and not when the app asks, so a session that ends while
        // a request is on its way still has it rejected.
        if (session !== this.#session) throw new SessionExpiredException();
        return operation(...parts);
      });
    const post = request(async (id: string, content: string, ...paths: readonly string[]) => {
      // Refused before anything is stored, so a refused message has not arrived and may be sent
      // again.
      if (this.#isBad() && this.#random() < 0.05) {
        this.wasRefused = true;
        throw new ApiException(403, refusal);
      }
      // Files are read when the request arrives. If the app removed one too early, the upload
      // fails here instead of passing with nothing in it.
      const files = await Promise.all(paths.map(this.#files.stored.read));
      if (files.includes(undefined)) throw new Error(`A file of ${id} is missing`);
      backend.files.set(id, await Promise.all(files.map((file) => file?.text() ?? '')));
      const message = backend.post(accountId, id, content, typeOf(id));
      // An answer may leave the message's place open.
      return this.#random() < 0.2 ? { ...message, sequence: 0 } : message;
    });
    // Looks at the moment of the call, before any delay: a request that was already under way when
    // its message was withdrawn is no fault, but a new one is.
    const send = (id: string, content: string, ...paths: readonly string[]) => {
      if (session === this.#session && this.#withdrawn.has(id))
        this.faults.push(`${id} was sent after it had been removed`);
      return post(id, content, ...paths);
    };
    const download = request((id: string) => id);
    return {
      list: request(() => ({
        items: [backend.describe(accountId)],
        suppressedConversationIds: [],
        page: 1,
        pageSize: 20,
        total: 1,
      })),
      syncEvents: request((_: string, after: number) => {
        // Short pages make the app ask several times. With 12 entries and a cursor of 0 the pages
        // end at 5, 10 and 12, and only the last says that there is no more.
        const items = backend.log.slice(after, after + 5);
        return {
          items,
          cursorSequence: after + items.length,
          latestSequence: backend.log.length,
          hasMore: after + items.length < backend.log.length,
        };
      }),
      acknowledgeEvents: request(() => undefined),
      markRead: request((_: string, through: number) => backend.markRead(accountId, through)),
      send: (_: string, id: string, content: string) => send(id, content),
      sendImage: (_: string, id: string, path: string) => send(id, '[图片]', path),
      sendAudio: (_: string, id: string, path: string) => send(id, '[语音]', path),
      sendVideo: (_: string, id: string, path: string, __: number, cover: string) =>
        send(id, '[视频]', path, cover),
      downloadMessageFile: async (_: string, id: string, path: string) =>
        this.#lifeFiles.write(path, await download(id)),
    } as unknown as SignedIn<ConversationsApi>;
  }

  /** They are signed out by another phone, and sign in again. */
  returnToSession = () =>
    this.#changeSession(async (life) => {
      // The session ends before the app is closed, so the running app meets expired requests.
      // Messages may fail from that, which is why the order of sending is no longer checked.
      this.#session = undefined;
      this.wasRefused = true;
      await life.delay();
      await this.app.close();
      await life.delay();
    });

  signOut = () =>
    this.#changeSession(async (life) => {
      // Closed before the account's data is removed, so that the app is done with them by then.
      await this.app.close();
      this.#session = undefined;
      // Nobody can say which of these had been sent before the sign-out, so each may be there or
      // not.
      for (const id of this.written) this.uncertain.add(id);
      await removeConversationsOf(this.accountId, {
        database: life.database(this.#database),
        files: this.#lifeFiles,
        secureStorage: this.#storage,
      });
      // Noted only once the removal is through. From here on the next session must not send any of
      // them.
      for (const id of this.written) this.#withdrawn.add(id);
      // What was removed by hand is forgotten along with the account's data, so the next session
      // is expected to show it again.
      this.removed.clear();
    });

  async #changeSession(change: (life: PhoneLife) => Promise<void>) {
    if (this.#isAway) return;
    this.#isAway = true;
    await change(this.#life);
    this.#signIn();
  }

  /** Its client message id is the text itself. */
  async write(text: string) {
    // A retry writes the same text again. It keeps its first place in the list, which the check of
    // the order relies on.
    if (!this.written.includes(text)) this.written.push(text);
    await this.app.send(conversationId, text, text);
    this.taken.add(text);
  }

  /** Several at once come from the album. Their client message ids say what they are. */
  async choose(...ids: readonly string[]) {
    // Noted before the app is asked, so that the ids are known even if the app is killed
    // meanwhile. They count as taken only when sendMedia has resolved.
    this.written.push(...ids);
    await this.app.sendMedia(conversationId, ids.map(this.#files.choose, this.#files));
    for (const id of ids) this.taken.add(id);
  }

  /** Tries again what was refused. */
  async retry() {
    const { items } = await this.app.messages(conversationId);
    for (const message of items.filter(({ deliveryState }) => deliveryState === 'failed')) {
      const { clientMessageId, failureMessage } = message;
      // Sent again, it has to be shown again, even if it was removed here before.
      this.removed.delete(`${clientMessageId}`);
      // These words are part of the errors in transfer.ts for files that are gone. Unless the
      // message is uncertain, its file should still have been there. If the wording changes there,
      // this check finds nothing any more.
      if (failureMessage?.includes('重新选择') && !this.uncertain.has(`${clientMessageId}`)) {
        this.faults.push(`${clientMessageId}: ${failureMessage}`);
      }
      if (message.type === 'TEXT') await this.write(message.content);
      else {
        const sending = this.app.sendMediaAgain(message);
        // It was lost with the app, before it was whole.
        await sending.catch(() => this.app.deleteMessage(conversationId, message.id));
      }
    }
  }

  read() {
    this.app.fetchNew(conversationId).catch(() => {});
    return this.app.markRead(conversationId).catch(() => {});
  }

  /** Opens the file of the newest message that others have sent. */
  async look() {
    const { items } = await this.app.messages(conversationId);
    const picture = items.filter(({ type, localMediaPath }) => type !== 'TEXT' && !localMediaPath).at(-1);
    if (picture) await this.app.messageFilePath(conversationId, picture.id);
  }

  /**
   * What is on its way may arrive, and stays away from here all the same. Whatever else is done meanwhile, such as writing,
   * must be there afterwards.
   */
  async clear() {
    const isSame = await this.#lookAtChat();
    const { items } = await this.app.messages(conversationId);
    // If another app has taken over during the waiting, the deed is dropped. No await may come
    // between this question and the notes below.
    if (!isSame()) return;
    const known = items.filter(({ deliveryState }) => deliveryState !== 'failed');
    // Noted before the clearing starts, because messages can arrive while it runs. Those written
    // here but not yet with the backend follow from the list of what was written.
    for (const { clientMessageId } of this.#backend.messages.values())
      this.uncertain.add(`${clientMessageId}`);
    for (const text of this.written) this.uncertain.add(text);
    await this.app.clearConversation(conversationId);
    // Only a clearing that succeeded obliges them to stay away. If it was cut short, they remain
    // merely uncertain.
    for (const { clientMessageId } of known) this.removed.add(`${clientMessageId}`);
  }

  async removeNewest() {
    const isSame = await this.#lookAtChat();
    const { items } = await this.app.messages(conversationId);
    const newest = items.filter(({ deliveryState }) => deliveryState === 'sent').at(-1);
    if (!newest || !isSame()) return;
    await this.app.deleteMessage(conversationId, newest.id);
    this.removed.add(`${newest.clientMessageId}`);
  }

  /** An earlier try may have arrived all the same. */
  async withdraw() {
    const isSame = await this.#lookAtChat();
    const { items } = await this.app.messages(conversationId);
    const waiting = items.filter(({ deliveryState }) => deliveryState !== 'sent');
    // With nothing waiting the index is 0, which gives undefined and ends the deed below.
    const message = waiting[Math.floor(this.#random() * waiting.length)];
    if (!message || !isSame()) return;
    const id = `${message.clientMessageId}`;
    // Uncertain before the deletion, withdrawn only after it, so that a try made in between isn't
    // taken for a fault.
    this.uncertain.add(id);
    await this.app.deleteMessage(conversationId, message.id);
    this.#withdrawn.add(id);
  }

  /** Takes a moment, in which the app may be killed. */
  async #lookAtChat() {
    // A kill and a new sign-in both put another object into this.app, so comparing the two objects
    // reveals either.
    const { app } = this;
    await new Promise((resolve) => setTimeout(resolve, 20));
    return () => app === this.app;
  }

  /**
   * Anything unsent carries its state, such as `a7 3 failed`. It then differs from the backend's
   * bare ids and fails the comparison.
   */
  async shown() {
    const { items } = await this.app.messages(conversationId);
    return items.map(
      ({ clientMessageId, deliveryState }) =>
        `${clientMessageId}${deliveryState === 'sent' ? '' : ` ${deliveryState}`}`,
    );
  }

  /** Files that no message names, and files that messages name in vain. */
  async wrongFiles() {
    const messages = await this.#database
      .selectFrom('cached_messages')
      .select('local_media_path as path')
      .where('account_id', '=', this.accountId)
      .where('local_media_path', 'is not', null)
      .execute();
    const fetched = await this.#database
      .selectFrom('cached_conversation_media')
      .select('file_path as path')
      .where('account_id', '=', this.accountId)
      .execute();
    const named = [...messages, ...fetched].map(({ path }) => path);
    const there = (await this.#files.stored.list(folderOf(this.accountId))).map(({ path }) => path);
    // A cover counts as named while the video whose path it extends is named. Leftovers are
    // excused after a kill, but missing files never are.
    return {
      left: this.wasKilled ? [] : there.filter((path) => !named.includes(path.replace('-cover.jpg', ''))),
      missing: named.filter((path) => path !== null && !there.includes(path)),
    };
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
  // Faked only after each database has answered a query, since work that waits for a timer stands
  // still until the test moves the clock.
  vi.useFakeTimers({ now: new Date('2027-01-01T08:00:00Z') });
  vi.stubGlobal('createImageBitmap', async () => ({ width: 4, height: 3, close() {} }));
});
afterEach(() => vi.useRealTimers());

test(`${seeds.length} random chats over a bad network, with apps that are killed, lose and repeat nothing`, async () => {
  // One after the other, because the seeds share the databases and the fake clock.
  for (const seed of seeds) await chat(seed);
}, 300_000);

async function chat(seed: number) {
  const random = randomNumbers(seed);
  const backend = new Backend();
  let isBad = true;
  // The databases aren't emptied between seeds. The seed in the name gives each chat accounts of
  // its own, and so rows of its own.
  const phones = Object.entries(databases).map(
    ([name, database]) => new Phone(`${name}${seed}`, backend, database, random, () => isBad),
  );
  // After two messages phone `a7` gets `a7 3`, or `a7 3 IMAGE` for a picture. Two pictures chosen
  // at once share the number, so their types have to differ.
  const newId = ({ name, written }: Phone, type = '') => `${name} ${written.length + 1} ${type}`.trim();
  const texts = {
    write: [50, (phone: Phone) => phone.write(newId(phone))],
    kill: [15, (phone: Phone) => phone.restart()],
    read: [10, (phone: Phone) => phone.read()],
    clear: [4, (phone: Phone) => phone.clear()],
    remove: [5, (phone: Phone) => phone.removeNewest()],
    wait: [16, () => vi.advanceTimersByTimeAsync(random() * 5000)],
  } as const;
  const all = {
    ...texts,
    write: [20, texts.write[1]],
    'send pictures': [15, (phone: Phone) => phone.choose(newId(phone, 'IMAGE'), newId(phone, 'more IMAGE'))],
    'send a video': [8, (phone: Phone) => phone.choose(newId(phone, 'VIDEO'))],
    'send a voice': [8, (phone: Phone) => phone.choose(newId(phone, 'AUDIO'))],
    look: [5, (phone: Phone) => phone.look()],
    withdraw: [8, (phone: Phone) => phone.withdraw()],
    'be signed out elsewhere': [6, (phone: Phone) => phone.returnToSession()],
    'sign out': [4, (phone: Phone) => phone.signOut()],
  } as const;
  // Even seeds use all the deeds, odd ones only those with texts.
  const done = await actAtRandom<Phone>(phones, seed % 2 === 0 ? all : texts, { steps, random });

  await vi.advanceTimersByTimeAsync(30_000);
  isBad = false;
  for (const { app } of phones) void app.reconnect();
  await vi.advanceTimersByTimeAsync(300_000);
  const story = `seed ${seed}: ${done}`;
  // Retried only when all else has settled, so that what still counts as failed has really been
  // given up by the app.
  for (const phone of phones) await phone.retry();
  await vi.advanceTimersByTimeAsync(10_000);
  const sent = [...backend.messages.values()].map(({ clientMessageId }) => `${clientMessageId}`);
  for (const phone of phones) {
    const { name, accountId, written, taken, wasRefused, removed, uncertain, faults, app } = phone;
    const context = `${story}; on ${name}`;
    const shown = await phone.shown();
    // A removed message must be absent. An uncertain one is excused only if it is absent; if it is
    // shown, it must stand in its right place.
    const mayLack = (id: string) => removed.has(id) || (uncertain.has(id) && !shown.includes(id));
    expect(shown, context).toEqual(sent.filter((id) => !mayLack(id)));

    const own = sent.filter((id) => id.startsWith(name) && !uncertain.has(id));
    // What the app has taken must have arrived, unless it is uncertain. What was cut off by a kill
    // is expected only if it did arrive.
    const expected = written.filter((id) => (taken.has(id) && !uncertain.has(id)) || own.includes(id));
    const isText = (id: string) => typeOf(id) === 'TEXT';
    // What takes long to be made ready lets others pass.
    const inOrder = (ids: string[]) =>
      wasRefused ? ids.sort() : [...ids.filter(isText), ...ids.filter((id) => !isText(id)).sort()];
    // Without refusals, texts must have arrived as they were written, while media are only
    // compared as a set. After a refusal that holds for texts too.
    expect(inOrder(own), context).toEqual(inOrder(expected));
    expect(faults, context).toEqual([]);
    expect(await phone.wrongFiles(), context).toEqual({ left: [], missing: [] });

    if (shown.length === 0) continue;
    const [chat] = await app.cachedConversations();
    const { items } = await app.messages(conversationId);
    expect(chat?.lastMessage?.preview, context).toBe(items.at(-1)?.content);
    // Compared only if nothing is lacking here, as the backend also counts messages that were
    // removed from this phone.
    if (shown.length === sent.length) expect(chat?.unreadCount, context).toBe(backend.unreadOf(accountId));
  }
  const wrong = [...backend.files].filter(([id, contents]) => !hasRightFiles(id, contents));
  expect(wrong, story).toEqual([]);
  for (const phone of phones) phone.stop();
  // Timers left over from this chat would otherwise go off during the next one.
  vi.clearAllTimers();
}
