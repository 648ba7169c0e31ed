import type { ConversationMessageModel } from '#api/conversations-models.ts';
import type { DownloadProgress } from '#api/endpoint.ts';
import type { OpenedLater } from '#core/session/opened-later.ts';
import { port } from '#runtime/providers/index.ts';
import type { RemoteConversationRepository } from '../data/remote-conversation-repository.ts';

/** How many more an open chat shows with each older page. */
export const messagePageSize = 50;

/** What an open chat shows, as one immutable whole. A message that stayed as it was stays the same object. */
export interface ConversationMessageSnapshot {
  /** The newest ones, oldest first. What waits to be sent comes last. */
  readonly messages: readonly ConversationMessageModel[];
  /** How many messages of the conversation this device has. */
  readonly total: number;
}

/** How much of a list is loaded. */
export interface ConversationSyncState {
  readonly page: number;
  readonly total: number;
}

/** What people send. Add a kind here, and the compiler names each place that has to know it. */
export type OutgoingType =
  'TEXT' | 'IMAGE' | 'AUDIO' | 'VIDEO' | 'LOCATION' | 'ORDER' | 'COUPON_GRANT' | 'SERVICE_ITEM';

export interface MessageFileOptions {
  /** For a file that has to be downloaded; without a dot. */
  readonly fileExtension?: string;
  /** Only called if the file isn't on this device yet. */
  readonly onDownloadStarted?: () => void;
  readonly onDownloadProgress?: DownloadProgress;
}

/** The conversations of the signed-in account. */
export type ConversationRepository = OpenedLater<RemoteConversationRepository>;

export const conversationRepositoryProvider = port<ConversationRepository>('ConversationRepository');
