/*
 * Runs a search and its list of technicians in a container whose backend, place and network
 * recoveries are replaced by ones that the tests steer. `open` sets this up, and each `openPage`
 * makes a new pair of search and list in that same container, so whatever one page passes to the
 * next goes through the shared cache. The clock is faked: typing pauses, retries and the age of
 * the cache pass when a test advances it. Requests are checked by their number and pages, and the
 * state for what a page would show.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CustomerWorkersApi, NearbyWorkersRequest } from '#api/customer-workers-api.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { customerWorkerRepositoryProvider } from '#api/endpoints.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import {
  type HomeServiceLocation,
  homeServiceLocationProvider,
} from '#features/service-location/providers.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { Container, Notifier, notifier, override, overrideWith } from '#runtime/providers/index.ts';
import { customerWorkerSearch } from './customer-worker-search.ts';

// Typing waits on `setTimeout` and the cache compares `Date.now()` values; the fake clock drives
// both.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The list depends on `queryKey` alone, so a different label stands for the same place renamed.
 */
const at = (queryKey: string, label = queryKey): HomeServiceLocation => ({ queryKey, label });

class Place extends Notifier<HomeServiceLocation | undefined> {
  build() {
    return at('home');
  }
}
const placeProvider = notifier('place', () => new Place(), { keep: true });

/** 45 technicians, of whom the first one of each page was on the page before, too. */
const pageOf = ({ page }: Pick<NearbyWorkersRequest, 'page'>) => {
  // Page 1 gives 0 to 19, page 2 gives 19 to 38 and page 3 gives 39 to 44. That makes 46 entries
  // with 19 among them twice, so a full list has 45 only if repeated numbers are dropped.
  const start = Math.max(0, (page - 1) * 20 - 1);
  const numbers = Array.from({ length: Math.max(0, Math.min(20, 45 - start)) }, (_, index) => start + index);
  const items = numbers.map(
    (number) => ({ workerNo: `W${number}`, accountId: `${number}` }) as CustomerWorkerModel,
  );
  return { items, total: 45 };
};

function open() {
  const recoveries = new Broadcast<void>();
  const listNearby = vi.fn(async (request: NearbyWorkersRequest) => pageOf(request));
  const container = new Container([
    override(customerWorkerRepositoryProvider, { listNearby } as Partial<
      SignedIn<CustomerWorkersApi>
    > as never),
    overrideWith(homeServiceLocationProvider, (ref) => ref.watch(placeProvider)),
    override(networkRecoveryEventsProvider, (listener) => recoveries.listen(listener)),
  ]);
  const openPage = (isCached = false) => {
    const { search, workers } = customerWorkerSearch({ isCached });
    // Listening keeps the list alive as an open page would. Once `leave` ends it and the list is
    // disposed of, a cached page saves what it had.
    const leave = container.listen(workers, () => {});
    return {
      leave,
      search: container.notifier(search),
      workers: container.notifier(workers),
      state: () => container.read(workers),
      reload: () => container.refresh(workers),
    };
  };
  // Advancing by nothing lets answered promises take effect without bringing typing pauses or
  // later retries any nearer.
  const settle = () => vi.advanceTimersByTimeAsync(0);
  const pages = () => listNearby.mock.calls.map(([{ page }]) => page);
  return { container, listNearby, openPage, settle, pages, recoveries };
}

// Request 1 is the first page, request 2 the further page that stays unanswered, request 3 the new
// search. Each text restarts the 280 ms, so 279 ms after the last one nothing has been sent yet.
test('typing searches once, when the person pauses, and drops what was on its way', async () => {
  const { listNearby, openPage, settle } = open();
  const { search, workers, state } = openPage();
  await settle();
  const late = pendingAnswer<ReturnType<typeof pageOf>>();
  // Holds for the next request alone, which is the one from `loadMore`; the search after it gets
  // an ordinary answer.
  listNearby.mockReturnValueOnce(late.promise);
  void workers.loadMore();
  for (const text of ['肩', '肩颈', ' 肩颈 ']) search.setKeyword(text);
  await vi.advanceTimersByTimeAsync(279);
  expect(listNearby).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(1);
  expect(listNearby).toHaveBeenCalledTimes(3);
  expect(listNearby).toHaveBeenLastCalledWith(expect.objectContaining({ keyword: '肩颈', page: 1 }));
  // If this old answer were still appended, the list would grow beyond the 20 of the new search.
  late.resolve(pageOf({ page: 2 }));
  await settle();
  expect(state().value?.items).toHaveLength(20);
});

test('whoever comes back within five minutes finds the list as long as it was, and brought up to date', async () => {
  const { listNearby, openPage, settle, pages } = open();
  const first = openPage(true);
  await settle();
  await first.workers.loadMore();
  await first.workers.loadMore();
  expect(first.state().value?.items).toHaveLength(45);
  // A changed search starts again at page 1, so the length reached before is given up.
  first.search.selectSort('RATING');
  await settle();
  expect(first.state().value?.items).toHaveLength(20);
  await first.workers.loadMore();
  await first.workers.loadMore();
  first.leave();
  await settle();

  listNearby.mockClear();
  // One second short of the 300,000 ms for which the cache keeps a list, counted from when it was
  // left.
  await vi.advanceTimersByTimeAsync(299_000);
  const second = openPage(true);
  // Read before any answer can arrive: the sort and the three pages come from the cache, and
  // loading has begun over them.
  expect(second.state()).toMatchObject({ loading: true, value: { search: { sort: 'RATING' }, page: 3 } });
  await settle();
  // The restored search is the same object as the one stored with the list, so all three pages are
  // loaded again rather than just the first.
  expect(pages()).toEqual([1, 2, 3]);
  expect(second.state().value?.items).toHaveLength(45);

  // A failed reload keeps the old pages beside the error, so there is still a list to show.
  listNearby.mockRejectedValueOnce(new Error('offline'));
  await second.reload().catch(() => {});
  expect(second.state()).toMatchObject({ hasError: true, value: { page: 3 } });

  second.leave();
  await vi.advanceTimersByTimeAsync(301_000);
  expect(openPage(true).state().value).toBeUndefined();
});

test('another place means other technicians, another name for it doesn’t', async () => {
  const { container, listNearby, openPage, settle } = open();
  const { workers, state } = openPage();
  await settle();
  // The list watches just the `queryKey` of the place, which is still `home`, so the first request
  // remains the only one.
  container.notifier(placeProvider).state = at('home', '我的家');
  await settle();
  expect(listNearby).toHaveBeenCalledTimes(1);

  const late = pendingAnswer<ReturnType<typeof pageOf>>();
  listNearby.mockReturnValueOnce(late.promise);
  void workers.loadMore();
  container.notifier(placeProvider).state = at('office');
  // Rebuilds the list at once, so the next line sees it emptied before the office has answered.
  // Technicians of the old place must not stand there meanwhile.
  container.flush();
  expect(state().value).toBeUndefined();
  late.resolve(pageOf({ page: 2 }));
  await settle();
  expect(state().value).toMatchObject({ placeKey: 'office', page: 1 });
  // Home page 1, home page 2, whose late answer is dropped, and office page 1.
  expect(listNearby).toHaveBeenCalledTimes(3);
});

test('a search that failed for want of a network is done when it is back, and no other', async () => {
  const { listNearby, openPage, settle, recoveries } = open();
  listNearby.mockRejectedValueOnce(new Error('offline'));
  const { state } = openPage();
  await settle();
  expect(state()).toMatchObject({ hasError: true, error: new Error('offline') });
  recoveries.emit();
  await settle();
  expect(state()).toMatchObject({ hasError: false, value: { items: { length: 20 } } });
  // The list has no error any more, so this recovery doesn't invalidate it and the count stays at
  // two.
  recoveries.emit();
  expect(listNearby).toHaveBeenCalledTimes(2);
});

test('technicians who can’t be loaded again are asked for less and less often, and the error stays meanwhile', async () => {
  const { listNearby, openPage, settle } = open();
  const { search, reload, state } = openPage();
  await settle();
  // Failing after 20 ms leaves each retry under way long enough for the 10 ms steps below to look
  // at the state during it.
  const failSlowly = async () => {
    await new Promise((resolve) => setTimeout(resolve, 20));
    throw new Error('offline');
  };
  listNearby.mockClear().mockImplementation(failSlowly);
  reload().catch(() => {});
  await vi.advanceTimersByTimeAsync(20);
  // A set folds the thousand samples together: a single moment without the error would add
  // `false`.
  const errors = new Set<boolean>();
  for (let step = 0; step < 1_000; step += 1) {
    await vi.advanceTimersByTimeAsync(10);
    errors.add(state().hasError);
  }
  expect([...errors]).toEqual([true]);
  // The reload itself and five retries, in about ten seconds.
  expect(listNearby).toHaveBeenCalledTimes(6);
  // The error belonged to the former search, so a new one clears it straight away, before its own
  // answer.
  search.selectSort('RATING');
  expect(state()).toMatchObject({ loading: true, hasError: false });
});
