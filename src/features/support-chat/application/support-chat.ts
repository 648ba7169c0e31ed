import { ApiException, isUnanswered } from '#api/client/errors.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import { asyncProvider, type Followable, followed, Notifier, notifier } from '#runtime/providers/index.ts';
import { paginatedList } from '#shared/application/paginated-list-notifier.ts';
import {
  type SupportChatRepository,
  supportChatRepositoryProvider,
} from '../domain/support-chat-repository.ts';

/** The id of the conversation. One that this device knows opens at once, and stays unless the backend refuses it. */
export const supportChatProvider = followed(
  'supportChat',
  (ref): Followable<string> => {
    const repository = ref.watch(supportChatRepositoryProvider);
    return (emit, fail) => {
      openConversation(repository, emit).catch(fail);
      return () => {};
    };
  },
  { retry: false },
);

async function openConversation(repository: SupportChatRepository, emit: (id: string) => void) {
  const opening = repository.open();
  // It may fail before its turn comes below.
  opening.catch(() => undefined);
  const stored = await repository.storedConversationId().catch(() => undefined);
  if (stored !== undefined) emit(stored);
  try {
    emit(await opening);
  } catch (error) {
    if (stored === undefined || !isUnreachable(error)) throw error;
  }
}

/** Unlike `isOutOfReach`: whoever asks too often, or gets an answer that this app can't read, is told so. */
const isUnreachable = (error: unknown) =>
  error instanceof ApiException ? error.statusCode >= 500 : isUnanswered(error);

const pageSize = 50;

/** How many messages of the past the open chat shows. */
class SupportHistoryLength extends Notifier<number> {
  build() {
    return pageSize;
  }

  readonly extend = () => {
    this.state += pageSize;
  };
}
export const supportHistoryLengthProvider = notifier(
  'supportHistoryLength',
  () => new SupportHistoryLength(),
);

export const supportMessagesProvider = followed('supportMessages', (ref) => {
  const repository = ref.watch(supportChatRepositoryProvider);
  const conversationId = ref.watch(supportChatProvider, ({ value }) => value);
  const length = ref.watch(supportHistoryLengthProvider);
  return conversationId === undefined ? undefined : repository.watchChat(conversationId, length);
});

interface SupportNewsState {
  /** The device has all that the backend had the last time. */
  readonly isUpToDate: boolean;
  /** Why the backend couldn't be asked the last time. */
  readonly error?: unknown;
}

/** Asks the backend for news of the open chat; the page polls with it. */
class SupportNews extends Notifier<SupportNewsState> {
  readonly #runs = new CoalescedRuns();

  build(): SupportNewsState {
    return { isUpToDate: false };
  }

  readonly fetch = (): Promise<void> =>
    this.#runs.run(async () => {
      const { ref } = this;
      const conversationId = ref.read(supportChatProvider).value;
      if (!ref.alive || conversationId === undefined) return;
      try {
        const hasNews = await ref.read(supportChatRepositoryProvider).sync(conversationId);
        if (!ref.alive) return;
        if (!this.state.isUpToDate) this.state = { isUpToDate: true };
        if (hasNews) ref.invalidate(supportSummaryProvider);
      } catch (error) {
        if (ref.alive) this.state = { isUpToDate: false, error };
      }
    });
}
export const supportNewsProvider = notifier('supportNews', () => new SupportNews());

/** How much the customer hasn't read, and the last line of the chat. Nothing for who never wrote. */
export const supportSummaryProvider = asyncProvider('supportSummary', (ref) =>
  ref.watch(supportChatRepositoryProvider).summary(),
);

const ordersPerPage = 30;

/** The orders that the customer can ask about, as customer and as technician. */
export const supportOrdersProvider = paginatedList('supportOrders', async (ref, page) => {
  const items = await ref.read(supportChatRepositoryProvider).orders(page);
  // Nobody tells how many there are: a full page is the only sign of more.
  return { items, total: items.length === ordersPerPage ? Number.POSITIVE_INFINITY : 0 };
});
