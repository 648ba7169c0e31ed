import type { DownloadProgress } from '#api/endpoint.ts';
import type {
  SupportAttachment,
  SupportConversation,
  SupportLocation,
  SupportMessage,
  SupportOrder,
} from '#api/support-chat-models.ts';
import type { ChosenMedia } from '#core/media/chosen-media.ts';
import { type Followable, port } from '#runtime/providers/index.ts';

interface SupportText {
  readonly text?: string;
  readonly location?: SupportLocation;
  readonly orderId?: string;
}

/** What a customer sends: one of these. */
export interface SupportDraft extends SupportText {
  readonly media?: ChosenMedia;
}

/** Written, and not confirmed by the backend yet. */
export interface SupportPendingMessage extends SupportText {
  readonly attachment?: SupportAttachment;
  /** The attachment is as it was chosen: it is made ready on its way. */
  readonly isOriginal?: boolean;
  /** How often the app was killed over that. */
  readonly deaths?: number;
  readonly clientMessageId: string;
  /** By the backend's clock. */
  readonly writtenAt: Date;
  /** Why it wasn't sent. Without one it is on its way. */
  readonly failure?: string | undefined;
}

/** What this device shows of the chat. */
export interface SupportChatSnapshot {
  readonly conversation: SupportConversation;
  /** Oldest first. */
  readonly messages: readonly SupportMessage[];
  /** Older ones are stored, too. */
  readonly hasEarlier: boolean;
  readonly pending: readonly SupportPendingMessage[];
}

/**
 * The signed-in account's chat with the staff of the platform. The screen follows what this device has stored: what is
 * written stands there at once and is sent from there, also when the chat is left or the app ends meanwhile.
 */
export interface SupportChatRepository {
  /** Begins the conversation at the backend, or goes on with it. Returns its id. */
  open(): Promise<string>;
  /** The conversation that this device knows already. */
  storedConversationId(): Promise<string | undefined>;
  /** The newest messages, so many of them. */
  watchChat(conversationId: string, count: number): Followable<SupportChatSnapshot>;
  /** Asks the backend for news. Returns whether there were any. */
  sync(conversationId: string): Promise<boolean>;

  /** Resolves when the messages are stored, all at once. */
  send(conversationId: string, ...drafts: readonly SupportDraft[]): Promise<void>;
  /** The album's picture of a video that isn't ready to be sent. */
  coverOf(pending: SupportPendingMessage): Promise<Uint8Array | undefined>;
  /** Tries once more to send what has failed. */
  retry(clientMessageId: string): Promise<void>;
  /** Gives up what isn't sent yet. */
  discard(clientMessageId: string): Promise<void>;

  /** Everything up to this message was seen. Returns how far the backend knows it. */
  markRead(conversationId: string, sequence: number): Promise<number>;
  /** The path of a message's file, or of the small picture of it, which is downloaded if need be. */
  mediaPath(
    conversationId: string,
    message: SupportMessage,
    options?: { readonly thumbnail?: boolean; readonly onProgress?: DownloadProgress | undefined },
  ): Promise<string>;
  /** The orders that can be asked about, thirty at a time. */
  orders(page: number): Promise<readonly SupportOrder[]>;
  /** How much is unread, and the last line. Nothing for a customer who never wrote. */
  summary(): Promise<SupportConversation | undefined>;
}

export const supportChatRepositoryProvider = port<SupportChatRepository>('SupportChatRepository');
