import type { ConversationsApi } from '#api/conversations-api.ts';
import { type ConversationEventModel, isSentBy } from '#api/conversations-models.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { StateError } from '#core/errors/state-error.ts';
import type { MediaOutbox } from '#core/media/media-outbox.ts';
import { isDiskFull } from '#platform/full-disk.ts';
import { KeyedQueue } from '#runtime/async/keyed-queue.ts';
import { pageDrawn } from '#runtime/frames.ts';
import type { MessageStore } from './message-store.ts';

export interface PullOptions {
  /** The highest sequence that the caller knows of: with all of it here, nothing is asked for. */
  readonly latestSequence?: number;
  /** Asks in any case. */
  readonly force?: boolean;
  /** Something has just happened: the person is alerted to what comes from others. */
  readonly live?: boolean;
  /** What tells of it. Another pull may have brought it already, without a word to anybody. */
  readonly event?: ConversationEventModel;
}

const pagesAtOnce = 10;

export interface EventSyncParts {
  readonly accountId: string;
  readonly api: Pick<SignedIn<ConversationsApi>, 'syncEvents' | 'acknowledgeEvents'>;
  readonly messages: MessageStore;
  readonly media: Pick<MediaOutbox, 'remove'>;
  /** Whether the person looks at the app and is still signed in. */
  readonly isForeground: () => boolean;
  /** Hears of messages that have just come from others. */
  readonly onIncoming: (messageIds: readonly string[]) => void;
  /** Hears, once, that nothing new can appear because the phone is full. */
  readonly onFull: (error: unknown) => void;
}

/**
 * Brings the log of a conversation's events into the store, a page after another. Whatever tells of news, such as the
 * socket, only starts a pull: what it carries itself is never stored, so the log is complete and in order.
 */
export class EventSync {
  readonly #parts: EventSyncParts;
  /** A conversation's log is fetched by one pull at a time. */
  readonly #queue = new KeyedQueue<string>();
  /** The backend doesn't know yet that their events have arrived. */
  readonly #unacknowledged = new Set<string>();
  /** By conversation, the last event that people were alerted to. */
  readonly #announced = new Map<string, number>();
  /** The person knows that the phone has no room for new messages. */
  #isFullKnown = false;

  constructor(parts: EventSyncParts) {
    this.#parts = parts;
  }

  /** A failure ends it; what was applied before stays. */
  pull(conversationId: string, options: PullOptions = {}): Promise<void> {
    return this.#queue.run(conversationId, () => this.#pull(conversationId, options));
  }

  async #pull(
    conversationId: string,
    { latestSequence = 0, force = false, live = false, event }: PullOptions,
  ) {
    const { messages, isForeground } = this.#parts;
    const cursor = await messages.appliedSequence(conversationId);
    if (event && event.sequence <= cursor && this.#announce(conversationId, [event])) {
      void this.#acknowledge(conversationId, cursor, isForeground());
    }
    if (!force && cursor >= latestSequence && !this.#unacknowledged.has(conversationId)) return;
    await this.#fetchAfter(conversationId, cursor, live);
  }

  async #fetchAfter(conversationId: string, applied: number, live: boolean) {
    const { media, isForeground } = this.#parts;
    let cursor = applied;
    let fetching = this.#fetch(conversationId, cursor);
    for (let hasMore = true; hasMore; ) {
      const { page, failure } = await fetching;
      hasMore = page.hasMore && !failure;
      if (hasMore) {
        // While this is being stored, the next is on its way.
        fetching = this.#fetch(conversationId, page.cursorSequence);
        fetching.catch(() => {});
      }
      media.remove(await this.#store(conversationId, page, cursor));
      void this.#acknowledge(conversationId, page.cursorSequence, live && isForeground());
      if (live)
        this.#announce(
          conversationId,
          page.items.filter(({ sequence }) => sequence > cursor),
        );
      if (failure) throw failure;
      cursor = page.cursorSequence;
    }
  }

  async #store(...page: Parameters<MessageStore['applyDeliveryPage']>): Promise<readonly string[]> {
    try {
      const freed = await this.#parts.messages.applyDeliveryPage(...page);
      this.#isFullKnown = false;
      return freed;
    } catch (error) {
      if (isDiskFull(error) && !this.#isFullKnown && this.#parts.isForeground()) {
        this.#isFullKnown = true;
        this.#parts.onFull(error);
      }
      throw error;
    }
  }

  /**
   * Several pages as one: a long log would otherwise have an open chat drawn again for each of them. If one can't be
   * fetched, those before it are returned beside the failure.
   */
  async #fetch(conversationId: string, after: number) {
    const items: ConversationEventModel[] = [];
    let page = { cursorSequence: after, latestSequence: after, hasMore: true };
    for (let count = 0; page.hasMore && count < pagesAtOnce; count += 1) {
      const cursor = page.cursorSequence;
      try {
        const next = await this.#parts.api.syncEvents(conversationId, cursor);
        if (next.latestSequence < cursor) throw new StateError('消息同步进度异常，请稍后重试');
        items.push(...next.items);
        // One that doesn't lead on is the last.
        page = { ...next, hasMore: next.hasMore && next.cursorSequence > cursor };
      } catch (failure) {
        if (count === 0) throw failure;
        return { page: { ...page, items }, failure };
      }
    }
    return { page: { ...page, items } };
  }

  /** Nothing waits for it: the next pull makes up for one that got lost. */
  async #acknowledge(conversationId: string, sequence: number, isForeground: boolean) {
    try {
      // An open chat shows them first.
      await pageDrawn();
      await this.#parts.api.acknowledgeEvents(conversationId, sequence, isForeground);
      this.#unacknowledged.delete(conversationId);
    } catch {
      this.#unacknowledged.add(conversationId);
    }
  }

  /** Alerts to each message once. Returns whether there was any. */
  #announce(conversationId: string, events: readonly ConversationEventModel[]): boolean {
    const { accountId, isForeground, onIncoming } = this.#parts;
    const announced = this.#announced.get(conversationId) ?? 0;
    this.#announced.set(conversationId, Math.max(announced, ...events.map(({ sequence }) => sequence)));
    const incoming = events.flatMap(({ type, message, sequence }) =>
      sequence > announced && type === 'MESSAGE_CREATED' && message && !isSentBy(message, accountId)
        ? [message.id]
        : [],
    );
    if (incoming.length > 0 && isForeground()) onIncoming(incoming);
    return incoming.length > 0;
  }
}
