import { expect, test, vi } from 'vitest';
import { hasMore, type ListPage, PaginatedListController } from './paginated-list-controller.ts';

/** A list whose pages arrive when the test says so: `answers[0](page)`. */
function openList(initialPage?: ListPage<string>) {
  const answers: ((page: ListPage<string> | Promise<never>) => void)[] = [];
  const fetchPage = vi.fn((_page: number) => new Promise<ListPage<string>>((answer) => answers.push(answer)));
  const list = new PaginatedListController({ fetchPage, itemKey: (item) => item, initialPage });
  return { list, fetchPage, answers };
}

const page = (items: string, total: number): ListPage<string> => ({ items: [...items], total });
const shown = (list: PaginatedListController<string>) => list.state.items?.join('');

test('a page adds only what is new, and counts as read even if it is empty', async () => {
  const { list, fetchPage, answers } = openList(page('abc', 6));
  const second = list.loadMore();
  void list.loadMore();
  expect(fetchPage.mock.calls).toEqual([[2]]);
  answers[0]?.(page('cdd', 6));
  await second;
  expect(shown(list)).toBe('abcd');

  const third = list.loadMore();
  answers[1]?.(page('', 6));
  await third;
  expect(fetchPage).toHaveBeenLastCalledWith(3);
  expect(list.state).toMatchObject({ total: 4, isLoadingMore: false });
  expect(hasMore(list.state)).toBe(false);
});

test('a page that only repeats is asked for again while the server has more', async () => {
  const { list, fetchPage, answers } = openList(page('abc', 6));
  const second = list.loadMore();
  answers[0]?.(page('bc', 6));
  await second;
  expect(String(list.state.loadMoreError)).toBe('列表内容暂未更新，请重试');

  const again = list.loadMore();
  expect(fetchPage).toHaveBeenLastCalledWith(2);
  answers[1]?.(page('bc', 3));
  await again;
  expect(list.state).toMatchObject({ total: 3, loadMoreError: undefined });
});

test('a reload overtakes whatever still loads', async () => {
  const { list, answers } = openList(page('abc', 6));
  const more = list.loadMore();
  const overtaken = list.reload();
  expect(list.state).toMatchObject({ isLoadingMore: false, isRefreshing: true, isLoading: false });
  const reload = list.reload({ showLoading: true });
  expect(list.state.isLoading).toBe(true);
  answers[2]?.(page('xyz', 9));
  await reload;
  const settled = list.state;
  answers[0]?.(page('def', 6));
  answers[1]?.(page('old', 3));
  await Promise.all([more, overtaken]);
  expect(list.state).toBe(settled);
  expect(shown(list)).toBe('xyz');
});

test('a failed reload keeps what is there, and a disposed list hears no answer', async () => {
  const { list, fetchPage, answers } = openList();
  expect(list.state.isLoading).toBe(true);
  const first = list.reload();
  answers[0]?.(page('', 40));
  await first;
  expect(list.state).toMatchObject({ items: [], total: 0, isLoading: false });

  const failing = list.reload();
  answers[1]?.(Promise.reject(new Error('offline')));
  await failing;
  expect(list.state).toMatchObject({ items: [], error: new Error('offline'), isRefreshing: false });

  const late = list.reload();
  const before = list.state;
  list.dispose();
  answers[2]?.(page('late', 4));
  await late;
  await list.reload();
  expect(list.state).toBe(before);
  expect(fetchPage).toHaveBeenCalledTimes(3);
});
