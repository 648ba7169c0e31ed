import type { NearbyWorkersRequest } from '#api/customer-workers-api.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { customerWorkerRepositoryProvider } from '#api/endpoints.ts';
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { homeServiceLocationProvider, servicePlaceAt } from '#features/service-location/providers.ts';
import { AsyncValue, Notifier, type NotifierProvider, notifier, provider } from '#runtime/providers/index.ts';
import type { PaginatedList } from '#shared/application/paginated-list.ts';
import { PaginatedListNotifier } from '#shared/application/paginated-list-notifier.ts';
import { refreshAfterAbsence } from '#shared/application/refresh-after-absence.ts';
import type { ListPlace } from '#shared/ui/lists/keep-place.ts';

export type CustomerWorkerSort = NearbyWorkersRequest['sort'];

/** People choose an age; the backend knows the years of birth. Both ends are set, or none. */
export type WorkerFilters = Pick<
  NearbyWorkersRequest,
  'gender' | 'minRating' | 'minBirthYear' | 'maxBirthYear' | 'maxDistanceMeters'
>;

/** Whom somebody looks for. */
interface CustomerWorkerSearch {
  readonly keyword: string;
  readonly service?: ServiceItemModel | undefined;
  readonly sort: CustomerWorkerSort;
  readonly filters: WorkerFilters;
}

/** Where and for which search they were found. */
interface Origin {
  readonly placeKey: string | undefined;
  readonly search: CustomerWorkerSearch;
}

type FoundWorkers = PaginatedList<CustomerWorkerModel> & Origin;

const keptMs = 300_000;
const typingPauseMs = 280;

/** Remembers the technicians' tab for five minutes, for whoever comes back to it from the other mode. */
export class CustomerWorkerListCache {
  /** Kept up to date by the list itself. */
  place: ListPlace = { scrollOffset: 0 };
  #kept?: { readonly list: FoundWorkers; readonly leftAt: number } | undefined;

  save(list: FoundWorkers | undefined) {
    this.#kept = list && { list, leftAt: Date.now() };
  }

  /** What was found at this place. Anything else is forgotten. */
  read(placeKey: string | undefined): FoundWorkers | undefined {
    const { list, leftAt = 0 } = this.#kept ?? {};
    if (list?.placeKey === placeKey && Date.now() - leftAt < keptMs) return list;
    this.forget();
    return undefined;
  }

  forget() {
    this.#kept = undefined;
    this.place = { scrollOffset: 0 };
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

/** Whom somebody looks for on one page. */
export class CustomerWorkerSearchController extends Notifier<CustomerWorkerSearch> {
  readonly #options: SearchOptions;
  #typing?: ReturnType<typeof setTimeout> | undefined;

  constructor(options: SearchOptions) {
    super();
    this.#options = options;
  }

  build(): CustomerWorkerSearch {
    const { ref } = this;
    const { service, isCached } = this.#options;
    ref.onDispose(() => clearTimeout(this.#typing));
    const placeKey = ref.read(homeServiceLocationProvider)?.queryKey;
    const kept = isCached ? ref.read(customerWorkerListCacheProvider).read(placeKey) : undefined;
    return kept?.search ?? { keyword: '', service, sort: 'RECOMMENDED', filters: {} };
  }

  /** Debounced: searches when the person pauses. */
  setKeyword(text: string, { isImmediate = false } = {}) {
    const keyword = text.trim();
    clearTimeout(this.#typing);
    this.#typing = setTimeout(
      () => keyword !== this.state.keyword && this.update({ keyword }),
      isImmediate ? 0 : typingPauseMs,
    );
  }

  selectSort(sort: CustomerWorkerSort) {
    this.update({ sort });
  }

  selectService(service: ServiceItemModel | undefined) {
    this.update({ service });
  }

  selectFilters(filters: WorkerFilters) {
    this.update({ filters });
  }
}

/** The technicians whom a search finds, near the place where the customer wants to be visited. */
class FoundWorkersController extends PaginatedListNotifier<CustomerWorkerModel, Origin> {
  protected override pageSize = 20;
  readonly #search: NotifierProvider<CustomerWorkerSearchController>;
  readonly #isCached: boolean;
  #lastSearch?: CustomerWorkerSearch;

  constructor(search: NotifierProvider<CustomerWorkerSearchController>, isCached: boolean) {
    super();
    this.#search = search;
    this.#isCached = isCached;
  }

  override build(): Promise<FoundWorkers> {
    const { ref } = this;
    const search = ref.watch(this.#search);
    const placeKey = ref.watch(homeServiceLocationProvider, (location) => location?.queryKey);
    const cache = this.#isCached ? ref.read(customerWorkerListCacheProvider) : undefined;
    refreshAfterAbsence(ref);
    ref.onDispose(ref.read(networkRecoveryEventsProvider)(() => this.state.hasError && ref.invalidateSelf()));

    const known = this.state.value ?? cache?.read(placeKey);
    if (known && known.placeKey !== placeKey) {
      cache?.forget();
      this.state = AsyncValue.loading();
    } else if (known && this.#lastSearch !== search) {
      // Why another search failed says nothing of this one; a new try of the same goes on showing it.
      this.state = AsyncValue.of(known).toLoading();
    }
    this.#lastSearch = search;
    ref.onDispose(() => cache?.save(this.state.value));
    // Where to look comes later.
    if (placeKey === undefined) return new Promise(() => {});
    return this.loadPages(known?.search === search ? undefined : 1);
  }

  protected override async fetchPage(page: number) {
    const { ref } = this;
    const search = ref.read(this.#search);
    const location = ref.read(homeServiceLocationProvider);
    const found = await ref.read(customerWorkerRepositoryProvider).listNearby({
      ...servicePlaceAt(location),
      ...search.filters,
      page,
      keyword: search.keyword || undefined,
      serviceItemId: search.service?.id,
      sort: search.sort,
    });
    return { ...found, search, placeKey: location?.queryKey };
  }

  readonly itemKey = ({ workerNo }: CustomerWorkerModel) => workerNo;
}

/** The search of one opened page, and whom it finds. */
export function customerWorkerSearch(options: SearchOptions) {
  const search = notifier('customerWorkerSearch', () => new CustomerWorkerSearchController(options));
  const workers = notifier(
    'foundWorkers',
    () => new FoundWorkersController(search, options.isCached ?? false),
  );
  return { search, workers };
}
