import { ServerClock } from '#api/client/server-clock.ts';
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import { Notifier } from '#runtime/providers/index.ts';
import { todayProvider } from '#shared/application/today.ts';
import type { ChatPreparedMedia } from '#shared/ui/chat/chat-media-preparation.tsx';
import { type ChatEntry, chatEntries, isLocalMessage, messageIdentity } from '../domain/chat-entries.ts';
import { conversationRepositoryProvider, messagePageSize } from '../domain/conversation-repository.ts';
import { localId } from '../domain/local-id.ts';
import { chatMessagesProvider } from './chat-messages.ts';

interface ChatDisplayState {
  /** Oldest first. */
  readonly entries: readonly ChatEntry[];
  /** How many newer messages wait because the person reads older ones. */
  readonly heldCount: number;
  /** Another number asks the list to go to the newest message. */
  readonly waysToNewest: number;
  /** Stands below the messages while the phone's album hands over what was chosen. */
  readonly preparation?: ChatPreparedMedia | undefined;
}

/**
 * Decides what an open chat shows of its messages. Who reads older ones isn't disturbed: what arrives meanwhile is held
 * back and counted, and also stays unread. The page makes one for itself.
 */
export class ChatDisplay extends Notifier<ChatDisplayState> {
  readonly #conversationId: string;
  readonly #accountId: string;
  readonly #isNearNewest: () => boolean;
  #stored: readonly ConversationMessageModel[] = [];
  #hasOlder = false;
  /** What the person has just written, until the store has it. */
  #written: readonly ConversationMessageModel[] = [];
  #all: readonly ConversationMessageModel[] = [];
  #held: ReadonlySet<string> = new Set();
  #expectsOwn = false;

  /** `isNearNewest` says whether the person has the newest message in sight. */
  constructor(conversationId: string, accountId: string, isNearNewest: () => boolean) {
    super();
    this.#conversationId = conversationId;
    this.#accountId = accountId;
    this.#isNearNewest = isNearNewest;
  }

  build(): ChatDisplayState {
    const { ref } = this;
    const messages = chatMessagesProvider(this.#conversationId);
    ref.listen(messages, ({ value }) => {
      if (!value) return;
      this.#hasOlder = value.messages.length < value.total;
      this.#receive(value.messages);
    });
    // The days above the messages have other names then.
    ref.listen(todayProvider, () => this.update(this.#shown()));
    this.#stored = ref.read(messages).value?.messages ?? [];
    this.#written = [];
    this.#all = this.#stored;
    this.#held = new Set();
    this.#expectsOwn = false;
    return { ...this.#shown(), waysToNewest: 0 };
  }

  /** The person is sending something: the list goes there, however far up it is. */
  expectOwnMessage(isExpected = true) {
    this.#expectsOwn = isExpected;
  }

  /** Shows a text before it is stored, which takes a moment. If that fails, the text goes again. */
  async sendText(clientMessageId: string, content: string) {
    const message = writtenMessage(this.#conversationId, this.#accountId, clientMessageId, content);
    this.#written = [...this.#written, message];
    this.#receive(this.#stored);
    try {
      const repository = this.ref.read(conversationRepositoryProvider);
      await repository.send(this.#conversationId, clientMessageId, content);
    } catch (error) {
      this.#written = this.#written.filter((written) => written !== message);
      this.#receive(this.#stored);
      throw error;
    }
  }

  prepare(preparation: ChatPreparedMedia | undefined) {
    this.update({ preparation });
  }

  /** Shows what was held back, too. */
  goToNewest() {
    this.#held = new Set();
    this.update({ ...this.#shown(), waysToNewest: this.state.waysToNewest + 1 });
  }

  /** The person has come to the newest message by themselves. */
  reveal() {
    if (this.#held.size > 0) this.goToNewest();
  }

  #receive(stored: readonly ConversationMessageModel[]) {
    this.#stored = stored;
    this.#written = this.#written.filter(
      ({ clientMessageId }) => !stored.some((message) => message.clientMessageId === clientMessageId),
    );
    const messages = [...stored, ...this.#written];
    const known = new Set(this.#all.map(messageIdentity));
    const isNew = (message: ConversationMessageModel) => !known.has(messageIdentity(message));
    const isOwn = (message: ConversationMessageModel) =>
      isLocalMessage(message) || message.sender?.id === this.#accountId;
    const bringsOwn = this.#expectsOwn && messages.some((message) => isNew(message) && isOwn(message));
    const isReading = !bringsOwn && !this.#isNearNewest();
    // So much has come at once that it pushes out what the person reads. It shows when that is back.
    if (isReading && this.#isPushedOut(stored)) return this.#growStored();
    // After a long absence so much is new that nothing is left of what was shown, but for what still waits to be sent.
    const isShown = (message: ConversationMessageModel) =>
      !isNew(message) && !isLocalMessage(message) && !this.#held.has(messageIdentity(message));
    const isReplaced = this.#all.length > 0 && !messages.some(isShown);
    const holds = !isReplaced && isReading;
    this.#held = holds ? this.#stillHeld(messages, isNew) : new Set();
    this.#all = messages;

    if (bringsOwn) this.#expectsOwn = false;
    this.update({
      ...this.#shown(),
      waysToNewest: this.state.waysToNewest + Number(bringsOwn || isReplaced),
    });
  }

  #isPushedOut(stored: readonly ConversationMessageModel[]) {
    const [before = 0, now = Number.POSITIVE_INFINITY] = [this.#all, stored].map(
      (messages) => messages.find(({ sequence }) => sequence > 0)?.sequence,
    );
    return this.#hasOlder && before > 0 && now > before;
  }

  #growStored() {
    const pages = Math.ceil((this.#stored.length * 2) / messagePageSize);
    const repository = this.ref.read(conversationRepositoryProvider);
    repository.messages(this.#conversationId, pages).catch(() => {});
  }

  /** Adds what is newer than everything so far. Older pages may come in at any time. */
  #stillHeld(
    messages: readonly ConversationMessageModel[],
    isNew: (message: ConversationMessageModel) => boolean,
  ) {
    // What waits to be sent stays last, so a message that arrives stands before it.
    const lastKnown = messages.filter((message) => !isNew(message) && !isLocalMessage(message)).at(-1);
    const arrived = messages.slice(lastKnown ? messages.indexOf(lastKnown) + 1 : 0).filter(isNew);
    const held = messages.filter((message) => this.#held.has(messageIdentity(message)));
    return new Set([...held, ...arrived].map(messageIdentity));
  }

  #shown() {
    const messages = this.#all.filter((message) => !this.#held.has(messageIdentity(message)));
    return { entries: chatEntries(messages, this.#accountId), heldCount: this.#held.size };
  }
}

const writtenMessage = (
  conversationId: string,
  accountId: string,
  clientMessageId: string,
  content: string,
): ConversationMessageModel => ({
  id: localId(clientMessageId),
  conversationId,
  clientMessageId,
  sender: { id: accountId, displayName: '', avatarUrl: undefined, isWorker: false },
  type: 'TEXT',
  content,
  payload: undefined,
  sequence: 0,
  editedAt: undefined,
  deletedAt: undefined,
  // The store dates it by the same clock: nothing jumps on a phone whose own one is wrong.
  createdAt: ServerClock.instance.now(),
  deliveryState: 'queued',
});
