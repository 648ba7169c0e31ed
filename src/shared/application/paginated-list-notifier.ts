import { StateError } from '#core/errors/state-error.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { AsyncNotifier, AsyncValue, notifier, type Ref } from '#runtime/providers/index.ts';
import { firstPage, hasMore, type ListPage, type PaginatedList, withNextPage } from './paginated-list.ts';

/**
 * A provider's list that grows page by page. `LoadedList` shows it.
 *
 * ```ts
 * class Coupons extends PaginatedListNotifier<Coupon> {
 *   protected fetchPage = (page: number) => this.ref.read(couponRepository).list(page, 20);
 *   protected itemKey = (coupon: Coupon) => coupon.id;
 * }
 * const couponsProvider = notifier('coupons', () => new Coupons());
 * ```
 *
 * What else the pages bring, such as a summary, is kept beside the items: the newest page's.
 */
export abstract class PaginatedListNotifier<T, More extends object = object> extends AsyncNotifier<
  PaginatedList<T> & More
> {
  readonly #latest = new LatestOnly();
  /** Taken from the fullest first page, unless a subclass knows. */
  protected pageSize = 1;

  /** Pages are counted from 1. */
  protected abstract fetchPage(page: number): Promise<ListPage<T> & More>;
  /** What makes an item the same one on two pages. */
  protected abstract itemKey(item: T): string;

  override build(): Promise<PaginatedList<T> & More> {
    return this.loadPages();
  }

  /** Loads as many pages as are shown: whoever reads further down, or comes back there, finds their place. */
  protected async loadPages(
    count = Math.ceil((this.state.value?.items.length ?? 0) / this.pageSize) || 1,
  ): Promise<PaginatedList<T> & More> {
    const [first, ...others] = await Promise.all(
      Array.from({ length: count }, (_, index) => this.fetchPage(index + 1)),
    );
    this.pageSize = Math.max(this.pageSize, first?.items.length ?? 0);
    let list = { ...(first as ListPage<T> & More), ...firstPage(first as ListPage<T>) };
    for (const next of others) {
      if (!hasMore(list)) break;
      list = { ...next, ...withNextPage(list, next, (item) => this.itemKey(item)) };
    }
    return list;
  }

  /**
   * For a list whose newest items come first, and which follows what any answer brings: loads what is new on top, and the
   * pages further down on which an item is still `open`. Only if the server counts other items than that, all are loaded.
   */
  protected async loadNewest(open: (item: T) => boolean): Promise<PaginatedList<T> & More> {
    if ((this.state.value?.items.length ?? 0) <= this.pageSize) return this.loadPages();
    const first = await this.fetchPage(1);
    const onTop = new Set(first.items.map((item) => this.itemKey(item)));
    const { value: before } = this.state;
    const known = before?.items.filter((item) => onTop.has(this.itemKey(item))).length ?? 0;
    const added = onTop.size - known;
    if (!before || known === 0 || first.total !== before.total + added) return this.loadPages();

    const pages = before.items.map((item, place) =>
      open(item) ? Math.floor((place + added) / this.pageSize) + 1 : 1,
    );
    await Promise.all([...new Set(pages)].filter((page) => page > 1).map((page) => this.fetchPage(page)));
    const { value: list = before } = this.state;
    const items = [...first.items, ...list.items.filter((item) => !onTop.has(this.itemKey(item)))];
    return {
      ...list,
      ...first,
      items,
      page: this.#pagesOf(items),
      isLoadingMore: false,
      loadMoreError: undefined,
    };
  }

  /** Adds the next page. Does nothing while the list is loading, or when there is none. */
  async loadMore(): Promise<void> {
    const { value: before, loading } = this.state;
    if (!before || loading || before.isLoadingMore || !hasMore(before)) return;
    const { ref } = this;
    const isLatest = this.#latest.begin();
    this.show({ ...before, isLoadingMore: true, loadMoreError: undefined });
    let outcome: Partial<PaginatedList<T> & More>;
    try {
      const next = await this.fetchPage(before.page + 1);
      const known = this.state.value ?? before;
      const list = withNextPage(known, next, (item) => this.itemKey(item));
      // Counting a page without anything new as read would ask for the one behind it, and so on without an end.
      if (list.items.length === known.items.length && hasMore(list)) {
        throw new StateError('列表内容暂未更新，请重试');
      }
      outcome = { ...next, ...list };
    } catch (loadMoreError) {
      outcome = { loadMoreError } as typeof outcome;
    }
    const { value: list } = this.state;
    if (!isLatest() || !list?.isLoadingMore) return;
    // While the list is loaded again, the page belongs to the old one.
    this.show({ ...list, ...(ref.alive && outcome), isLoadingMore: false });
  }

  /** Takes out what the server has removed. What stood behind it has moved up there, onto pages that were read. */
  protected remove(key: string) {
    const { value: list, loading } = this.state;
    if (!list) return;
    const items = list.items.filter((item) => this.itemKey(item) !== key);
    this.#latest.cancel();
    this.show({
      ...list,
      items,
      total: Math.max(0, list.total - 1),
      page: this.#pagesOf(items),
      isLoadingMore: false,
    });
    // What is being loaded may still have it.
    if (loading) this.ref.invalidateSelf();
  }

  /** The last page that they fill. What else they hold is on the next one again, and known by then. */
  #pagesOf(items: readonly T[]) {
    return Math.floor(items.length / this.pageSize);
  }

  /** Replaces the list, also while it is being loaded again. */
  protected show(list: PaginatedList<T> & More) {
    const next = AsyncValue.of(list);
    this.state = this.state.loading ? next.toLoading() : next;
  }
}

class LoadedPages<T extends { readonly id: string }> extends PaginatedListNotifier<T> {
  readonly #fetchPage: FetchPage<T>;

  constructor(fetchPage: FetchPage<T>) {
    super();
    this.#fetchPage = fetchPage;
  }

  protected fetchPage = (page: number) => this.#fetchPage(this.ref, page);
  protected itemKey = ({ id }: T) => id;
}

type FetchPage<T> = (ref: Ref, page: number) => Promise<ListPage<T>>;

/**
 * The same for a list that is only loaded, and whose items have ids.
 *
 * ```ts
 * const couponsProvider = paginatedList('coupons', (ref, page) => ref.read(couponRepository).list(page, 20));
 * ```
 */
export const paginatedList = <T extends { readonly id: string }>(name: string, fetchPage: FetchPage<T>) =>
  notifier(name, () => new LoadedPages(fetchPage));
