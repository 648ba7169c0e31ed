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
export const hasMore = <T>({ items, total }: PaginatedListState<T>) =>
  items !== undefined && items.length < total;

/**
 * Loads a list page by page. A page that repeats items, because the list moved on meanwhile, adds only the new
 * ones. Nothing here fails: failures are part of the state.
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

  /** Loads the first page anew. What is there stays until then, and after a failure. */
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
    if (this.#isDisposed || before.isRefreshing || before.isLoadingMore || !hasMore(before)) return;
    const isLatest = this.#latest.begin();
    this.update({ isLoadingMore: true, loadMoreError: undefined });
    let outcome: Partial<PaginatedListState<T>>;
    try {
      outcome = this.#withNextPage(before, await this.#source.fetchPage(before.page + 1));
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

  #withNextPage({ items: known = [], page }: PaginatedListState<T>, next: ListPage<T>) {
    const keyOf = (item: T) => this.#source.itemKey(item);
    const keys = new Set(known.map(keyOf));
    const newItems = next.items.filter((item) => !keys.has(keyOf(item)) && keys.add(keyOf(item)));
    if (next.items.length > 0 && newItems.length === 0 && known.length < next.total) {
      // Counting this page as read would ask for the one behind it, and so on without an end.
      throw new StateError('列表内容暂未更新，请重试');
    }
    const all = [...known, ...newItems];
    return { items: all, page: page + 1, total: next.items.length === 0 ? all.length : next.total };
  }
}

/** A server may count items that it doesn't hand out: an empty page is the end of the list. */
const firstPage = <T>({ items, total }: ListPage<T>) => ({
  items,
  page: 1,
  total: items.length === 0 ? 0 : total,
});
