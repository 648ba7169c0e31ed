import type { SharedPlace } from '#api/conversations-api.ts';
import type {
  ConversationMessageModel,
  ConversationModel,
  ConversationOrderViewerRole,
  ConversationPageModel,
  ConversationServiceBookingModel,
  ConversationSharedOrderModel,
  ConversationSharedServiceItemModel,
  MessagePageModel,
} from '#api/conversations-models.ts';
import type { DownloadProgress } from '#api/endpoint.ts';
import type { ChosenMedia } from '#core/media/chosen-media.ts';
import { type Followable, port } from '#runtime/providers/index.ts';

/** What an open chat shows, as one immutable whole. A message that stayed as it was stays the same object. */
export interface ConversationMessageSnapshot {
  /** The newest ones, oldest first. What waits to be sent comes last. */
  readonly messages: readonly ConversationMessageModel[];
  /** How many messages of the conversation this device has. */
  readonly total: number;
  /** Why messages that the backend has told of aren't here yet. */
  readonly failure?: unknown;
}

/** How much of a list is loaded. */
export interface ConversationSyncState {
  readonly page: number;
  readonly total: number;
}

/** What people send. `messageTransfer` knows how each of them is sent, and `retryMessage` how to try it again. */
export type OutgoingType =
  'TEXT' | 'IMAGE' | 'AUDIO' | 'VIDEO' | 'LOCATION' | 'ORDER' | 'COUPON_GRANT' | 'SERVICE_ITEM';

export interface OutgoingMedia extends ChosenMedia {
  readonly clientMessageId: string;
}

export interface MessageFileOptions {
  /** For a file that has to be downloaded; without a dot. */
  readonly fileExtension?: string;
  /** Only called if the file isn't on this device yet. */
  readonly onDownloadStarted?: () => void;
  readonly onDownloadProgress?: DownloadProgress;
}

/**
 * The conversations of the signed-in account. Screens follow what this device has stored; whatever comes from the
 * backend, or is sent, changes the store first.
 *
 * Everything that sends resolves as soon as the message is stored, with the message as it waits: its id is `local:` and
 * the client message id, its `deliveryState` is `queued`. From then on it is on its way, also after a restart and without
 * a network, and everything that becomes of it shows in the snapshots. To try a failed message again, call the same
 * operation with the same client message id.
 */
export interface ConversationRepository {
  /** Listens to the backend and sends what waits. `list` does it too. */
  connect(): Promise<void>;
  /** The same with a fresh connection, to learn what happened while the app was away. */
  reconnect(): Promise<void>;

  /** Fetches a page of the conversation list from the backend and stores it. Pages of 20, counted from 1. */
  list(page?: number): Promise<ConversationPageModel>;
  /**
   * The one with this id, on the list or not. The backend is only asked for one that isn't stored; nothing if it doesn't
   * list it either.
   */
  conversation(conversationId: string): Promise<ConversationModel | undefined>;
  /** The stored list, the newest activity first. */
  cachedConversations(): Promise<readonly ConversationModel[]>;
  watchConversations(): Followable<readonly ConversationModel[]>;
  conversationSyncState(): Promise<ConversationSyncState>;

  /**
   * Follows the newest messages: 50, and 50 more for each older page that was asked for. Messages that arrive meanwhile
   * push none out.
   */
  watchMessageSnapshots(conversationId: string): Followable<ConversationMessageSnapshot>;
  /** Asks the backend for what is new in a conversation. Resolves when it is stored. */
  fetchNew(conversationId: string): Promise<void>;
  /** A page of 50 out of the store, counted from the newest message. Enlarges the snapshots. */
  messages(conversationId: string, page?: number): Promise<MessagePageModel>;
  /** How many pages the snapshots have, and how many messages there are. */
  messageSyncState(conversationId: string): Promise<ConversationSyncState>;

  send(conversationId: string, clientMessageId: string, text: string): Promise<ConversationMessageModel>;
  /**
   * Stores all of them at once, as they were chosen: they are made ready on their way, also after a restart, and whoever
   * deletes a message ends that. `ChatVideoUploadProgress` has the progress of a video.
   */
  sendMedia(conversationId: string, media: readonly OutgoingMedia[]): Promise<void>;
  /** Tries once more to send a picture, a video or a voice that has failed, with the file that this device has of it. */
  sendMediaAgain(message: ConversationMessageModel): Promise<ConversationMessageModel>;
  sendLocation(
    conversationId: string,
    clientMessageId: string,
    place: SharedPlace,
  ): Promise<ConversationMessageModel>;
  sendOrder(
    conversationId: string,
    clientMessageId: string,
    orderId: string,
  ): Promise<ConversationMessageModel>;
  sendCouponGrant(
    conversationId: string,
    clientMessageId: string,
    templateId: string,
  ): Promise<ConversationMessageModel>;
  sendServiceItem(
    conversationId: string,
    clientMessageId: string,
    serviceItemId: string,
  ): Promise<ConversationMessageModel>;

  /** Everything up to this sequence was read, or everything that is stored. */
  markRead(conversationId: string, throughSequence?: number): Promise<void>;
  /** Removes a message, with its files, from this device only. */
  deleteMessage(conversationId: string, messageId: string): Promise<void>;
  /** Removes all messages from this device and takes the conversation off the list until something new happens. */
  clearConversation(conversationId: string): Promise<void>;
  /** The conversation with this person, whether there was one or not. */
  createDirect(targetAccountId: string): Promise<ConversationModel>;

  messageThumbnail(conversationId: string, messageId: string): Promise<Uint8Array>;
  messageFile(conversationId: string, messageId: string): Promise<Uint8Array>;
  /** The message's file on this device, downloaded if need be. Read it by `files`. */
  messageFilePath(conversationId: string, messageId: string, options?: MessageFileOptions): Promise<string>;

  serviceBooking(conversationId: string, messageId: string): Promise<ConversationServiceBookingModel>;
  orderViewerRole(conversationId: string, orderId: string): Promise<ConversationOrderViewerRole>;
  shareableOrders(conversationId: string): Promise<readonly ConversationSharedOrderModel[]>;
  shareableServiceItems(conversationId: string): Promise<readonly ConversationSharedServiceItemModel[]>;
}

export const conversationRepositoryProvider = port<ConversationRepository>('ConversationRepository');
