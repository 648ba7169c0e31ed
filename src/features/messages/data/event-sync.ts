import type { ConversationsApi } from '#api/conversations-api.ts';
import { type ConversationEventModel, isSentBy } from '#api/conversations-models.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { StateError } from '#core/errors/state-error.ts';
import type { KeyedQueue } from '#runtime/async/keyed-queue.ts';
import type { MediaStore } from './media-store.ts';
import type { MessageStore } from './message-store.ts';

export interface PullOptions {
  /** The highest sequence that the caller knows of: with all of it here, nothing is asked for. */
  readonly latestSequence?: number;
  /** Asks in any case. */
  readonly force?: boolean;
  /** Something has just happened: the person is alerted to what comes from others. */
  readonly live?: boolean;
}

interface EventSyncParts {
  readonly accountId: string;
  readonly api: Pick<SignedIn<ConversationsApi>, 'syncEvents' | 'acknowledgeEvents'>;
  readonly messages: MessageStore;
  readonly media: Pick<MediaStore, 'remove'>;
  /** What is done to a conversation's messages, one thing after another. */
  readonly queue: KeyedQueue<string>;
  /** Whether the person looks at the app and is still signed in. */
  readonly isForeground: () => boolean;
  /** Hears of messages that have just come from others. */
  readonly onIncoming: (messageIds: readonly string[]) => void;
}

/**
 * Brings the log of a conversation's events into the store, a page after another. Whatever tells of news, such as the
 * socket, only starts a pull: what it carries itself is never stored, so the log is complete and in order.
 */
export class EventSync {
  readonly #parts: EventSyncParts;
  /** The backend doesn't know yet that their events have arrived. */
  readonly #unacknowledged = new Set<string>();

  constructor(parts: EventSyncParts) {
    this.#parts = parts;
  }

  /** A failure ends it; what was applied before stays. */
  pull(conversationId: string, options: PullOptions = {}): Promise<void> {
    return this.#parts.queue.run(conversationId, () => this.#pull(conversationId, options));
  }

  async #pull(conversationId: string, { latestSequence = 0, force = false, live = false }: PullOptions) {
    const { api, messages, media } = this.#parts;
    let cursor = await messages.appliedSequence(conversationId);
    if (!force && cursor >= latestSequence && !this.#unacknowledged.has(conversationId)) return;
    for (;;) {
      const page = await api.syncEvents(conversationId, cursor);
      if (page.latestSequence < cursor) throw new StateError('消息同步进度异常，请稍后重试');
      await media.remove(await messages.applyPage(conversationId, page, cursor));
      void this.#acknowledge(conversationId, page.cursorSequence, live && this.#parts.isForeground());
      if (live) this.#announce(page.items.filter(({ sequence }) => sequence > cursor));
      if (!page.hasMore || page.cursorSequence <= cursor) return;
      cursor = page.cursorSequence;
    }
  }

  /** Nothing waits for it: the next pull makes up for one that got lost. */
  async #acknowledge(conversationId: string, sequence: number, isForeground: boolean) {
    try {
      await this.#parts.api.acknowledgeEvents(conversationId, sequence, isForeground);
      this.#unacknowledged.delete(conversationId);
    } catch {
      this.#unacknowledged.add(conversationId);
    }
  }

  #announce(events: readonly ConversationEventModel[]) {
    const incoming = events.flatMap(({ type, message }) =>
      type === 'MESSAGE_CREATED' && message && !isSentBy(message, this.#parts.accountId) ? [message.id] : [],
    );
    if (incoming.length > 0 && this.#parts.isForeground()) this.#parts.onIncoming(incoming);
  }
}
