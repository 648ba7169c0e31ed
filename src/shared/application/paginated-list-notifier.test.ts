import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, notifier } from '#runtime/providers/index.ts';
import type { ListPage } from './paginated-list.ts';
import { PaginatedListNotifier, reloadFromTop } from './paginated-list-notifier.ts';

const fetchPage = vi.fn<(page: number) => Promise<ListPage<string>>>();

class Letters extends PaginatedListNotifier<string> {
  protected fetchPage = fetchPage;
  readonly itemKey = (letter: string) => letter;
  takeOut = (letter: string) => this.remove(letter);
}
const letters = notifier('letters', () => new Letters(), { retry: false });

let container: Container;
const state = () => container.read(letters);
const shown = () => state().value?.items.join('');
const loadMore = () => container.notifier(letters).loadMore();

/** A server whose pages have two letters. */
const serve = (all: string) =>
  fetchPage.mockImplementation(async (page) => ({
    items: [...all.slice(page * 2 - 2, page * 2)],
    total: all.length,
  }));

beforeEach(async () => {
  container = new Container();
  serve('abcdef');
  container.listen(letters, () => {});
  await container.outcome(letters);
});
afterEach(() => container.dispose());

test('a list grows by pages, and is as long as before when it is loaded anew', async () => {
  await loadMore();
  expect(shown()).toBe('abcd');
  serve('xabcdef');
  fetchPage.mockClear();
  await container.refresh(letters);
  expect(shown()).toBe('xabc');
  expect(fetchPage).toHaveBeenCalledTimes(2);

  fetchPage.mockRejectedValueOnce('offline');
  await loadMore();
  expect(state().value).toMatchObject({ page: 2, isLoadingMore: false, loadMoreError: 'offline' });
  await loadMore();
  await loadMore();
  await loadMore();
  expect(shown()).toBe('xabcdef');
  expect(state().value?.loadMoreError).toBeUndefined();
});

test('a page that was on its way when the list is loaded anew is dropped, and leaves no spinner', async () => {
  const late = pendingAnswer<ListPage<string>>();
  fetchPage.mockReturnValueOnce(late.promise);
  const more = loadMore();
  expect(state().value?.isLoadingMore).toBe(true);
  fetchPage.mockRejectedValueOnce('offline');
  const reload = container.refresh(letters).catch((error) => error);
  late.resolve({ items: ['c', 'd'], total: 6 });
  await more;
  expect(await reload).toBe('offline');
  expect(state()).toMatchObject({ loading: false, value: { page: 1, isLoadingMore: false } });
  expect(shown()).toBe('ab');
});

test('a page that comes after the list couldn’t be loaded anew leaves it to be tried again', async () => {
  const retried = notifier('retried', () => new Letters());
  container.listen(retried, () => {});
  await container.outcome(retried);
  const late = pendingAnswer<ListPage<string>>();
  fetchPage.mockReturnValueOnce(late.promise);
  const more = container.notifier(retried).loadMore();
  serve('xyz');
  fetchPage.mockRejectedValueOnce('offline');
  container.invalidate(retried);
  await vi.waitFor(() => expect(container.read(retried).error).toBe('offline'));
  late.resolve({ items: ['c', 'd'], total: 6 });
  await more;
  await vi.waitFor(() => expect(container.read(retried).value?.items.join('')).toBe('xy'));
});

test('whatever is taken out, nothing behind it is missed', async () => {
  await loadMore();
  const { takeOut } = container.notifier(letters);
  serve('bcdef');
  takeOut('a');
  expect(state().value).toMatchObject({ total: 5 });
  await loadMore();
  expect(shown()).toBe('bcde');
  serve('ef');
  for (const letter of 'bcd') takeOut(letter);
  await loadMore();
  expect(shown()).toBe('ef');
  takeOut('e');
  takeOut('f');
  serve('');
  await container.refresh(letters);
  expect(shown()).toBe('');
});

test('a last page with nothing but what is shown already ends the list, and one before it leads to the next', async () => {
  await loadMore();
  // Two came in on top, so that each of these has moved on by a page.
  fetchPage.mockClear();
  serve('xyabcdef');
  await loadMore();
  expect(fetchPage.mock.calls).toEqual([[3], [4]]);
  expect(shown()).toBe('abcdef');
  expect(state().value).toMatchObject({ total: 8, page: 4 });
  fetchPage.mockImplementation(async () => ({ items: ['e', 'f'], total: 8 }));
  await loadMore();
  expect(state().value).toMatchObject({ total: 6, isLoadingMore: false, loadMoreError: undefined });
  expect(fetchPage).toHaveBeenCalledTimes(3);
});

test('whoever pulls a long list down waits for its first page only, and keeps all of it if that fails', async () => {
  await loadMore();
  await loadMore();
  fetchPage.mockClear().mockRejectedValueOnce('offline');
  await expect(reloadFromTop(container, letters)).rejects.toBe('offline');
  expect(shown()).toBe('abcdef');
  expect(state().error).toBe('offline');
  serve('xabcdef');
  await reloadFromTop(container, letters);
  expect(fetchPage.mock.calls).toEqual([[1], [1]]);
  expect(shown()).toBe('xa');
  await loadMore();
  expect(shown()).toBe('xabc');
});

test('a list that is loaded anew in part loses what has gone since its first page came', async () => {
  class Settled extends Letters {
    protected override canChange = () => false;
  }
  const settled = notifier('settled', () => new Settled());
  container.listen(settled, () => {});
  await container.outcome(settled);
  await container.notifier(settled).loadMore();
  serve('acdef');
  await container.notifier(settled).loadMore();
  await container.refresh(settled);
  expect(container.read(settled).value?.items.join('')).toBe('acdef');
});
