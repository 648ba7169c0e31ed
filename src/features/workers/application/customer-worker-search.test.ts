import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { NearbyWorkersRequest } from '#api/customer-workers-api.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import {
  type HomeServiceLocation,
  homeServiceLocationProvider,
} from '#features/service-location/providers.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { Container, Notifier, notifier, override, overrideWith } from '#runtime/providers/index.ts';
import {
  type CustomerWorkerRepository,
  customerWorkerRepositoryProvider,
} from '../domain/customer-worker-repository.ts';
import { customerWorkerSearch } from './customer-worker-search.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const at = (queryKey: string, label = queryKey): HomeServiceLocation => ({ queryKey, label });

class Place extends Notifier<HomeServiceLocation | undefined> {
  build() {
    return at('home');
  }
}
const placeProvider = notifier('place', () => new Place(), { keep: true });

/** 45 technicians, of whom the first one of each page was on the page before, too. */
const pageOf = ({ page }: Pick<NearbyWorkersRequest, 'page'>) => {
  const start = Math.max(0, (page - 1) * 20 - 1);
  const numbers = Array.from({ length: Math.max(0, Math.min(20, 45 - start)) }, (_, index) => start + index);
  return { items: numbers.map((number) => ({ workerNo: `W${number}` }) as CustomerWorkerModel), total: 45 };
};

function open() {
  const recoveries = new Broadcast<void>();
  const listNearby = vi.fn(async (request: NearbyWorkersRequest) => pageOf(request));
  const container = new Container([
    override(customerWorkerRepositoryProvider, { listNearby } as Partial<CustomerWorkerRepository> as never),
    overrideWith(homeServiceLocationProvider, (ref) => ref.watch(placeProvider)),
    override(networkRecoveryEventsProvider, (listener) => recoveries.listen(listener)),
  ]);
  const openPage = (isCached = false) => {
    const search = customerWorkerSearch({ isCached });
    const leave = container.listen(search, () => {});
    return { leave, controller: container.notifier(search), state: () => container.read(search) };
  };
  const settle = () => vi.advanceTimersByTimeAsync(0);
  const pages = () => listNearby.mock.calls.map(([{ page }]) => page);
  return { container, listNearby, openPage, settle, pages, recoveries };
}

test('typing searches once, when the person pauses, and drops what was on its way', async () => {
  const { listNearby, openPage, settle } = open();
  const { controller, state } = openPage();
  await settle();
  const late = pendingAnswer<ReturnType<typeof pageOf>>();
  listNearby.mockReturnValueOnce(late.promise);
  void controller.loadMore();
  for (const text of ['肩', '肩颈', ' 肩颈 ']) controller.setKeyword(text);
  await controller.loadMore();
  late.resolve(pageOf({ page: 2 }));
  await vi.advanceTimersByTimeAsync(279);
  expect(listNearby).toHaveBeenCalledTimes(2);
  expect(state().workers).toHaveLength(20);
  await vi.advanceTimersByTimeAsync(1);
  expect(listNearby).toHaveBeenCalledTimes(3);
  expect(listNearby).toHaveBeenLastCalledWith(expect.objectContaining({ keyword: '肩颈', page: 1 }));
});

test('whoever comes back within five minutes finds the list as long as it was, and brought up to date', async () => {
  const { listNearby, openPage, settle, pages } = open();
  const first = openPage(true);
  await settle();
  first.controller.selectSort('RATING');
  await settle();
  await first.controller.loadMore();
  await first.controller.loadMore();
  expect(first.state().workers).toHaveLength(45);
  first.leave();
  await settle();

  listNearby.mockClear();
  await vi.advanceTimersByTimeAsync(299_000);
  const second = openPage(true);
  expect(second.state()).toMatchObject({ sort: 'RATING', page: 3 });
  await settle();
  expect(pages()).toEqual([1, 2, 3]);
  expect(second.state().workers).toHaveLength(45);

  const refusal = new Error('offline');
  listNearby.mockRejectedValueOnce(refusal);
  await second.controller.reload({ isSilent: true });
  expect(second.state()).toMatchObject({ refreshError: refusal, page: 3 });
  listNearby.mockRejectedValueOnce(refusal);
  await second.controller.reload();
  expect(second.state()).toMatchObject({ error: refusal, workers: undefined });

  second.leave();
  await vi.advanceTimersByTimeAsync(300_000);
  expect(openPage(true).state()).toMatchObject({ sort: 'RECOMMENDED', page: 0 });
});

test('another place means other technicians, another name for it doesn’t', async () => {
  const { container, listNearby, openPage, settle } = open();
  const { controller, state } = openPage();
  await settle();
  container.notifier(placeProvider).state = at('home', '我的家');
  await settle();
  expect(state()).toMatchObject({ location: { label: '我的家' }, page: 1 });
  expect(listNearby).toHaveBeenCalledTimes(1);

  const late = pendingAnswer<ReturnType<typeof pageOf>>();
  listNearby.mockReturnValueOnce(late.promise);
  void controller.loadMore();
  container.notifier(placeProvider).state = at('office');
  await settle();
  late.resolve(pageOf({ page: 2 }));
  await settle();
  expect(state()).toMatchObject({ location: { queryKey: 'office' }, page: 1, isLoadingMore: false });
  expect(listNearby).toHaveBeenCalledTimes(3);
});

test('a search that failed for want of a network is done when it is back, and no other', async () => {
  const { listNearby, openPage, settle, recoveries } = open();
  listNearby.mockRejectedValueOnce(new Error('offline'));
  const { state } = openPage();
  await settle();
  expect(state()).toMatchObject({ workers: undefined, error: new Error('offline') });
  recoveries.emit();
  await settle();
  expect(state()).toMatchObject({ error: undefined, workers: { length: 20 } });
  recoveries.emit();
  expect(listNearby).toHaveBeenCalledTimes(2);
});
