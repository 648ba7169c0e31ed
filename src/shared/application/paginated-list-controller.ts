import { StateError } from '#core/errors/state-error.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { StateHolder } from '#runtime/state-holder.ts';

export interface ListPage<T> {
  readonly items: readonly T[];
  /** How many items the whole list has on the server. */
  readonly total: number;
}

export interface PaginatedListState<T> {
  /** Nothing until the first load has succeeded. */
  readonly items?: readonly T[];
  readonly total: number;
  /** The last page that `items` has. */
  readonly page: number;
  /** Why the last reload failed. */
  readonly error?: unknown;
  /** Why the next page could not be added. */
  readonly loadMoreError?: unknown;
  /** A reload is under way that wants to be seen as such. */
  readonly isLoading: boolean;
  readonly isRefreshing: boolean;
  readonly isLoadingMore: boolean;
}

export interface PaginatedListSource<T> {
  /** Pages are counted from 1. */
  fetchPage(page: number): Promise<ListPage<T>>;
  /** What makes an item the same one on two pages. */
  itemKey(item: T): string;
  /** A first page that is at hand already. */
  initialPage?: ListPage<T> | undefined;
}

/** Whether the server has more than is shown. */
export const hasMore = ({ items, total }: { items?: readonly unknown[]; total: number }) =>
  items !== undefined && items.length < total;

/** A server may count items that it doesn't hand out: an empty page is the end of the list. */
export const firstPage = <T>({ items, total }: ListPage<T>) => ({
  items,
  page: 1,
  total: items.length === 0 ? 0 : total,
});

/** Adds what is new on the next page. A page that has nothing new, although there should be more, is an error. */
export function withNextPage<T>(
  { items: known, page }: { items: readonly T[]; page: number },
  next: ListPage<T>,
  itemKey: (item: T) => string,
) {
  const keys = new Set(known.map(itemKey));
  const newItems = next.items.filter((item) => !keys.has(itemKey(item)) && keys.add(itemKey(item)));
  if (next.items.length > 0 && newItems.length === 0 && known.length < next.total) {
    // Counting this page as read would ask for the one behind it, and so on without an end.
    throw new StateError('列表内容暂未更新，请重试');
  }
  const items = [...known, ...newItems];
  return { items, page: page + 1, total: next.items.length === 0 ? items.length : next.total };
}

/**
 * Loads a list page by page, for one screen. Nothing here fails: failures are part of the state. A list that others
 * read too is a `PaginatedListNotifier`.
 */
export class PaginatedListController<T> extends StateHolder<PaginatedListState<T>> {
  readonly #source: PaginatedListSource<T>;
  readonly #latest = new LatestOnly();
  #isDisposed = false;

  constructor(source: PaginatedListSource<T>) {
    super({
      ...(source.initialPage ? firstPage(source.initialPage) : { total: 0, page: 1 }),
      isLoading: !source.initialPage,
      isRefreshing: false,
      isLoadingMore: false,
    });
    this.#source = source;
  }

  /** Loads the first page again. What is there stays until then, and after a failure. */
  async reload({ showLoading = false } = {}): Promise<void> {
    if (this.#isDisposed) return;
    const isLatest = this.#latest.begin();
    this.update({
      isRefreshing: true,
      isLoading: showLoading || !this.state.items,
      isLoadingMore: false,
      error: undefined,
      loadMoreError: undefined,
    });
    let outcome: Partial<PaginatedListState<T>>;
    try {
      outcome = firstPage(await this.#source.fetchPage(1));
    } catch (error) {
      outcome = { error };
    }
    if (isLatest()) this.update({ ...outcome, isLoading: false, isRefreshing: false });
  }

  /** Adds the next page. Does nothing while the list is loading, or when there is none. */
  async loadMore(): Promise<void> {
    const before = this.state;
    const { items, page, isRefreshing, isLoadingMore } = before;
    if (this.#isDisposed || isRefreshing || isLoadingMore || !items || !hasMore(before)) return;
    const isLatest = this.#latest.begin();
    this.update({ isLoadingMore: true, loadMoreError: undefined });
    let outcome: Partial<PaginatedListState<T>>;
    try {
      const next = await this.#source.fetchPage(page + 1);
      outcome = withNextPage({ items, page }, next, (item) => this.#source.itemKey(item));
    } catch (loadMoreError) {
      outcome = { loadMoreError };
    }
    if (isLatest()) this.update({ ...outcome, isLoadingMore: false });
  }

  /** What still loads is dropped. */
  dispose(): void {
    this.#isDisposed = true;
    this.#latest.cancel();
  }
}
