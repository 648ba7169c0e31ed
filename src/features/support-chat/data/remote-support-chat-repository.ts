import { ApiConnectionException } from '#api/client/errors.ts';
import { ServerClock } from '#api/client/server-clock.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { JsonObject } from '#api/json/index.ts';
import type { SupportChatApi } from '#api/support-chat-api.ts';
import { SupportMessage, type SupportMessagePage } from '#api/support-chat-models.ts';
import type { MessageSounds } from '#core/alerts/message-sounds.ts';
import { AccountDatabase, type ConversationDatabase } from '#core/chat/account-database.ts';
import { errorText } from '#core/errors/error-text.ts';
import { StateError } from '#core/errors/state-error.ts';
import type { Files } from '#platform/files/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { effectOf } from '#runtime/providers/index.ts';
import type {
  SupportChatRepository,
  SupportDraft,
  SupportPendingMessage,
} from '../domain/support-chat-repository.ts';
import { SupportChatLocalStore } from './support-chat-local-store.ts';
import { SupportFiles } from './support-files.ts';

export interface SupportChatParts {
  readonly accountId: string;
  readonly api: SignedIn<SupportChatApi>;
  readonly database: ConversationDatabase;
  readonly files: Files;
  /** Makes a picture of the album small enough to be sent. */
  readonly adoptPicture: (picture: File) => Promise<{ readonly path: string }>;
  readonly sounds: MessageSounds;
  readonly isForeground: () => boolean;
  /** Whether the app may alert for a message: the phone may have done it. */
  readonly claimAlert: (messageId: string) => Promise<boolean>;
}

const noNetwork = new ApiConnectionException().message;

/** The support chat of one account, from its first use until the sign-out. */
export class RemoteSupportChatRepository implements SupportChatRepository {
  readonly #parts: SupportChatParts;
  readonly #account: AccountDatabase;
  readonly #store: SupportChatLocalStore;
  readonly #files: SupportFiles;
  readonly #opening = new SingleFlight<string>();
  /** One fetch at a time. Whoever asks meanwhile gets another one, since they may know of something new. */
  readonly #syncs = new SerialQueue();
  /** Keeps files of a message that is just being stored from being swept away. */
  readonly #intake = new SerialQueue();
  /** Messages arrive in the order in which they were written. Only videos hold up nobody. */
  readonly #turns = new SerialQueue();
  readonly #underWay = new Set<string>();
  /** What was sent, or tried again, since this start of the app. */
  readonly #begun = new Set<string>();
  readonly #downloads = new Map<string, SingleFlight<void>>();
  /** What failed for want of a network goes by itself once there is one; then the customer decides. */
  readonly #unreached = new Set<string>();
  readonly #sentAgain = new Set<string>();
  /** What was there when the chat was opened makes no sound. */
  readonly #openedAt = new Map<string, number>();

  constructor(parts: SupportChatParts) {
    const { accountId, database, files } = parts;
    this.#parts = parts;
    this.#account = new AccountDatabase(database, accountId);
    this.#store = new SupportChatLocalStore(this.#account);
    this.#files = new SupportFiles(accountId, files);
  }

  /** Nothing is written any more once this has resolved. */
  close = () => this.#account.close();

  open(): Promise<string> {
    return this.#opening.run(async () => {
      const json = await this.#parts.api.open();
      const { id, latestSequence } = await this.#store.open(json);
      this.#openedAt.set(id, latestSequence);
      void this.#goOn(id);
      return id;
    });
  }

  /** Sends what an earlier start of the app has left, though nobody opens the chat. */
  async sendLeft(): Promise<void> {
    const conversationId = await this.#store.conversationId();
    const pending = conversationId === undefined ? [] : await this.#store.pending(conversationId);
    if (pending.some(this.#goesByItself)) await this.open();
  }

  storedConversationId = () => this.#store.conversationId();

  watchChat: SupportChatRepository['watchChat'] = (conversationId, count) =>
    this.#store.watchChat(conversationId, count);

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
      if (this.#unreached.size > 0) void this.#sendUnreached(conversationId);
      return hasNews;
    });
  }

  async send(conversationId: string, draft: SupportDraft): Promise<void> {
    const clientMessageId = crypto.randomUUID();
    const { attachment } = draft;
    this.#begun.add(clientMessageId);
    const message = await this.#intake.run(async (): Promise<SupportPendingMessage> => {
      const taken = attachment && { attachment: await this.#files.take(clientMessageId, attachment) };
      const written = { ...draft, ...taken, clientMessageId, writtenAt: ServerClock.instance.now() };
      await this.#store.addPending(conversationId, written);
      return written;
    });
    void this.#deliver(conversationId, message);
  }

  async retry(clientMessageId: string): Promise<void> {
    const conversationId = await this.#store.conversationId();
    if (!conversationId) return;
    this.#begun.add(clientMessageId);
    await this.#store.setFailure(clientMessageId, null);
    await this.#goOn(conversationId);
  }

  async discard(clientMessageId: string): Promise<void> {
    await this.#store.removePending(clientMessageId);
  }

  /** Whether anything waits that the customer has written. The address of a visit is shared by itself. */
  async hasUnsent(): Promise<boolean> {
    const conversationId = await this.#store.conversationId();
    const pending = conversationId === undefined ? [] : await this.#store.pending(conversationId);
    return pending.some(({ location }) => !location?.automatic);
  }

  async markRead(conversationId: string, sequence: number): Promise<number> {
    const state = await this.#store.syncState(conversationId);
    // A message of one's own may be stored before what the staff wrote just ahead of it was fetched.
    const seen = Math.min(sequence, state?.synced_sequence ?? 0);
    if (seen > 0) await this.#parts.api.markRead(conversationId, seen);
    return seen;
  }

  mediaPath: SupportChatRepository['mediaPath'] = async (
    conversationId,
    message,
    { thumbnail = false, onProgress } = {},
  ) => {
    const target = this.#files.pathOf(conversationId, message, thumbnail);
    if (await this.#files.has(target)) return target;
    const download = this.#downloads.get(target) ?? new SingleFlight<void>();
    this.#downloads.set(target, download);
    onProgress?.(0, -1);
    await download.run(() =>
      this.#parts.api.download(conversationId, message.id, target, { thumbnail, onProgress }),
    );
    if (!(await this.#files.has(target))) throw new StateError('媒体文件为空，请重试');
    return target;
  };

  orders = (page: number) => this.#parts.api.orders(page);

  summary = () =>
    this.#parts.api.summary((conversationId, sequence, text) =>
      this.#store.inboxPreview(conversationId, sequence, text),
    );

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
    void this.#alert(
      page.items.filter(({ senderType, sequence }) => senderType === 'ADMIN' && sequence > known),
    );
    return { hasMore: page.hasMore, hasNews: hasAdvanced };
  }

  async #alert(answers: SupportMessagePage['items']) {
    const { isForeground, claimAlert, sounds } = this.#parts;
    if (answers.length === 0 || !isForeground()) return;
    const claims = await Promise.all(answers.map(({ id }) => claimAlert(id)));
    if (!claims.includes(true) || !isForeground()) return;
    sounds.playIncomingMessage();
    sounds.vibrateIncomingMessage();
  }

  /** Sends what waits, also from before the last start. */
  async #goOn(conversationId: string) {
    const pending = await this.#intake.run(async () => {
      const waiting = await this.#store.pending(conversationId);
      await this.#files.sweep(waiting.flatMap(({ attachment }) => attachment ?? []));
      return waiting;
    });
    for (const message of pending.filter(this.#goesByItself)) {
      const { clientMessageId, failure, isOriginal } = message;
      const isLeft = !this.#begun.has(clientMessageId);
      this.#begun.add(clientMessageId);
      if (isOriginal && isLeft) {
        // It may be what the app has died of. Should it fail again, the customer sees it, and decides.
        await this.#store.setFailure(clientMessageId, '图片没有发出，请重试');
      } else if (failure !== undefined) await this.#store.setFailure(clientMessageId, null);
      void this.#deliver(conversationId, message);
    }
  }

  /** What has failed waits for the customer, unless an earlier start of the app only had no network for it. */
  readonly #goesByItself = ({ clientMessageId, failure }: SupportPendingMessage) =>
    failure === undefined || (failure === noNetwork && !this.#begun.has(clientMessageId));

  async #sendUnreached(conversationId: string) {
    const ids = [...this.#unreached];
    this.#unreached.clear();
    for (const id of ids) {
      this.#sentAgain.add(id);
      await this.#store.setFailure(id, null);
    }
    await this.#goOn(conversationId);
  }

  async #deliver(conversationId: string, message: SupportPendingMessage) {
    const { clientMessageId, attachment } = message;
    if (this.#underWay.has(clientMessageId)) return;
    this.#underWay.add(clientMessageId);
    const carryOut = () => this.#transfer(conversationId, message);
    try {
      await (attachment?.mediaType === 'VIDEO' ? carryOut() : this.#turns.run(carryOut));
      this.#underWay.delete(clientMessageId);
    } catch (error) {
      this.#underWay.delete(clientMessageId);
      // One without a cause never came to the network: the file is too large, for instance.
      const isUnreached = error instanceof ApiConnectionException && error.cause !== undefined;
      if (isUnreached && !this.#sentAgain.has(clientMessageId)) this.#unreached.add(clientMessageId);
    }
  }

  async #transfer(conversationId: string, written: SupportPendingMessage) {
    const { clientMessageId, location } = written;
    let message = written;
    let json: JsonObject | undefined;
    try {
      if (written.isOriginal) message = await this.#makeSmaller(written);
      json = await this.#postUntilKnown(conversationId, message);
    } catch (error) {
      await this.#store.setFailure(clientMessageId, errorText(error, '发送失败，请重试'));
      throw error;
    }
    if (json) {
      // What shows goes on showing: the file is there before the message is. Without it, it would be downloaded.
      const sent = SupportMessage.fromJson(json);
      const { attachment } = message;
      if (attachment) await this.#files.adopt(conversationId, sent, attachment).catch(() => undefined);
      await this.#store.saveSent(conversationId, json);
    }
    if (!location?.automatic) this.#parts.sounds.playMessageSent();
  }

  /** Until this has succeeded, a later start finds the picture as it was chosen. */
  async #makeSmaller({ isOriginal: _, ...message }: SupportPendingMessage): Promise<SupportPendingMessage> {
    const { files, adoptPicture } = this.#parts;
    const original = message.attachment && (await files.read(message.attachment.path));
    if (!original) throw new StateError('图片已被系统清理，请重新选择');
    const { path } = await adoptPicture(original);
    return this.#intake.run(async () => {
      const attachment = await this.#files.take(message.clientMessageId, { mediaType: 'IMAGE', path });
      const smaller = { ...message, attachment };
      await this.#store.replacePending(smaller);
      return smaller;
    });
  }

  /** The message as the backend has it; nothing if it has come with the news already. */
  async #postUntilKnown(conversationId: string, message: SupportPendingMessage) {
    try {
      return await this.#post(conversationId, message);
    } catch (error) {
      if (effectOf(error) !== 'unknown') throw error;
      await this.sync(conversationId);
      const pending = await this.#store.pending(conversationId);
      if (!pending.some(({ clientMessageId }) => clientMessageId === message.clientMessageId))
        return undefined;
      // It takes the same client message id once, so nothing arrives twice.
      return this.#post(conversationId, message);
    }
  }

  #post(conversationId: string, { clientMessageId, ...draft }: SupportPendingMessage): Promise<JsonObject> {
    const { api } = this.#parts;
    const { attachment, location, orderId, text = '' } = draft;
    if (attachment) return api.sendMedia(conversationId, clientMessageId, attachment);
    if (location) return api.sendLocation(conversationId, clientMessageId, location);
    if (orderId) return api.sendOrder(conversationId, clientMessageId, orderId);
    return api.sendText(conversationId, clientMessageId, text);
  }
}
