import {
  ApiConnectionException,
  isSessionExpired,
  isUnanswered,
  OperationTimeoutException,
} from '#api/client/errors.ts';
import { ServerClock } from '#api/client/server-clock.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { DownloadProgress } from '#api/endpoint.ts';
import type { JsonObject } from '#api/json/index.ts';
import type { SupportChatApi } from '#api/support-chat-api.ts';
import { SupportMessage } from '#api/support-chat-models.ts';
import { alertTo, type MessageAlerts } from '#core/alerts/message-alerts.ts';
import { AccountDatabase, type ConversationDatabase } from '#core/chat/account-database.ts';
import { errorText } from '#core/errors/error-text.ts';
import { StateError } from '#core/errors/state-error.ts';
import type { MediaTools } from '#core/media/chosen-media.ts';
import { keptOrFetched } from '#core/media/kept-or-fetched.ts';
import { MediaOutbox } from '#core/media/media-outbox.ts';
import type { Files } from '#platform/files/index.ts';
import { afterWorkingFor } from '#runtime/async/after-working-for.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import { KeyedFlight } from '#runtime/async/keyed-flight.ts';
import { KeyedQueue } from '#runtime/async/keyed-queue.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { effectOf } from '#runtime/providers/index.ts';
import type { SupportDraft, SupportPendingMessage } from '../domain/support-chat-repository.ts';
import { wordsOf } from '../domain/support-entries.ts';
import { SupportChatLocalStore } from './support-chat-local-store.ts';
import { folderOf, SupportFiles } from './support-files.ts';

export interface SupportChatParts extends MediaTools, MessageAlerts {
  readonly accountId: string;
  readonly api: SignedIn<SupportChatApi>;
  readonly database: ConversationDatabase;
  readonly files: Files;
}

const noNetwork = new ApiConnectionException().message;
/** Of what doesn't arrive although the backend answers. Then it holds up the others no longer. */
const mostTries = 3;
/** Nor does a file on a slow connection: each of its tries may take minutes. */
const longestFileTriesMs = 15_000;

const isVideo = ({ attachment }: SupportPendingMessage) => attachment?.mediaType === 'VIDEO';
/** One without a cause never came to the network: the file is too large, for instance. */
const isUnreached = (error: unknown) => error instanceof ApiConnectionException && error.cause !== undefined;
/** What takes too long, such as a video, isn't sent by itself again and again: that may cost people money. */
const isNetworkFailure = (error: unknown) =>
  isUnreached(error) && isUnanswered(error) && !(error.cause instanceof OperationTimeoutException);

/**
 * The support chat of one account, from its first use until the sign-out. The screen follows what this device has stored:
 * what is written stands there at once and is sent from there, also when the chat is left or the app ends meanwhile.
 *
 * All other chats have a queue of their own, the `Outbox` in `messages`: what is wrong here may be wrong there.
 */
export class RemoteSupportChatRepository {
  readonly #parts: SupportChatParts;
  readonly #account: AccountDatabase;
  readonly #store: SupportChatLocalStore;
  readonly #files: SupportFiles;
  readonly #media: MediaOutbox;
  readonly #opening = new SingleFlight<string>();
  /** One fetch at a time. Whoever asks meanwhile gets another one, since they may know of something new. */
  readonly #syncs = new SerialQueue();
  readonly #runs = new CoalescedRuns();
  readonly #videosUnderWay = new Set<string>();
  /** What the backend may be receiving at this moment. */
  readonly #posting = new Set<string>();
  /** What failed for want of a network: it goes by itself, in its turn, once there is one. */
  readonly #unreached = new Set<string>();
  #hasTakenUp = false;
  /** By message. Whoever opens what was just sent waits for its file, which would be downloaded otherwise. */
  readonly #adoptions = new KeyedQueue<string>();
  readonly #downloads = new KeyedFlight<string>();
  /** What was there when the chat was opened makes no sound. */
  readonly #openedAt = new Map<string, number>();

  constructor(parts: SupportChatParts) {
    const { accountId, database, files } = parts;
    this.#parts = parts;
    this.#account = new AccountDatabase(database, accountId);
    this.#store = new SupportChatLocalStore(this.#account);
    this.#files = new SupportFiles(accountId, files, this.#store);
    this.#media = new MediaOutbox({
      ...parts,
      folder: `${folderOf(accountId)}/outbox`,
      messages: this.#store,
    });
  }

  /** Nothing is written any more once this has resolved. */
  close = () => this.#account.close();

  /** Begins the conversation at the backend, or goes on with it. Returns its id. */
  open(): Promise<string> {
    return this.#opening.run(async () => {
      const json = await this.#parts.api.open();
      const { id, latestSequence } = await this.#store.open(json);
      this.#openedAt.set(id, latestSequence);
      void this.#sendWaiting(id);
      return id;
    });
  }

  /** Sends what waits, though nobody opens the chat: for the start of the app, and the return of the network. */
  async sendLeft(): Promise<void> {
    const conversationId = await this.#store.conversationId();
    const pending = conversationId === undefined ? [] : await this.#store.pending(conversationId);
    const isDue = pending.some(({ failure, lacksNetwork }) => failure === undefined || lacksNetwork);
    if (conversationId === undefined || !isDue) return;
    await this.#takeUpUnreached(conversationId);
    // A phone may tell of its network before that carries anything.
    for (const pauseMs of [0, 500, 2_000, 8_000]) {
      await new Promise((resolve) => setTimeout(resolve, pauseMs));
      // To open the chat once more would count answers as old that came meanwhile.
      if ((await this.#canBeReached(conversationId)) || this.#account.isClosed) return;
    }
  }

  /** The conversation that this device knows already. */
  storedConversationId = () => this.#store.conversationId();

  /** The newest messages, so many of them. */
  watchChat = (conversationId: string, count: number) => this.#store.watchChat(conversationId, count);

  /** Asks the backend for news. Returns whether there were any. */
  sync(conversationId: string): Promise<boolean> {
    return this.#syncs.run(async () => {
      if (!this.#openedAt.has(conversationId)) await this.open();
      let hasNews = false;
      let hasMore = true;
      while (hasMore) {
        const page = await this.#fetchPage(conversationId);
        hasNews ||= page.hasNews;
        hasMore = page.hasMore;
      }
      if (this.#unreached.size > 0) void this.#sendWaiting(conversationId);
      return hasNews;
    });
  }

  /** Resolves when the messages are stored, all at once. */
  async send(conversationId: string, ...drafts: readonly SupportDraft[]): Promise<void> {
    const written = drafts.map((draft) => ({ ...draft, clientMessageId: crypto.randomUUID() }));
    const storing = this.#store.addPending(
      conversationId,
      written.map((draft) => this.#pendingOf(draft)),
    );
    this.#media.take(
      written.flatMap(({ clientMessageId, media }) => (media ? { clientMessageId, ...media } : [])),
      storing,
    );
    await storing;
    void this.#sendWaiting(conversationId);
  }

  /** The album's picture of a video that isn't ready to be sent. */
  coverOf = async ({ attachment }: SupportPendingMessage) =>
    attachment && this.#media.coverOf(attachment.path);

  /** Tries once more to send what has failed. */
  async retry(clientMessageId: string): Promise<void> {
    const conversationId = await this.#store.conversationId();
    if (!conversationId) return;
    await this.#store.setFailure(clientMessageId, null);
    void this.#sendWaiting(conversationId);
  }

  /** Gives up what isn't sent yet. */
  async discard(clientMessageId: string): Promise<void> {
    if (this.#posting.has(clientMessageId)) throw new StateError('消息正在发送，请稍后再删除');
    this.#media.remove(await this.#store.removePending(clientMessageId));
  }

  /** Whether anything waits that the customer has written. The address of a visit is shared by itself. */
  async hasUnsent(): Promise<boolean> {
    const conversationId = await this.#store.conversationId();
    const pending = conversationId === undefined ? [] : await this.#store.pending(conversationId);
    return pending.some(({ location }) => !location?.automatic);
  }

  /** Everything up to this message was seen. Returns how far the backend knows it. */
  async markRead(conversationId: string, sequence: number): Promise<number> {
    const state = await this.#store.syncState(conversationId);
    // A message of one's own may be stored before what the staff wrote just ahead of it was fetched.
    const seen = Math.min(sequence, state?.synced_sequence ?? 0);
    if (seen > 0) await this.#parts.api.markRead(conversationId, seen);
    return seen;
  }

  /** The path of a message's file, or of the small picture of it, which is downloaded if need be. */
  async mediaPath(
    conversationId: string,
    message: SupportMessage,
    {
      thumbnail = false,
      onProgress,
    }: { readonly thumbnail?: boolean; readonly onProgress?: DownloadProgress | undefined } = {},
  ) {
    const target = this.#files.pathOf(conversationId, message, thumbnail);
    await this.#adoptions.run(message.id, () => {});
    if (await this.#files.has(target)) return target;
    onProgress?.(0, -1);
    await this.#downloads.run(target, () => {
      const { api } = this.#parts;
      const writing = api.download(conversationId, message.id, target, { thumbnail, onProgress });
      return this.#files.keep(message, target, writing);
    });
    if (!(await this.#files.has(target))) throw new StateError('媒体文件为空，请重试');
    return target;
  }

  /** The picture of a message, or the small one of a video. */
  mediaPicture(
    conversationId: string,
    message: SupportMessage,
    options: { readonly thumbnail: boolean },
  ): Promise<Blob | undefined> {
    const { api, files } = this.#parts;
    return keptOrFetched(
      async () => files.read(await this.mediaPath(conversationId, message, options)),
      () => api.file(conversationId, message.id, options),
    );
  }

  /** The orders that can be asked about, thirty at a time. */
  orders = (page: number) => this.#parts.api.orders(page);

  /** How much is unread, and the last line. Nothing for a customer who never wrote. */
  summary = () =>
    this.#parts.api.summary((conversationId, sequence, text) =>
      this.#store.inboxPreview(conversationId, sequence, text),
    );

  #pendingOf({ media, ...written }: SupportDraft & { clientMessageId: string }): SupportPendingMessage {
    const writtenAt = ServerClock.instance.now();
    if (!media) return { ...written, writtenAt };
    const { type: mediaType, file, durationSeconds } = media;
    const path = this.#media.pathOf({ ...written, file });
    return { ...written, attachment: { mediaType, path, durationSeconds }, isOriginal: true, writtenAt };
  }

  async #fetchPage(conversationId: string) {
    const { api } = this.#parts;
    const before = await this.#store.syncState(conversationId);
    if (!before) throw new StateError('客服会话尚未打开');
    const json = await api.messages(conversationId, before.synced_sequence);
    const readThrough = Number((json.conversation as JsonObject).customerReadSequence);
    // What was cleared here counts as read everywhere.
    if (readThrough < before.cleared_through_sequence) {
      await api.markRead(conversationId, before.cleared_through_sequence);
    }
    const page = await this.#store.saveSync(json);
    const hasAdvanced = page.syncSequence > before.synced_sequence;
    if (page.hasMore && !hasAdvanced) throw new StateError('消息分页未推进，请重试');
    const known = Math.max(before.synced_sequence, this.#openedAt.get(conversationId) ?? 0);
    const answers = page.items.filter(
      ({ senderType, sequence }) => senderType === 'ADMIN' && sequence > known,
    );
    void alertTo(
      answers.map(({ id }) => id),
      this.#parts,
    );
    return { hasMore: page.hasMore, hasNews: hasAdvanced };
  }

  /** What an earlier start of the app has left was written first. */
  async #takeUpLeft(conversationId: string) {
    if (this.#hasTakenUp) return;
    this.#hasTakenUp = true;
    await this.#takeUpUnreached(conversationId);
    this.#media.sweep().catch(() => {});
  }

  async #takeUpUnreached(conversationId: string) {
    for (const { clientMessageId, lacksNetwork } of await this.#store.pending(conversationId)) {
      if (lacksNetwork) this.#unreached.add(clientMessageId);
    }
  }

  /**
   * Sends what waits in the order of writing, so that nobody reads a correction first. Only videos hold up nobody. What
   * was refused waits for the customer.
   */
  #sendWaiting(conversationId: string): Promise<void> {
    return this.#runs.run(async () => {
      try {
        await this.#takeUpLeft(conversationId);
        while (await this.#sendNext(conversationId)) {}
      } catch (error) {
        // The disk may be full. The next message, or the next start, goes on.
        if (!this.#account.isClosed) console.warn('Messages to the staff wait', error);
      }
    });
  }

  /** Returns whether it makes sense to go on. */
  async #sendNext(conversationId: string): Promise<boolean> {
    const waiting = (await this.#store.pending(conversationId)).filter(
      ({ clientMessageId, failure }) => failure === undefined || this.#unreached.has(clientMessageId),
    );
    for (const video of waiting.filter(isVideo)) void this.#sendVideo(conversationId, video);
    const [next, ...others] = waiting.filter((message) => !isVideo(message));
    if (!next) return false;
    if (await this.#deliver(conversationId, next)) return true;
    for (const message of others) {
      this.#unreached.add(message.clientMessageId);
      await this.#fail(message);
    }
    return false;
  }

  async #sendVideo(conversationId: string, video: SupportPendingMessage) {
    const { clientMessageId } = video;
    if (this.#videosUnderWay.has(clientMessageId)) return;
    this.#videosUnderWay.add(clientMessageId);
    await this.#deliver(conversationId, video).catch(() => undefined);
    this.#videosUnderWay.delete(clientMessageId);
  }

  /** Returns whether the backend can be reached. */
  async #deliver(conversationId: string, written: SupportPendingMessage): Promise<boolean> {
    const { clientMessageId, attachment, failure } = written;
    this.#unreached.delete(clientMessageId);
    if (failure !== undefined) await this.#store.setFailure(clientMessageId, null);
    let reason: unknown;
    let isReachable = true;
    let isTakingLong = false;
    let stopWatch = () => {};
    try {
      if (attachment) {
        await this.#media.prepare(clientMessageId);
        stopWatch = afterWorkingFor(longestFileTriesMs, () => {
          isTakingLong = true;
        });
      }
      for (let tries = 0; tries < mostTries && isReachable && !isTakingLong; tries += 1) {
        const message = await this.#waiting(conversationId, clientMessageId);
        // It was given up meanwhile, or has arrived after all.
        if (!message) return true;
        try {
          await this.#transfer(conversationId, message);
          return true;
        } catch (error) {
          if (!isUnreached(error)) throw error;
          reason = error;
          isReachable = await this.#canBeReached(conversationId);
        }
      }
    } catch (error) {
      // The app's own code, which makes files ready, comes over the network as well.
      if (isUnreached(error)) isReachable = await this.#canBeReached(conversationId);
      // Whoever reads it has signed in again.
      reason = isSessionExpired(error) ? undefined : error;
    } finally {
      stopWatch();
    }
    if (!isReachable) this.#unreached.add(clientMessageId);
    const lacksNetwork = !isReachable || isNetworkFailure(reason);
    await this.#fail(written, lacksNetwork ? undefined : errorText(reason, '发送失败，请重试'));
    return isReachable;
  }

  #canBeReached(conversationId: string): Promise<boolean> {
    return this.sync(conversationId).then(
      () => true,
      () => false,
    );
  }

  /** Without a reason, only the network was missing. */
  async #fail(written: SupportPendingMessage, reason?: string) {
    const lacksNetwork = reason === undefined;
    const isThere = await this.#store.setFailure(written.clientMessageId, reason ?? noNetwork, lacksNetwork);
    // What had failed before was tried by itself.
    if (isThere && written.failure === undefined && !written.location?.automatic) {
      this.#parts.sayUnsent(wordsOf(written));
    }
  }

  async #transfer(conversationId: string, message: SupportPendingMessage) {
    const json = await this.#postUntilKnown(conversationId, message);
    if (json) {
      const { attachment } = message;
      const sent = SupportMessage.fromJson(json);
      const storing = this.#store.saveSent(conversationId, json);
      if (attachment) {
        const adopt = () => storing.then(() => this.#files.adopt(conversationId, sent, attachment));
        await this.#adoptions.run(sent.id, adopt).catch(() => undefined);
      }
      await storing;
    }
    if (!message.location?.automatic) this.#parts.sounds.playMessageSent();
  }

  /** The message as the backend has it; nothing if it has come with the news already. */
  async #postUntilKnown(conversationId: string, message: SupportPendingMessage) {
    try {
      return await this.#post(conversationId, message);
    } catch (error) {
      if (effectOf(error) !== 'unknown') throw error;
      await this.sync(conversationId);
      if (!(await this.#waiting(conversationId, message.clientMessageId))) return undefined;
      // It takes the same client message id once, so nothing arrives twice.
      return this.#post(conversationId, message);
    }
  }

  /** A message as it waits by now. */
  async #waiting(conversationId: string, clientMessageId: string) {
    const pending = await this.#store.pending(conversationId);
    return pending.find((message) => message.clientMessageId === clientMessageId);
  }

  async #post(conversationId: string, message: SupportPendingMessage): Promise<JsonObject> {
    const { api } = this.#parts;
    const { clientMessageId, attachment, location, orderId, text = '' } = message;
    this.#posting.add(clientMessageId);
    try {
      if (attachment) return await api.sendMedia(conversationId, clientMessageId, attachment);
      if (location) return await api.sendLocation(conversationId, clientMessageId, location);
      if (orderId) return await api.sendOrder(conversationId, clientMessageId, orderId);
      return await api.sendText(conversationId, clientMessageId, text);
    } finally {
      this.#posting.delete(clientMessageId);
    }
  }
}
