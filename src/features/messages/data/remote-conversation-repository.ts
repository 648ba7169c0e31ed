import { SessionExpiredException } from '#api/client/errors.ts';
import type { SharedPlace } from '#api/conversations-api.ts';
import type { ConversationMessageModel, MessagePageModel } from '#api/conversations-models.ts';
import type { ConversationsRealtimeClient } from '#api/realtime/conversations-realtime-client.ts';
import type { OrderRealtimeClient } from '#api/realtime/order-realtime-client.ts';
import type { MessageAlerts } from '#core/alerts/message-alerts.ts';
import { AccountDatabase, type ConversationDatabase } from '#core/chat/account-database.ts';
import { StateError } from '#core/errors/state-error.ts';
import { type ChosenMedia, type MediaTools, mediaNames } from '#core/media/chosen-media.ts';
import { keptOrFetched } from '#core/media/kept-or-fetched.ts';
import { MediaOutbox, type OutgoingMedia } from '#core/media/media-outbox.ts';
import type { Files } from '#platform/files/index.ts';
import type { SecureStorage } from '#platform/secure-storage/index.ts';
import {
  type MessageFileOptions,
  messagePageSize,
  type OutgoingType,
} from '../domain/conversation-repository.ts';
import { ConversationMediaFileStore, folderOf } from './conversation-media-file-store.ts';
import { ConversationNews, type ConversationNewsParts } from './conversation-news.ts';
import { ConversationStore } from './conversation-store.ts';
import { MessageStore } from './message-store.ts';
import { OpenChats } from './open-chats.ts';
import { OrderCards } from './order-cards.ts';
import { Outbox } from './outbox.ts';
import { OutboxStore, type OutgoingMessage } from './outbox-store.ts';
import { describePicture, messageTransfer, type TransferParts } from './transfer.ts';
import { UnsentCopy } from './unsent-copy.ts';

/*
 * A picture passes through more files than anything else. Its stations, in their order:
 *
 * 1. `use-chat-attachments.tsx`: somebody chooses it.
 * 2. `sendMedia`, below: its message and its job are stored by `outbox-store.ts`, so the chat shows it.
 * 3. `core/media/media-outbox.ts` copies it meanwhile, and makes it small enough.
 * 4. `outbox.ts` sends it when those before it have arrived, by `transfer.ts`.
 * 5. `message-store.ts` puts the backend's message in its place, whether the answer or the log brings that first.
 * 6. On the other side, `conversation-news.ts` hears of it, `event-sync.ts` fetches its message, `chat-media.ts` asks for
 *    the picture once it shows, and `conversation-media-file-store.ts` keeps that.
 */

export interface ConversationParts
  extends MediaTools,
    Pick<TransferParts, 'images' | 'sendLargeVideo'>,
    MessageAlerts,
    Pick<ConversationNewsParts, 'accountId' | 'api' | 'onFull'> {
  readonly database: ConversationDatabase;
  readonly files: Files;
  readonly secureStorage: SecureStorage;
  readonly events: ConversationsRealtimeClient;
  readonly orderEvents: OrderRealtimeClient;
  /** Calls the listener when the network has come back. */
  readonly onNetwork: (listener: () => void) => () => void;
}

/**
 * The conversations of one account, from its sign-in to its sign-out. Screens follow what this device has stored;
 * whatever comes from the backend, or is sent, changes the store first.
 *
 * Everything that sends resolves as soon as the message is stored, with the message as it waits: its id is `local:` and
 * the client message id, its `deliveryState` is `queued`. From then on it is on its way, also after a restart and without
 * a network, and everything that becomes of it shows in the snapshots. To try a failed message again, call the same
 * operation with the same client message id.
 */
export class RemoteConversationRepository {
  readonly #parts: ConversationParts;
  readonly #account: AccountDatabase;
  readonly #conversations: ConversationStore;
  readonly #messages: MessageStore;
  readonly #fetched: ConversationMediaFileStore;
  readonly #jobs: OutboxStore;
  readonly #media: MediaOutbox;
  readonly #outbox: Outbox;
  readonly #unsent: UnsentCopy;
  readonly #news: ConversationNews;
  readonly #cards: OrderCards;
  readonly #chats: OpenChats;
  readonly #ends: (() => void)[] = [];
  #isClosed = false;

  constructor(parts: ConversationParts) {
    const { accountId, api, database, files, events, orderEvents, sounds } = parts;
    this.#parts = parts;
    this.#account = new AccountDatabase(database, accountId);
    this.#conversations = new ConversationStore(this.#account);
    this.#messages = new MessageStore(this.#account);
    this.#fetched = new ConversationMediaFileStore(this.#account, files);
    const jobs = new OutboxStore(this.#account);
    this.#jobs = jobs;
    const media = new MediaOutbox({
      ...parts,
      folder: folderOf(accountId),
      messages: jobs,
      describePicture: (path) => describePicture(path, parts.images),
    });
    this.#media = media;
    this.#unsent = new UnsentCopy(parts.secureStorage, accountId, jobs);
    this.#cards = new OrderCards(api, this.#messages);
    this.#chats = new OpenChats(this.#messages, {
      onShown: (id, { messages }) => this.#cards.show(id, messages),
      onClosed: (id) => this.#cards.hide(id),
    });
    this.#news = new ConversationNews({
      ...parts,
      conversations: this.#conversations,
      messages: this.#messages,
      media,
      chats: this.#chats,
    });
    this.#outbox = new Outbox({
      jobs,
      messages: this.#messages,
      prepare: (id) => media.prepare(id),
      transfer: messageTransfer({ ...parts, media, jobs }),
      onSent: (message) => {
        sounds.playMessageSent();
        this.#unsent.renew();
        this.#news.followSent(message);
      },
      onRefused: ({ content }) => parts.sayUnsent(content),
    });
    this.#ends.push(
      events.events.listen((event) => void this.#news.follow(event)),
      events.connections.listen(() => void this.#recover()),
      orderEvents.changes.listen(({ orderId, status }) => {
        this.#cards.orderChanged(orderId);
        // From then on customer and technician can write each other.
        if (status === 'ACCEPTED') this.list().catch(() => {});
      }),
      orderEvents.ready.listen(() => this.#cards.refreshAll()),
      database.onLoss(() => void this.#beginAnew()),
      // The socket may be blocked, and what waits is sent all the same.
      parts.onNetwork(() => void this.#outbox.resend()),
    );
    // The first chat would otherwise wait until its queries are compiled.
    this.#messages.warmUp();
    void this.#restoreUnsent();
  }

  /** Ends everything that runs for the account. Nothing is written any more once this has resolved. */
  async close(): Promise<void> {
    this.#isClosed = true;
    for (const end of this.#ends) end();
    this.disconnect();
    this.#news.close();
    this.#outbox.close();
    this.#cards.close();
    await Promise.all([this.#account.close(), this.#unsent.close()]);
  }

  /** Listens to the backend and sends what waits. `list` does it too. */
  async connect(): Promise<void> {
    this.#connect(false);
    void this.#outbox.drain();
  }

  /** The same with a fresh connection, to learn what happened while the app was away. */
  async reconnect(): Promise<void> {
    this.#connect(true);
    this.#cards.refreshAll();
    void this.#outbox.drain();
  }

  disconnect() {
    this.#parts.events.disconnect();
    this.#parts.orderEvents.disconnect();
  }

  /** Fetches a page of the conversation list from the backend and stores it. Pages of 20, counted from 1. */
  async list(page = 1) {
    this.#requireOpen();
    // The socket may be blocked, and the list is there all the same.
    await this.connect().catch((error) => console.warn('News of chats do not arrive', error));
    return this.#news.list(page);
  }

  /**
   * The one with this id, on the list or not. The backend is only asked for one that isn't stored; nothing if it doesn't
   * list it either.
   */
  async conversation(conversationId: string) {
    const known = await this.#conversations.conversation(conversationId);
    if (known) return known;
    await this.list();
    return this.#conversations.conversation(conversationId);
  }

  /** The stored list, the newest activity first. */
  cachedConversations = () => this.#conversations.conversations();
  watchConversations = () => this.#conversations.watchConversations();
  conversationSyncState = () => this.#conversations.conversationSyncState();

  /**
   * Follows the newest messages: 50, and 50 more for each older page that was asked for. Messages that arrive meanwhile
   * push none out.
   */
  watchMessageSnapshots = (conversationId: string) => this.#chats.follow(conversationId);

  /** Asks the backend for what is new in a conversation. Resolves when it is stored. */
  fetchNew(conversationId: string) {
    this.#cards.refresh(conversationId);
    return this.#news.pull(conversationId);
  }

  /** A page of 50 out of the store, counted from the newest message. Enlarges the snapshots. */
  async messages(conversationId: string, page = 1): Promise<MessagePageModel> {
    this.#chats.grow(conversationId, page);
    const [items, total] = await Promise.all([
      this.#messages.messages(conversationId, messagePageSize, (page - 1) * messagePageSize),
      this.#messages.messageCount(conversationId),
    ]);
    return { items, page, total };
  }

  /** How many pages the snapshots have, and how many messages there are. */
  async messageSyncState(conversationId: string) {
    return {
      page: this.#chats.pagesOf(conversationId),
      total: await this.#messages.messageCount(conversationId),
    };
  }

  send(conversationId: string, clientMessageId: string, text: string) {
    return this.#send({ conversationId, clientMessageId, type: 'TEXT', content: text });
  }

  /**
   * Stores all of them at once, as they were chosen: they are made ready then, or in their turn after a restart, and
   * whoever deletes a message ends that. `ChatVideoUploadProgress` has the progress of a video.
   */
  async sendMedia(conversationId: string, chosen: readonly OutgoingMedia[]) {
    const storing = this.#send(
      ...chosen.map((media) =>
        originalMessage({ ...media, conversationId, localMediaPath: this.#media.pathOf(media) }),
      ),
    );
    this.#media.take(chosen, storing);
    await storing;
  }

  /** Tries once more to send a picture, a video or a voice that has failed, with what this device has of it. */
  async sendMediaAgain({ clientMessageId = '', type, payload, ...message }: ConversationMessageModel) {
    if (!message.localMediaPath || !(await this.#media.has(message.localMediaPath))) {
      throw new StateError('本地文件已被清理，无法重新发送');
    }
    const durationSeconds = payload?.durationSeconds;
    return this.#send(
      originalMessage({ ...message, clientMessageId, type: type as ChosenMedia['type'], durationSeconds }),
    );
  }

  sendLocation(conversationId: string, clientMessageId: string, place: SharedPlace) {
    const { latitude, longitude, name, address, accuracyMeters } = place;
    const payload = { latitude, longitude, name, address, accuracyMeters };
    return this.#send({ conversationId, clientMessageId, type: 'LOCATION', content: name, payload });
  }

  sendOrder(conversationId: string, clientMessageId: string, orderId: string) {
    const payload = { orderId };
    return this.#send({ conversationId, clientMessageId, type: 'ORDER', content: '[订单]', payload });
  }

  sendCouponGrant(conversationId: string, clientMessageId: string, templateId: string) {
    const content = '[优惠券]';
    const payload = { templateId };
    return this.#send({ conversationId, clientMessageId, type: 'COUPON_GRANT', content, payload });
  }

  sendServiceItem(conversationId: string, clientMessageId: string, serviceItemId: string) {
    const content = '[服务项目]';
    const payload = { serviceItemId };
    return this.#send({ conversationId, clientMessageId, type: 'SERVICE_ITEM', content, payload });
  }

  /** Whether anything hasn't arrived. What was refused counts too: after a new sign-in it may be sent again. */
  async hasUnsent(): Promise<boolean> {
    return (await this.#jobs.all()).length > 0;
  }

  /**
   * Everything up to this sequence was read, or everything that is stored. Noted here first, so that it also holds
   * without a network: the next connection passes it on.
   */
  async markRead(conversationId: string, throughSequence?: number) {
    await this.#news.reportRead(
      conversationId,
      await this.#conversations.markRead(conversationId, throughSequence),
    );
  }

  /** Removes a message, with its files, from this device only. */
  async deleteMessage(conversationId: string, messageId: string) {
    const freed = await this.#messages.removeMessage(conversationId, messageId);
    this.#unsent.renew();
    this.#media.remove(freed);
  }

  /** Removes all messages from this device and takes the conversation off the list until something new happens. */
  async clearConversation(conversationId: string) {
    const freed = await this.#conversations.clearConversation(conversationId);
    this.#messages.forgetProgress();
    this.#unsent.renew();
    this.#media.remove(freed);
    // Events that were on their way are refused now, and there may be something new among them.
    this.#news.pull(conversationId).catch(() => {});
  }

  /** The conversation with this person, whether there was one or not. */
  async createDirect(targetAccountId: string) {
    const conversation = await this.#parts.api.createDirect(targetAccountId);
    await this.#conversations.cacheConversations([conversation]);
    await this.#conversations.showConversation(conversation.id);
    return conversation;
  }

  async messageThumbnail(conversationId: string, messageId: string) {
    const stored = await this.#fetched.readThumbnail(messageId);
    if (stored) return stored;
    const bytes = new Uint8Array(await this.#parts.api.messageThumbnail(conversationId, messageId));
    // A full disk keeps nobody from looking at it.
    await this.#fetched.cacheDownloadedThumbnail(messageId, bytes).catch(() => {});
    return bytes;
  }

  /** A picture as it was sent. */
  messageFile(conversationId: string, messageId: string): Promise<Blob | undefined> {
    const { api, files } = this.#parts;
    return keptOrFetched(
      async () => files.read(await this.messageFilePath(conversationId, messageId, { fileExtension: 'jpg' })),
      () => api.messageFile(conversationId, messageId),
    );
  }

  /** The message's file on this device, downloaded if need be. Read it by `files`. */
  async messageFilePath(conversationId: string, messageId: string, options: MessageFileOptions = {}) {
    const stored = await this.#fetched.messagePath(messageId);
    if (stored) return stored;
    const { fileExtension, onDownloadStarted, onDownloadProgress } = options;
    return this.#fetched.cacheDownloadedMessageUsing(messageId, fileExtension, (path) => {
      onDownloadStarted?.();
      return this.#parts.api.downloadMessageFile(conversationId, messageId, path, onDownloadProgress);
    });
  }

  serviceBooking = (conversationId: string, messageId: string) =>
    this.#parts.api.serviceBooking(conversationId, messageId);
  orderViewerRole = (conversationId: string, orderId: string) =>
    this.#parts.api.orderViewerRole(conversationId, orderId);
  shareableOrders = (conversationId: string) => this.#parts.api.shareableOrders(conversationId);
  shareableServiceItems = (conversationId: string) => this.#parts.api.shareableServiceItems(conversationId);

  #connect(force: boolean) {
    this.#requireOpen();
    this.#parts.events.connect(force);
    this.#parts.orderEvents.connect(force);
  }

  #requireOpen() {
    if (this.#isClosed) throw new SessionExpiredException();
  }

  async #send(...messages: readonly (OutgoingMessage & { readonly type: OutgoingType })[]) {
    this.#requireOpen();
    const [first] = await this.#outbox.add(...messages);
    this.#unsent.renew();
    return first as ConversationMessageModel;
  }

  /** There is a connection again. */
  #recover() {
    void this.#outbox.hurry();
    return this.#news.recover();
  }

  /** Everything that was stored is lost. */
  async #beginAnew() {
    this.#messages.forgetProgress();
    await this.#restoreUnsent();
    await this.#recover();
  }

  async #restoreUnsent() {
    try {
      await this.#unsent.restore();
      await this.#outbox.drain();
    } catch (error) {
      if (!this.#isClosed) console.warn('Unsent messages were not restored', error);
    }
  }
}

/** A picture, a video or a voice that has yet to be made ready. */
const originalMessage = ({
  conversationId,
  clientMessageId,
  type,
  localMediaPath,
  durationSeconds,
}: Omit<OutgoingMessage, 'content'> &
  Pick<ChosenMedia, 'type'> & { readonly durationSeconds?: unknown }) => ({
  conversationId,
  clientMessageId,
  type,
  content: `[${mediaNames[type]}]`,
  payload: { isOriginal: true, durationSeconds },
  localMediaPath,
});
