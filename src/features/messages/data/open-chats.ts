import { Broadcast } from '#runtime/broadcast.ts';
import type { Followable } from '#runtime/providers/index.ts';
import { type ConversationMessageSnapshot, messagePageSize } from '../domain/conversation-repository.ts';
import type { MessageStore } from './message-store.ts';

/** Read beyond what is shown, so that a message that arrives shows without a second query. */
const spareMessages = 30;

interface OpenChat {
  observers: number;
  /** How many messages were asked for. */
  size: number;
  readonly grown: Broadcast;
}

interface OpenChatListener {
  readonly onShown: (conversationId: string, snapshot: ConversationMessageSnapshot) => void;
  readonly onClosed: (conversationId: string) => void;
}

/** The conversations that somebody looks at, and how much of each. */
export class OpenChats {
  readonly #messages: MessageStore;
  readonly #listener: OpenChatListener;
  readonly #open = new Map<string, OpenChat>();

  constructor(messages: MessageStore, listener: OpenChatListener) {
    this.#messages = messages;
    this.#listener = listener;
  }

  get ids(): readonly string[] {
    return [...this.#open.keys()];
  }

  has(conversationId: string) {
    return this.#open.has(conversationId);
  }

  pagesOf(conversationId: string) {
    return Math.ceil((this.#open.get(conversationId)?.size ?? messagePageSize) / messagePageSize);
  }

  /** Has those who follow the conversation see this many pages at least. */
  grow(conversationId: string, pages: number) {
    const chat = this.#open.get(conversationId);
    if (!chat || chat.size >= pages * messagePageSize) return;
    chat.size = pages * messagePageSize;
    chat.grown.emit();
  }

  /** Follows the newest messages. What arrives while they are shown pushes none out. */
  follow(conversationId: string): Followable<ConversationMessageSnapshot> {
    return (emit, fail) => {
      const chat = this.#enter(conversationId);
      const queries = new Set<() => void>();
      let limit = 0;
      /** Places for what has arrived since. */
      let extra = 0;
      let lastTotal: number | undefined;

      const receive = ({ messages, total }: ConversationMessageSnapshot) => {
        const arrived = total - (lastTotal ?? total);
        lastTotal = total;
        const isFull = messages.length > chat.size + extra;
        // So many at once are no news but a log that is caught up: it would all come to be shown.
        if (isFull && arrived > 0 && arrived <= spareMessages) extra += arrived;
        const size = chat.size + extra;
        const snapshot = { messages: messages.slice(-size), total };
        this.#listener.onShown(conversationId, snapshot);
        emit(snapshot);
        if (size + spareMessages / 2 > limit) query();
      };
      const stop = (outdated: Iterable<() => void>) => {
        for (const end of outdated) {
          end();
          queries.delete(end);
        }
      };
      const query = () => {
        limit = chat.size + extra + spareMessages;
        // They end with the first result of the next one, which brings only the rows that they lack.
        const outdated = [...queries];
        const followed = this.#messages.watchMessageSnapshots(conversationId, limit);
        queries.add(
          followed((snapshot) => {
            stop(outdated.splice(0));
            receive(snapshot);
          }, fail),
        );
      };
      const stopGrowing = chat.grown.listen(query);
      query();
      return () => {
        stopGrowing();
        stop(queries);
        this.#leave(conversationId, chat);
      };
    };
  }

  #enter(conversationId: string): OpenChat {
    const chat = this.#open.get(conversationId) ?? {
      observers: 0,
      size: messagePageSize,
      grown: new Broadcast(),
    };
    chat.observers += 1;
    this.#open.set(conversationId, chat);
    return chat;
  }

  #leave(conversationId: string, chat: OpenChat) {
    chat.observers -= 1;
    if (chat.observers > 0) return;
    this.#open.delete(conversationId);
    this.#listener.onClosed(conversationId);
  }
}
