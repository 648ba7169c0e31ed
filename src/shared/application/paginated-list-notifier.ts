import { LatestOnly } from '#runtime/async/latest-only.ts';
import {
  AsyncNotifier,
  type NotifierProvider,
  notifier,
  type Providers,
  type Ref,
} from '#runtime/providers/index.ts';
import { firstPage, hasMore, type ListPage, type PaginatedList, withNextPage } from './paginated-list.ts';

/**
 * A provider's list that grows page by page. `LoadedList` shows it.
 *
 * ```ts
 * class Coupons extends PaginatedListNotifier<Coupon> {
 *   protected fetchPage = (page: number) => this.ref.read(couponRepository).list(page, 20);
 *   readonly itemKey = (coupon: Coupon) => coupon.id;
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
  /** A further page has told another total than the list had: something came or went, perhaps of what shows. */
  #hasMoved = false;
  /** Taken from the fullest first page, unless a subclass knows. */
  protected pageSize = 1;
  /** For a list whose newest items come first: which others may still change. The rest isn't loaded again. */
  protected canChange?: ((item: T) => boolean) | undefined;

  /** Pages are counted from 1. */
  protected abstract fetchPage(page: number): Promise<ListPage<T> & More>;
  /** What makes an item the same one on two pages, and its row the same one on the screen. */
  abstract readonly itemKey: (item: T) => string;

  override build(): Promise<PaginatedList<T> & More> {
    return this.canChange ? this.#loadNewest(this.canChange) : this.loadPages();
  }

  /** Loads as many pages as are shown: whoever reads further down, or comes back there, finds their place. */
  protected async loadPages(
    count = Math.ceil((this.state.value?.items.length ?? 0) / this.pageSize) || 1,
  ): Promise<PaginatedList<T> & More> {
    const { ref } = this;
    const first = await this.fetchPage(1);
    this.pageSize = Math.max(this.pageSize, first.items.length);
    let list = { ...first, ...firstPage(first) };
    if (!ref.alive) return list;
    // Not beside the first: in an outage each try would ask for all of them.
    const others = Array.from({ length: count - 1 }, (_, index) => this.fetchPage(index + 2));
    for (const next of await Promise.all(others)) {
      if (!hasMore(list)) break;
      list = { ...next, ...withNextPage(list, next, this.itemKey) };
    }
    this.#hasMoved = false;
    return list;
  }

  /**
   * Loads what is new on top, and the pages further down on which an item can still change. Only if the server counts other
   * items than that, or has done so since, all are loaded.
   */
  async #loadNewest(canChange: (item: T) => boolean): Promise<PaginatedList<T> & More> {
    const { ref } = this;
    if (this.#hasMoved || (this.state.value?.items.length ?? 0) <= this.pageSize) return this.loadPages();
    const first = await this.fetchPage(1);
    const onTop = new Set(first.items.map(this.itemKey));
    const { value: before } = this.state;
    const known = before?.items.filter((item) => onTop.has(this.itemKey(item))).length ?? 0;
    const added = onTop.size - known;
    if (!before || known === 0 || first.total !== before.total + added) return this.loadPages();

    const pages = before.items.map((item, place) =>
      canChange(item) ? Math.floor((place + added) / this.pageSize) + 1 : 1,
    );
    const others = [...new Set(pages)].filter((page) => page > 1).map((page) => this.fetchPage(page));
    const join = (answers: readonly T[]) => {
      const renewed = new Map(answers.map((item) => [this.itemKey(item), item]));
      const { value: list = before } = this.state;
      // What has changed here meanwhile is newer than the answers.
      const unchanged = new Set(before.items);
      const below = list.items
        .filter((item) => !onTop.has(this.itemKey(item)))
        .map((item) => (unchanged.has(item) && renewed.get(this.itemKey(item))) || item);
      const items = [...first.items, ...below];
      return {
        ...list,
        ...first,
        items,
        page: this.#pagesOf(items),
        isLoadingMore: false,
        loadMoreError: undefined,
      };
    };
    // What is new on top shows also if a page further down fails.
    if (ref.alive && others.length > 0) this.show(join([]));
    return join((await Promise.all(others)).flatMap(({ items }) => items));
  }

  /** Adds the next page that has anything new. Does nothing while the list is loading, or when there is none. */
  async loadMore(): Promise<void> {
    const { value: before, loading } = this.state;
    if (!before || loading || before.isLoadingMore || !hasMore(before)) return;
    const { ref } = this;
    const isLatest = this.#latest.begin();
    this.show({ ...before, isLoadingMore: true, loadMoreError: undefined });
    let outcome: Partial<PaginatedList<T> & More>;
    try {
      let { page } = before;
      let hasNews: boolean;
      do {
        const next = await this.fetchPage(page + 1);
        const known = this.state.value ?? before;
        if (next.total !== known.total) this.#hasMoved = true;
        const list = withNextPage({ ...known, page }, next, this.itemKey);
        ({ page } = list);
        hasNews = list.items.length > known.items.length;
        // Some servers answer with their last page again behind it, also where nobody tells how many there are.
        const isEnd = !hasNews && (page * this.pageSize >= next.total || !Number.isFinite(next.total));
        outcome = { ...next, ...list, ...(isEnd && { total: list.items.length }) };
      } while (!hasNews && hasMore(outcome as ListPage<T>) && ref.alive && isLatest());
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
    const { value: list } = this.state;
    if (!list) return;
    const items = list.items.filter((item) => this.itemKey(item) !== key);
    this.#latest.cancel();
    this.showChange({
      ...list,
      items,
      total: Math.max(0, list.total - 1),
      page: this.#pagesOf(items),
      isLoadingMore: false,
    });
  }

  /** Leaves only the top of the list. Returns how to bring back the rest, as long as nothing has taken its place. */
  shorten(): () => void {
    const { value: all } = this.state;
    if (!all) return () => {};
    const top = { ...all, items: all.items.slice(0, this.pageSize), page: 1, isLoadingMore: false };
    this.#latest.cancel();
    this.show(top);
    return () => {
      if (this.state.value === top) this.show(all);
    };
  }

  /** The last page that they fill. What else they hold is on the next one again, and known by then. */
  #pagesOf(items: readonly T[]) {
    return Math.floor(items.length / this.pageSize);
  }

  /** Replaces the list, also while it is being loaded again, or will be since that has failed. */
  protected show(list: PaginatedList<T> & More) {
    this.state = this.state.withValue(list);
  }

  /** The same for what has changed on the server: the answer to a reload that is under way may not know it yet. */
  protected showChange(list: PaginatedList<T> & More) {
    this.show(list);
    if (this.state.loading) this.ref.invalidateSelf();
  }
}

/**
 * For whoever has pulled a list down, and so sees its top: loads its first page again, and the others as they read on.
 */
export async function reloadFromTop<T>(
  providers: Providers,
  list: NotifierProvider<PaginatedListNotifier<T>>,
) {
  const restore = providers.notifier(list).shorten();
  try {
    await providers.refresh(list);
  } catch (error) {
    restore();
    throw error;
  }
}

class LoadedPages<T extends { readonly id: string }> extends PaginatedListNotifier<T> {
  readonly #fetchPage: FetchPage<T>;

  constructor(fetchPage: FetchPage<T>, canChange: ((item: T) => boolean) | undefined) {
    super();
    this.#fetchPage = fetchPage;
    this.canChange = canChange;
  }

  protected fetchPage = (page: number) => this.#fetchPage(this.ref, page);
  readonly itemKey = ({ id }: T) => id;

  /** Shows an item as the server has it by now. */
  take(item: T) {
    const { value: list } = this.state;
    if (!list) return;
    this.showChange({ ...list, items: list.items.map((known) => (known.id === item.id ? item : known)) });
  }
}

type FetchPage<T> = (ref: Ref, page: number) => Promise<ListPage<T>>;

/**
 * The same for a list that is only loaded, and whose items have ids.
 *
 * ```ts
 * const couponsProvider = paginatedList('coupons', (ref, page) => ref.read(couponRepository).list(page, 20));
 * ```
 *
 * `canChange` is that of `PaginatedListNotifier`.
 */
export const paginatedList = <T extends { readonly id: string }>(
  name: string,
  fetchPage: FetchPage<T>,
  { canChange }: { readonly canChange?: (item: T) => boolean } = {},
) => notifier(name, () => new LoadedPages(fetchPage, canChange));
