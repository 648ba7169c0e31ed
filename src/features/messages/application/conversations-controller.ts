import type { ConversationModel } from '#api/conversations-models.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { AsyncNotifier, AsyncValue, command, notifier, provider } from '#runtime/providers/index.ts';
import type { PaginatedList } from '#shared/application/paginated-list.ts';
import { hasMore } from '#shared/application/paginated-list.ts';
import { conversationRepositoryProvider } from '../domain/conversation-repository.ts';
import { chatMediaMemoryCacheProvider } from './chat-media-memory-cache.ts';

/**
 * The conversations of the signed-in account, as `CorvaneListView` shows them. They come out of the store, which knows
 * of every change first; the backend is asked for what is new and for older pages.
 */
export class ConversationsController extends AsyncNotifier<PaginatedList<ConversationModel>> {
  readonly #latest = new LatestOnly();
  #stored: readonly ConversationModel[] = [];

  override async build(): Promise<PaginatedList<ConversationModel>> {
    const { ref } = this;
    const repository = ref.watch(conversationRepositoryProvider);
    const isLatest = this.#latest.begin();
    await new Promise<void>((resolve, reject) => {
      const receive = (conversations: readonly ConversationModel[]) => {
        if (ref.alive) this.#receive(conversations);
        resolve();
      };
      ref.onDispose(repository.watchConversations()(receive, reject));
    });
    if (this.#stored.length === 0) {
      const { page, total } = await repository.list();
      return { items: this.#stored, page, total };
    }
    const { page, total } = await repository.conversationSyncState();
    void this.#refresh(isLatest).catch(() => {});
    return { items: this.#stored, page: Math.max(page, 1), total: Math.max(total, this.#stored.length) };
  }

  /** Asks for the newest page; what is shown stays if that fails. */
  async reload(): Promise<void> {
    const { ref } = this;
    const isLatest = this.#latest.begin();
    try {
      await this.#refresh(isLatest);
    } catch (error) {
      if (ref.alive && isLatest() && !this.state.hasValue) this.state = AsyncValue.failed(error);
    }
  }

  /** For the return to the app: also learns what happened while it was away. */
  async resume(): Promise<void> {
    const repository = this.ref.read(conversationRepositoryProvider);
    await repository.reconnect().catch(() => {});
    await this.reload();
  }

  async loadMore(): Promise<void> {
    const { ref } = this;
    const { value: before } = this.state;
    if (!before || before.isLoadingMore || !hasMore(before)) return;
    const isLatest = this.#latest.begin();
    this.#show({ isLoadingMore: true, loadMoreError: undefined });
    try {
      const { items, page, total } = await ref.read(conversationRepositoryProvider).list(before.page + 1);
      if (!ref.alive || !isLatest()) return;
      this.#show({ isLoadingMore: false, page, total: items.length > 0 ? total : this.#stored.length });
    } catch (loadMoreError) {
      if (ref.alive && isLatest()) this.#show({ isLoadingMore: false, loadMoreError });
    }
  }

  markRead(conversationId: string, throughSequence?: number): Promise<void> {
    return this.ref.read(conversationRepositoryProvider).markRead(conversationId, throughSequence);
  }

  /** Removes what this device has of it; the other side keeps everything. */
  async clearConversation(conversationId: string): Promise<void> {
    const { ref } = this;
    const wasShown = this.#stored.some(({ id }) => id === conversationId);
    await ref.read(conversationRepositoryProvider).clearConversation(conversationId);
    ref.read(chatMediaMemoryCacheProvider).clearConversation(conversationId);
    const total = this.state.value?.total ?? 0;
    if (ref.alive && wasShown && total > 0) this.#show({ total: total - 1 });
  }

  /** The conversation with this person, whether there was one or not. */
  async createDirect(targetAccountId: string): Promise<ConversationModel> {
    const { ref } = this;
    const conversation = await beginConversation(ref, targetAccountId);
    if (ref.alive) void this.#refresh(this.#latest.begin()).catch(() => {});
    return conversation;
  }

  /** What a page needs that opens the chat with somebody. One that is known needs no network. */
  async prepareDirectChat(accountId: string): Promise<ConversationModel> {
    const known = this.state.value?.items.find(({ counterpart }) => counterpart.id === accountId);
    return known ?? this.createDirect(accountId);
  }

  #receive(conversations: readonly ConversationModel[]) {
    this.#stored = conversations;
    // Before the first answer an empty store says nothing about whether there are conversations.
    if (this.state.hasValue || conversations.length > 0) this.#show({});
  }

  async #refresh(isLatest: () => boolean) {
    const { ref } = this;
    // The next page that is on its way isn't taken in any more.
    if (this.state.value?.isLoadingMore) this.#show({ isLoadingMore: false });
    const { page, total } = await ref.read(conversationRepositoryProvider).list();
    if (!ref.alive || !isLatest()) return;
    this.#show({ page, total, loadMoreError: undefined });
  }

  /** Shows what is stored, with these changes. */
  #show(changes: Partial<PaginatedList<ConversationModel>>) {
    const items = this.#stored;
    const { total, ...list } = { page: 1, total: 0, ...this.state.value, ...changes };
    const next = AsyncValue.of({ ...list, items, total: Math.max(total, items.length) });
    this.state = this.state.loading ? next.toLoading() : next;
  }
}

/** The conversation with an account, which the backend makes once. */
export const beginConversation = command('beginConversation', {
  send: (ref, accountId: string) => ref.read(conversationRepositoryProvider).createDirect(accountId),
  by: (accountId: string) => accountId,
  find: 'again',
  tellsElsewhere: false,
});

export const conversationsProvider = notifier('conversations', () => new ConversationsController(), {
  keep: 'untilSignOut',
});

/** For the badges of the shells and of the launcher's icon. */
export const unreadMessagesProvider = provider('unreadMessages', (ref) =>
  ref.watch(
    conversationsProvider,
    ({ value }) => value?.items.reduce((sum, { unreadCount }) => sum + unreadCount, 0) ?? 0,
  ),
);
