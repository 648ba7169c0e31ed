/*
 * Drives the conversations controller through a fake repository whose two sources are steered
 * apart: `store` pushes what the device holds, and `list` plays the backend's pages. The shown
 * items come from the store, while a page contributes its number and total, so `shown` gives both
 * the ids and the count. `open` has to run before `shown` or `store`, because it makes the
 * container and sets `store` during the subscription.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ConversationModel, ConversationPageModel } from '#api/conversations-models.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import {
  type ConversationRepository,
  conversationRepositoryProvider,
} from '../domain/conversation-repository.ts';
import { conversationsProvider, unreadMessagesProvider } from './conversations-controller.ts';

/**
 * The account's id differs from the chat's, as `account a` does from `a`, so a lookup by person
 * can't succeed by comparing chat ids.
 */
const chat = (id: string, unreadCount = 0) =>
  ({ id, counterpart: { id: `account ${id}` }, unreadCount }) as ConversationModel;
const page = (number: number, total: number, ...items: ConversationModel[]) =>
  ({
    items,
    page: number,
    pageSize: 20,
    total,
    suppressedConversationIds: [],
  }) satisfies ConversationPageModel;

const list = vi.fn<ConversationRepository['list']>();
let store: (conversations: readonly ConversationModel[]) => void;
let container: Container;

/** The repository tells what is stored at once, and again when it changes. */
function open(stored: readonly ConversationModel[]) {
  const repository: Partial<ConversationRepository> = {
    list,
    watchConversations: () => (emit) => {
      store = emit;
      emit(stored);
      return () => {};
    },
    conversationSyncState: async () => ({ page: 1, total: stored.length }),
    createDirect: async (accountId) =>
      ({ ...chat('new'), counterpart: { id: accountId } }) as ConversationModel,
    markRead: () => Promise.reject(new Error('No network')),
    clearConversation: async () => store([]),
  };
  container = new Container([override(conversationRepositoryProvider, repository as ConversationRepository)]);
  container.listen(conversationsProvider, () => {});
}
/**
 * A value wins over an error, so a failed request over a shown list still reads as that list.
 */
const shown = () => {
  const { value, hasError } = container.read(conversationsProvider);
  return value ? [value.items.map(({ id }) => id).join(), value.total] : hasError ? 'failed' : 'loading';
};

beforeEach(() => {
  // Also drops queued answers and the default rejection, which would otherwise reach the next
  // test.
  list.mockReset();
});
afterEach(() => container.dispose());

test('without anything stored the first answer decides, and an empty store says nothing before', async () => {
  let answer = (_: ConversationPageModel) => {};
  list.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  open([]);
  await vi.waitFor(() => expect(list).toHaveBeenCalled());
  store([]);
  expect(shown()).toBe('loading');
  // The items are taken from the store and the total from the answer, so `a` has to be stored for
  // the result to be `a` with 3.
  store([chat('a', 2)]);
  answer(page(1, 3, chat('a', 2)));
  await vi.waitFor(() => expect(shown()).toEqual(['a', 3]));
  expect(container.read(unreadMessagesProvider)).toBe(2);
});

test('what is stored shows at once, and failures leave it there', async () => {
  list.mockRejectedValue(new Error('No network'));
  open([chat('a'), chat('b')]);
  await vi.waitFor(() => expect(shown()).toEqual(['a,b', 2]));
  const controller = container.notifier(conversationsProvider);
  await controller.reload();
  list.mockResolvedValueOnce(page(1, 30, chat('a'), chat('b')));
  await controller.reload();
  expect(shown()).toEqual(['a,b', 30]);
  await controller.loadMore();
  expect(container.read(conversationsProvider).value).toMatchObject({
    isLoadingMore: false,
    loadMoreError: {},
  });
  // A backend may count what it doesn't hand out.
  list.mockResolvedValueOnce(page(2, 30));
  // The page is empty, so the total falls from 30 to the 2 stored conversations.
  await controller.loadMore();
  expect(shown()).toEqual(['a,b', 2]);
  // The fake empties the whole store, yet the total goes down by one, from 2 to 1, for the one
  // conversation that was cleared.
  await controller.clearConversation('a');
  expect(shown()).toEqual(['', 1]);
});

test('a reload that fails leaves no spinner of the next page behind', async () => {
  list.mockRejectedValue(new Error('No network'));
  open([chat('a'), chat('b')]);
  await vi.waitFor(() => expect(shown()).toEqual(['a,b', 2]));
  const controller = container.notifier(conversationsProvider);
  await controller.reload();
  list.mockResolvedValueOnce(page(1, 30, chat('a'), chat('b')));
  await controller.reload();
  const next = pendingAnswer<ConversationPageModel>();
  list.mockReturnValueOnce(next.promise);
  // `loadMore` calls `list` before it first waits, so it takes the pending answer and the reload
  // gets the rejection. The reload resets the spinner, and the late page is then ignored as
  // outdated.
  const loading = controller.loadMore();
  await controller.reload();
  next.resolve(page(2, 30, chat('c')));
  await loading;
  expect(container.read(conversationsProvider).value?.isLoadingMore).toBe(false);
});

test('the chat with somebody needs no network if it is known', async () => {
  list.mockRejectedValue(new Error('No network'));
  open([chat('a')]);
  const controller = container.notifier(conversationsProvider);
  await vi.waitFor(() => expect(shown()).toEqual(['a', 1]));
  expect(await controller.prepareDirectChat('account a')).toMatchObject({ id: 'a' });
  // No known chat has this account, so one is created; the refresh after that fails unnoticed.
  expect(await controller.prepareDirectChat('b')).toMatchObject({ id: 'new' });
});
