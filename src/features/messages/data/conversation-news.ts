import type { ConversationsApi } from '#api/conversations-api.ts';
import type {
  ConversationEventModel,
  ConversationMessageModel,
  ConversationModel,
} from '#api/conversations-models.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { alertTo, type MessageAlerts } from '#core/alerts/message-alerts.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import type { ConversationStore } from './conversation-store.ts';
import { EventSync, type EventSyncParts, type PullOptions } from './event-sync.ts';
import type { OpenChats } from './open-chats.ts';
import { isTransient } from './outbox.ts';

const listPageSize = 20;
const recoveryPageSize = 100;
const longestPauseMs = 32_000;

export interface ConversationNewsParts
  extends MessageAlerts,
    Pick<EventSyncParts, 'accountId' | 'messages' | 'media' | 'onFull'> {
  readonly api: SignedIn<ConversationsApi>;
  readonly conversations: ConversationStore;
  readonly chats: OpenChats;
}

/**
 * Decides which conversations are asked for news, and when, and asks until the news are here. Tells the backend what was
 * read, too.
 */
export class ConversationNews {
  readonly #parts: ConversationNewsParts;
  readonly #sync: EventSync;
  /** What nobody looks at is caught up one conversation after another. */
  readonly #catchUps = new SerialQueue();
  readonly #recoveries = new CoalescedRuns();
  /** By conversation, what the backend knows that was read here. */
  readonly #reportedReads = new Map<string, number>();
  /** By what is being fetched, the latest attempt that goes on until it succeeds. */
  readonly #attempts = new Map<string, symbol>();
  #isClosed = false;

  constructor(parts: ConversationNewsParts) {
    this.#parts = parts;
    const isForeground = () => !this.#isClosed && parts.isForeground();
    this.#sync = new EventSync({
      ...parts,
      isForeground,
      onIncoming: (messageIds) => void alertTo(messageIds, { ...parts, isForeground }),
    });
  }

  close() {
    this.#isClosed = true;
  }

  /** Fetches a page of the conversation list, and then what is new in each of them. */
  async list(page = 1) {
    const loaded = await this.#parts.api.list({ page, pageSize: listPageSize });
    await this.#parts.conversations.cacheConversationPage(loaded);
    this.#pullAll(loaded.items);
    return loaded;
  }

  /** Something has happened in a conversation. What is told of it only leads to a pull. */
  follow(event: ConversationEventModel) {
    const { conversationId, sequence } = event;
    const { messages, conversations } = this.#parts;
    return this.#retryUntilFetched(conversationId, async () => {
      const isNew = (await messages.appliedSequence(conversationId)) === 0;
      if (isNew && !(await conversations.conversation(conversationId))) await this.list().catch(() => {});
      await this.#sync.pull(conversationId, { latestSequence: sequence, live: true, event });
    });
  }

  /** A message of this account has arrived. Should this fail, the next pull brings what is around it. */
  followSent({ conversationId, sequence }: ConversationMessageModel) {
    this.#sync.pull(conversationId, { latestSequence: sequence, force: sequence === 0 }).catch(() => {});
  }

  /** There may have been news while there was no connection. */
  recover() {
    return this.#retryUntilFetched('all', async () => {
      let failure: unknown;
      await this.#recoveries.run(() =>
        this.#catchUp().catch((error) => {
          failure = error;
        }),
      );
      if (failure) throw failure;
    });
  }

  /** Fetches what is new in a conversation. For one that somebody looks at, it goes on after a failure. */
  async pull(conversationId: string, options: PullOptions = { force: true }) {
    const isOpen = () => this.#parts.chats.has(conversationId);
    const pull = () => this.#sync.pull(conversationId, options);
    try {
      await pull();
    } catch (error) {
      // Somebody waits for them there.
      if (isOpen()) {
        void this.#retryUntilFetched(`open ${conversationId}`, async () => {
          if (isOpen()) await pull();
        });
      }
      throw error;
    }
  }

  async reportRead(conversationId: string, sequence: number) {
    if (sequence <= (this.#reportedReads.get(conversationId) ?? 0)) return;
    await this.#parts.api.markRead(conversationId, sequence);
    this.#reportedReads.set(conversationId, sequence);
  }

  async #catchUp() {
    const { api, conversations, chats } = this.#parts;
    const listed = new Set<string>();
    for (let page = 1, isLast = false; !isLast; page++) {
      const { items, suppressedConversationIds, total } = await api.list({
        page,
        pageSize: recoveryPageSize,
      });
      await conversations.cacheConversations(items, suppressedConversationIds);
      for (const { id } of items) listed.add(id);
      this.#pullAll(items);
      isLast = items.length === 0 || page * recoveryPageSize >= total;
    }
    for (const id of chats.ids) {
      if (!listed.has(id)) this.pull(id, { force: true, live: true }).catch(() => {});
    }
  }

  /** As long as the connection lasts, nothing else may tell of them. */
  async #retryUntilFetched(key: string, fetchNews: () => Promise<void>) {
    const mine = Symbol();
    this.#attempts.set(key, mine);
    for (let pauseMs = 500; !this.#isClosed; pauseMs = Math.min(pauseMs * 2, longestPauseMs)) {
      try {
        return await fetchNews();
      } catch (error) {
        if (!isTransient(error)) return;
        await new Promise((resolve) => setTimeout(resolve, pauseMs));
        // Who has begun since fetches the same and more.
        if (this.#attempts.get(key) !== mine) return;
      }
    }
  }

  /**
   * Fetches what is new in each of the conversations, and tells the backend what was read here without a network. Nobody
   * waits for it: one that hangs would hold up the next look at all of them.
   */
  #pullAll(conversations: readonly ConversationModel[]) {
    const { chats } = this.#parts;
    for (const { id, latestSequence, lastReadSequence } of conversations) {
      const pull = async () => {
        await this.pull(id, { latestSequence });
        await this.#passOnReadMark(id, lastReadSequence);
      };
      (chats.has(id) ? pull() : this.#catchUps.run(pull)).catch(() => {});
    }
  }

  async #passOnReadMark(conversationId: string, knownSequence: number) {
    const stored = await this.#parts.conversations.conversation(conversationId);
    const { lastReadSequence = 0 } = stored ?? {};
    if (lastReadSequence > knownSequence) await this.reportRead(conversationId, lastReadSequence);
  }
}
