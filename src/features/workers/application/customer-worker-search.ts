import type { NearbyWorkersRequest } from '#api/customer-workers-api.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import {
  type HomeServiceLocation,
  homeServiceLocationProvider,
  servicePlaceAt,
} from '#features/service-location/providers.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { Notifier, notifier, provider } from '#runtime/providers/index.ts';
import { hasMore, withNextPage } from '#shared/application/paginated-list-controller.ts';
import { refreshAfterAbsence } from '#shared/application/refresh-after-absence.ts';
import {
  type CustomerWorkerSort,
  customerWorkerRepositoryProvider,
} from '../domain/customer-worker-repository.ts';

/** People choose an age; the backend knows the years of birth. Both ends are set, or none. */
export type WorkerFilters = Pick<
  NearbyWorkersRequest,
  'gender' | 'minRating' | 'minBirthYear' | 'maxBirthYear' | 'maxDistanceMeters'
>;

export interface CustomerWorkerSearch {
  /** Where technicians are looked for, once that is known. */
  readonly location?: HomeServiceLocation | undefined;
  readonly keyword: string;
  readonly service?: ServiceItemModel | undefined;
  readonly sort: CustomerWorkerSort;
  readonly filters: WorkerFilters;

  /** Undefined while the first ones load, and after that has failed. */
  readonly workers?: readonly CustomerWorkerModel[] | undefined;
  readonly total: number;
  /** The last page that `workers` has. */
  readonly page: number;
  readonly error?: unknown;
  /** The person has asked for other technicians, and still sees those before. */
  readonly isRefreshing: boolean;
  /** Why what is shown could not be brought up to date. */
  readonly refreshError?: unknown;
  readonly isLoadingMore: boolean;
  readonly loadMoreError?: unknown;
}

const nothingFound = {
  workers: undefined,
  total: 0,
  page: 0,
  error: undefined,
  isRefreshing: false,
  refreshError: undefined,
  isLoadingMore: false,
  loadMoreError: undefined,
};

const keptMs = 300_000;
const typingPauseMs = 280;

/** Remembers the technicians' tab for five minutes, for whoever comes back to it from the other mode. */
export class CustomerWorkerListCache {
  /** In pixels; kept up to date by the list itself. */
  scrollOffset = 0;
  #kept?: { readonly search: CustomerWorkerSearch; readonly savedAt: number };

  save(search: CustomerWorkerSearch) {
    this.#kept = { search, savedAt: Date.now() };
  }

  /** What was found at this place. Anything else is forgotten. */
  read(location: HomeServiceLocation | undefined): CustomerWorkerSearch | undefined {
    const { search, savedAt = 0 } = this.#kept ?? {};
    const isGood = location && search?.location?.queryKey === location.queryKey;
    if (isGood && Date.now() - savedAt < keptMs) return search;
    this.forget();
    return undefined;
  }

  forget() {
    this.#kept = undefined;
    this.scrollOffset = 0;
  }
}

export const customerWorkerListCacheProvider = provider(
  'customerWorkerListCache',
  () => new CustomerWorkerListCache(),
  { keep: 'untilSignOut' },
);

interface SearchOptions {
  readonly service?: ServiceItemModel | undefined;
  /** For the tab; other pages start from the beginning each time. */
  readonly isCached?: boolean;
}

/** Looks for technicians where the customer wants to be visited, and follows them there. */
export class CustomerWorkerSearchController extends Notifier<CustomerWorkerSearch> {
  readonly #options: SearchOptions;
  readonly #loads = new LatestOnly();
  #isReloading = false;
  #typing?: ReturnType<typeof setTimeout> | undefined;

  constructor(options: SearchOptions) {
    super();
    this.#options = options;
  }

  build(): CustomerWorkerSearch {
    const { ref } = this;
    ref.onDispose(() => this.#cancelLoads());
    ref.onDispose(ref.listen(homeServiceLocationProvider, (location) => this.#follow(location)));
    ref.onDispose(ref.read(networkRecoveryEventsProvider)(() => this.#recover()));
    refreshAfterAbsence(ref, () => void this.reload({ isSilent: true }));
    const location = ref.read(homeServiceLocationProvider);
    const kept = this.#cache?.read(location);
    queueMicrotask(() => ref.alive && void this.reload({ isSilent: kept !== undefined }));
    const blank = { keyword: '', service: this.#options.service, sort: 'RECOMMENDED', filters: {} } as const;
    return { ...(kept ?? { ...nothingFound, ...blank }), location };
  }

  /**
   * Loads again. A silent reload brings all pages that are shown up to date, and leaves them there if it fails; any
   * other begins with the first one. Never fails itself.
   */
  async reload({ isSilent = false } = {}): Promise<void> {
    this.#stopTyping();
    const { workers, page: shownPages, location } = this.state;
    if (!location) return;
    const isLatest = this.#loads.begin();
    this.#isReloading = true;
    this.update({
      error: undefined,
      refreshError: undefined,
      isRefreshing: !isSilent && workers !== undefined,
      isLoadingMore: false,
      loadMoreError: undefined,
    });
    let outcome: Partial<CustomerWorkerSearch>;
    try {
      let found = await this.#withNextPage({ items: [], page: 0 });
      while (isSilent && isLatest() && found.page < shownPages && hasMore(found)) {
        found = await this.#withNextPage(found);
      }
      outcome = { workers: found.items, total: found.total, page: found.page };
    } catch (error) {
      outcome = isSilent && workers ? { refreshError: error } : { ...nothingFound, error };
    }
    if (!isLatest()) return;
    this.#isReloading = false;
    this.update({ ...outcome, isRefreshing: false });
    this.#save();
  }

  /** Adds the next page. Does nothing while something else loads or is about to, or when there is none. */
  async loadMore(): Promise<void> {
    const { workers: items, total, page, isLoadingMore } = this.state;
    if (this.#typing || this.#isReloading || isLoadingMore || !items || !hasMore({ items, total })) return;
    const isLatest = this.#loads.begin();
    this.update({ isLoadingMore: true, loadMoreError: undefined });
    let outcome: Partial<CustomerWorkerSearch>;
    try {
      const found = await this.#withNextPage({ items, page });
      outcome = { workers: found.items, total: found.total, page: found.page };
    } catch (loadMoreError) {
      outcome = { loadMoreError };
    }
    if (!isLatest()) return;
    this.update({ ...outcome, isLoadingMore: false });
    this.#save();
  }

  /** Searches when the person pauses. */
  setKeyword(text: string, { isImmediate = false } = {}) {
    this.#stopTyping();
    const keyword = text.trim();
    if (keyword !== this.state.keyword) {
      this.#cancelLoads();
      this.update({ keyword, isLoadingMore: false });
    }
    if (isImmediate) void this.reload();
    else this.#typing = setTimeout(() => void this.reload(), typingPauseMs);
  }

  selectSort(sort: CustomerWorkerSort) {
    this.update({ sort });
    void this.reload();
  }

  selectService(service: ServiceItemModel | undefined) {
    this.update({ service });
    void this.reload();
  }

  selectFilters(filters: WorkerFilters) {
    this.update({ filters });
    void this.reload();
  }

  /** The network is back. */
  #recover() {
    const { error, refreshError } = this.state;
    if (error !== undefined || refreshError !== undefined) void this.reload({ isSilent: true });
  }

  get #cache() {
    return this.#options.isCached ? this.ref.read(customerWorkerListCacheProvider) : undefined;
  }

  #follow(location: HomeServiceLocation | undefined) {
    if (location?.queryKey === this.state.location?.queryKey) return this.update({ location });
    this.#cancelLoads();
    this.#cache?.forget();
    this.update({ ...nothingFound, location });
    void this.reload();
  }

  async #withNextPage(found: { readonly items: readonly CustomerWorkerModel[]; readonly page: number }) {
    const { location, keyword, service, sort, filters } = this.state;
    const next = await this.ref.read(customerWorkerRepositoryProvider).listNearby({
      ...servicePlaceAt(location),
      ...filters,
      page: found.page + 1,
      keyword: keyword || undefined,
      serviceItemId: service?.id,
      sort,
    });
    return withNextPage(found, next, ({ workerNo }) => workerNo);
  }

  #save() {
    if (this.state.workers) this.#cache?.save(this.state);
  }

  #stopTyping() {
    clearTimeout(this.#typing);
    this.#typing = undefined;
  }

  #cancelLoads() {
    this.#stopTyping();
    this.#loads.cancel();
    this.#isReloading = false;
  }
}

/** The search of one opened page. */
export const customerWorkerSearch = (options: SearchOptions) =>
  notifier('customerWorkerSearch', () => new CustomerWorkerSearchController(options));
