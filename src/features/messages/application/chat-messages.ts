import { ApiException } from '#api/client/errors.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { asyncProvider, family, followed, Notifier, notifier } from '#runtime/providers/index.ts';
import {
  type ConversationMessageSnapshot,
  conversationRepositoryProvider,
  messagePageSize,
} from '../domain/conversation-repository.ts';

/** The newest messages of an open chat. Whoever opens it or returns to it also learns what is new at the backend. */
export const chatMessagesProvider = family((conversationId: string) =>
  followed<ConversationMessageSnapshot>('chatMessages', (ref) => {
    const repository = ref.watch(conversationRepositoryProvider);
    ref.onDispose(
      lifecycle.listen((state) => {
        if (state === 'resumed') repository.fetchNew(conversationId).catch(() => {});
      }),
    );
    return (emit, fail) => {
      const fetching = repository.fetchNew(conversationId);
      fetching.catch(() => {});
      let latest: ConversationMessageSnapshot;
      let hadMessages = false;
      return repository.watchMessageSnapshots(conversationId)((snapshot) => {
        latest = snapshot;
        hadMessages ||= snapshot.total > 0;
        if (hadMessages) return emit(snapshot);
        // A device that never had messages of a chat may only not have fetched them yet.
        fetching.then(
          () => latest === snapshot && emit(snapshot),
          (error) => latest === snapshot && fail(error),
        );
      }, fail);
    };
  }),
);

interface OlderMessagesState {
  readonly isLoading: boolean;
  readonly error?: unknown;
}

/** Brings older messages into the chat, a page at a time. */
class OlderMessages extends Notifier<OlderMessagesState> {
  readonly #conversationId: string;

  constructor(conversationId: string) {
    super();
    this.#conversationId = conversationId;
  }

  build(): OlderMessagesState {
    return { isLoading: false };
  }

  async load(): Promise<void> {
    const { ref } = this;
    const shown = ref.read(chatMessagesProvider(this.#conversationId)).value;
    if (this.state.isLoading || !shown || shown.messages.length >= shown.total) return;
    this.state = { isLoading: true };
    try {
      const pages = Math.floor(shown.messages.length / messagePageSize);
      // Whoever goes far back gets more at a time: each step reads all that is shown again.
      const nextPage = pages + 1 + Math.floor(pages / 4);
      await ref.read(conversationRepositoryProvider).messages(this.#conversationId, nextPage);
      if (ref.alive) this.state = { isLoading: false };
    } catch (error) {
      if (ref.alive) this.state = { isLoading: false, error };
    }
  }
}

export const olderMessagesProvider = family((conversationId: string) =>
  notifier('olderMessages', () => new OlderMessages(conversationId)),
);

/** What the signed-in technician may recommend in this conversation; nothing for customers. */
export const shareableServiceItemsProvider = family((conversationId: string) =>
  asyncProvider('shareableServiceItems', async (ref) => {
    try {
      return await ref.watch(conversationRepositoryProvider).shareableServiceItems(conversationId);
    } catch (error) {
      // A refusal stays one, however often the chat asks.
      if (error instanceof ApiException && error.effect === 'refused') return [];
      throw error;
    }
  }),
);
