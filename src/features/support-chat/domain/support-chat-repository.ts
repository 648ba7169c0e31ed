import type {
  SupportAttachment,
  SupportConversation,
  SupportLocation,
  SupportMessage,
} from '#api/support-chat-models.ts';
import type { ChosenMedia } from '#core/media/chosen-media.ts';
import type { OpenedLater } from '#core/session/opened-later.ts';
import { port } from '#runtime/providers/index.ts';
import type { RemoteSupportChatRepository } from '../data/remote-support-chat-repository.ts';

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
  /** The attachment is as it was chosen, and has yet to be made ready. */
  readonly isOriginal?: boolean;
  /** How often the app was killed over that. */
  readonly deaths?: number;
  readonly clientMessageId: string;
  /** By the backend's clock. */
  readonly writtenAt: Date;
  /** Why it wasn't sent. Without one it is on its way. */
  readonly failure?: string | undefined;
  /** Only the network was missing: it goes by itself, in its turn, once there is one. */
  readonly lacksNetwork?: boolean;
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

/** The signed-in account's chat with the staff of the platform. */
export type SupportChatRepository = OpenedLater<RemoteSupportChatRepository>;

export const supportChatRepositoryProvider = port<SupportChatRepository>('SupportChatRepository');
