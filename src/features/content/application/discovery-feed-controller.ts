import type { PostModel, PostPageModel } from '#api/social-content-models.ts';
import { notifier } from '#runtime/providers/index.ts';
import { firstPage, type ListPage, type PaginatedList } from '#shared/application/paginated-list.ts';
import { PaginatedListNotifier } from '#shared/application/paginated-list-notifier.ts';
import { accountContentRepositoryProvider } from '../domain/account-content-repository.ts';
import { publicPostCommentsProvider } from './public-post-comments.ts';
import { publicPostInteractionsProvider } from './public-post-interactions.ts';

const pageSize = 20;

interface Newer {
  /** The newest first page, when it has posts that the list lacks. It waits until the person wants to see it. */
  readonly newer?: { readonly count: number; readonly page: PostPageModel } | undefined;
}

/**
 * What technicians show of their days, for every customer. The pages of the last visit show at once; whether there is
 * anything new is looked up behind them.
 */
export class DiscoveryFeedController extends PaginatedListNotifier<PostModel, Newer> {
  protected override pageSize = pageSize;
  /** When the first page last came from the backend. */
  #checkedAt: number | undefined;
  #isChecking = false;

  override async build(): Promise<PaginatedList<PostModel> & Newer> {
    const { ref } = this;
    const isFirstLoad = !this.state.hasValue && !this.state.hasError;
    this.#isChecking = false;
    this.#checkedAt = undefined;
    const seenLast = isFirstLoad && (await this.#repository.readCachedWorkerPosts({ page: 1, pageSize }));
    if (seenLast) return firstPage(seenLast);
    const newest = await this.#load((query) => this.#repository.refreshWorkerPosts(query), 1);
    this.#checkedAt = Date.now();
    if (ref.alive && !isFirstLoad) ref.notifier(publicPostCommentsProvider).renewAll();
    return firstPage(newest);
  }

  protected fetchPage(page: number): Promise<ListPage<PostModel>> {
    return this.#load((query) => this.#repository.listWorkerPosts(query), page);
  }

  readonly itemKey = ({ id }: PostModel) => id;

  /** Looks for new posts, unless that was done just now. Returns whether there are any. Never fails. */
  async check(leastMsSinceLast: number): Promise<boolean> {
    const { ref } = this;
    const { value: shown, loading } = this.state;
    const elapsedMs = Date.now() - (this.#checkedAt ?? Number.NEGATIVE_INFINITY);
    if (!shown || loading || this.#isChecking || elapsedMs < leastMsSinceLast) return false;
    this.#isChecking = true;
    this.#checkedAt = Date.now();
    const page = await this.#load((query) => this.#repository.refreshWorkerPosts(query), 1).catch(
      () => undefined,
    );
    // A reload knows more than this.
    if (!ref.alive) return false;
    this.#isChecking = false;
    const { value: list } = this.state;
    if (!page || !list) return false;
    const count = countNewer(list.items, page.items);
    if (count > 0) this.show({ ...list, newer: { count, page } });
    return count > 0;
  }

  /** Begins the list anew with the posts that have waited. */
  showNewer() {
    const { value: list } = this.state;
    if (!list?.newer) return;
    this.show(firstPage(list.newer.page));
    this.ref.notifier(publicPostCommentsProvider).renewAll();
  }

  #load(fetch: (query: { page: number; pageSize: number }) => Promise<PostPageModel>, page: number) {
    return this.ref.notifier(publicPostInteractionsProvider).loading(() => fetch({ page, pageSize }));
  }

  get #repository() {
    return this.ref.read(accountContentRepositoryProvider);
  }
}

/** How many posts came in since `shown` was loaded. */
function countNewer(shown: readonly PostModel[], newest: readonly PostModel[]) {
  const known = new Set(shown.map(({ id }) => id));
  const isNew = newest.map(({ id }) => !known.has(id));
  const lastKnown = isNew.lastIndexOf(false);
  // Below the last known one stand older posts, which have moved up in place of those that went.
  return isNew.filter((isNewer, place) => isNewer && (place < lastKnown || lastKnown < 0)).length;
}

export const discoveryFeedControllerProvider = notifier(
  'discoveryFeedController',
  () => new DiscoveryFeedController(),
  { retry: false },
);
