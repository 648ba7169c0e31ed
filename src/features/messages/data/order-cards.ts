import type { ConversationsApi } from '#api/conversations-api.ts';
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import type { MessageStore } from './message-store.ts';

const idsPerRequest = 100;
const retryAfterMs = 30_000;

/** Keeps the status of the orders that open chats show up to date. */
export class OrderCards {
  readonly #api: Pick<SignedIn<ConversationsApi>, 'orderStatuses'>;
  readonly #messages: MessageStore;
  /** By conversation, those that its open chat shows. */
  readonly #shown = new Map<
    string,
    { readonly messageIds: string; readonly orderIds: ReadonlySet<string> }
  >();
  readonly #waiting = new Set<string>();
  readonly #runs = new CoalescedRuns();
  #retry?: ReturnType<typeof setTimeout>;

  constructor(api: Pick<SignedIn<ConversationsApi>, 'orderStatuses'>, messages: MessageStore) {
    this.#api = api;
    this.#messages = messages;
  }

  /** To be called with everything that an open chat shows. */
  show(conversationId: string, messages: readonly ConversationMessageModel[]) {
    const cards = messages.filter(({ type }) => type === 'ORDER');
    const messageIds = cards.map(({ id }) => id).join();
    if ((this.#shown.get(conversationId)?.messageIds ?? '') === messageIds) return;
    const orderIds = cards.map(({ payload }) => payload?.orderId).filter((id) => typeof id === 'string');
    this.#shown.set(conversationId, { messageIds, orderIds: new Set(orderIds) });
    this.refresh(conversationId);
  }

  /** The chat has closed. */
  hide(conversationId: string) {
    this.#shown.delete(conversationId);
    if (this.#shown.size === 0) clearTimeout(this.#retry);
  }

  /** Asks the backend, if the chat is open and shows orders. */
  refresh(conversationId: string) {
    if (!this.#shown.get(conversationId)?.orderIds.size) return;
    this.#waiting.add(conversationId);
    void this.#runs.run(() => this.#refreshWaiting());
  }

  refreshAll() {
    for (const conversationId of this.#shown.keys()) this.refresh(conversationId);
  }

  /** Something has happened to an order. */
  orderChanged(orderId: string) {
    for (const [conversationId, { orderIds }] of this.#shown) {
      if (orderIds.has(orderId)) this.refresh(conversationId);
    }
  }

  close() {
    this.#shown.clear();
    this.#waiting.clear();
    clearTimeout(this.#retry);
  }

  async #refreshWaiting() {
    for (const conversationId of this.#waiting) {
      this.#waiting.delete(conversationId);
      const ids = [...(this.#shown.get(conversationId)?.orderIds ?? [])];
      try {
        for (let start = 0; start < ids.length; start += idsPerRequest) {
          const statuses = await this.#api.orderStatuses(
            conversationId,
            ids.slice(start, start + idsPerRequest),
          );
          await this.#messages.updateOrderStatuses(conversationId, statuses);
        }
      } catch (error) {
        // Nobody sees the cards any more, or nobody is signed in.
        if (!this.#shown.has(conversationId)) continue;
        console.warn('聊天订单状态同步失败，将在恢复连接或稍后重试', error);
        clearTimeout(this.#retry);
        this.#retry = setTimeout(() => this.refreshAll(), retryAfterMs);
      }
    }
  }
}
