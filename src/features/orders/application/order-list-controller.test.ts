/*
 * Runs the order lists, the summary and the polling of a customer against a server that is only
 * the array `onServer`. A test changes that array, lets the news through with `home.emit` or
 * `home.reconnect`, and then checks both what is shown and how many requests it took. Changing the
 * array alone tells the app nothing. Before each test there are 45 orders at revision 1 and a new
 * start, but the device is created once and shared, so a test that needs an empty one has to start
 * with its own.
 */
import { setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Activity } from '#runtime/providers/activity.ts';
import type { OrderPageQuery } from '../data/order-cache.ts';
import { customerAtHome, emptyDevice } from '../testing/customer-at-home.ts';
import {
  customerOrderPollingProvider,
  customerOrderSummaryProvider,
} from './customer/customer-order-tabs.ts';
import {
  customerAfterSaleOrderListProvider,
  customerOrderListProvider,
  customerRegularOrderListProvider,
} from './order-list-controller.ts';

let onServer: FulfillmentOrderModel[];
/**
 * Pages count from 1, so page 2 of 20 is the slice from 20 to 40. Without `hasAfterSale` every
 * order passes; `total` counts the orders after the filter, not those of the page.
 */
const list = vi.fn(async ({ page, pageSize, hasAfterSale }: OrderPageQuery) => {
  const orders = onServer.filter(
    ({ afterSaleStatus }) => hasAfterSale === undefined || hasAfterSale === (afterSaleStatus !== undefined),
  );
  return {
    items: orders.slice((page - 1) * pageSize, page * pageSize),
    page,
    pageSize,
    total: orders.length,
  };
});
const get = vi.fn(async (id: string) => onServer.find((order) => order.id === id) as FulfillmentOrderModel);

const summary = vi.fn();

const device = emptyDevice();
let home: ReturnType<typeof customerAtHome>;
/**
 * A test may start the app several times, and `home` is only the latest start. All of them are
 * kept here so that each one is left after the test.
 */
const left: (typeof home)[] = [];

/** A new start of the app, which finds what the one before has left on the device. */
function start(opening: typeof device | Promise<typeof device> = device) {
  home = customerAtHome({ list, get, summary }, opening);
  left.push(home);
}

const watch = (provider = customerOrderListProvider) => {
  home.container.listen(provider, () => {});
  return home.container.outcome(provider);
};
const shown = (provider = customerOrderListProvider) => home.container.read(provider).value?.items ?? [];

beforeEach(() => {
  vi.clearAllMocks();
  onServer = Array.from({ length: 45 }, (_, place) => sampleOrder({ id: `order-${place}`, syncRevision: 1 }));
  start();
});
afterEach(() => {
  for (const { leave } of left.splice(0)) leave();
});

/** The order moves on, at the server. */
function change(id: string, changes: object) {
  // Spreading `rawJson` keeps the fields that `changes` doesn't name. Revision 2 marks the copy as
  // newer than the one the lists have loaded at revision 1.
  onServer = onServer.map((order) =>
    order.id === id ? sampleOrder({ ...order.rawJson, ...changes, syncRevision: 2 }) : order,
  );
}

test('an order that moves on is fetched once, and changes in every list where it stands', async () => {
  await Promise.all([
    watch(),
    watch(customerRegularOrderListProvider),
    watch(customerAfterSaleOrderListProvider),
  ]);
  expect(list).toHaveBeenCalledTimes(3);
  list.mockClear();

  change('order-3', { status: 'COMPLETED' });
  home.emit('order-3');
  await vi.waitFor(() => expect(shown()[3]?.status).toBe('COMPLETED'));
  expect(shown(customerRegularOrderListProvider)[3]?.status).toBe('COMPLETED');
  // All three lists hear of the update, but they share one lookup. The fetched copy reaches the
  // others through the cache, and no list is loaded again because none has gained an order.
  expect(get).toHaveBeenCalledTimes(1);
  expect(list).not.toHaveBeenCalled();

  change('order-3', { afterSaleStatus: 'WAITING_WORKER' });
  home.emit('order-3');
  await vi.waitFor(() => expect(shown(customerAfterSaleOrderListProvider)).toHaveLength(1));
  expect(shown(customerRegularOrderListProvider).map(({ id }) => id)).not.toContain('order-3');
  expect(shown()[3]).toMatchObject({ id: 'order-3', afterSaleStatus: 'WAITING_WORKER' });

  // The orders behind it have moved up, one of them onto the page that was read already.
  const regular = home.container.notifier(customerRegularOrderListProvider);
  // With order-3 gone, the first page at the server ends with order-20, while the list has read
  // only as far as order-19. Simply going on with page 2 would begin at order-21 and skip one. All
  // 44 must be there, which is 45 less the one that left.
  for (let page = 1; page <= 3; page++) await regular.loadMore();
  expect(shown(customerRegularOrderListProvider)).toHaveLength(44);
});

test('without a connection the last orders are there, and stay', async () => {
  await watch();
  start();
  const answer = pendingAnswer<never>();
  // The server stays silent, so the 20 orders that appear can only come from the device, where the
  // earlier start has left them.
  list.mockImplementationOnce(() => answer.promise);
  void watch();
  await vi.waitFor(() => expect(shown()).toHaveLength(20));
  expect(home.container.read(customerOrderListProvider)).toMatchObject({
    loading: true,
    value: { total: 45 },
  });
  // A failed load falls back to the value already shown, so the list ends up without an error
  // rather than losing its orders.
  answer.reject(new Error('offline'));
  await vi.waitFor(() => expect(home.container.read(customerOrderListProvider).loading).toBe(false));
  expect(home.container.read(customerOrderListProvider)).toMatchObject({
    hasError: false,
    value: { total: 45 },
  });
});

test('whichever answers first shows, the device or the server, and the other follows', async () => {
  await watch();
  const opening = pendingAnswer<typeof device>();
  start(opening.promise);
  const answer = pendingAnswer<never>();
  list.mockImplementationOnce(() => answer.promise);
  void watch();
  opening.resolve(device);
  await vi.waitFor(() => expect(shown()).toHaveLength(20));

  const late = pendingAnswer<typeof device>();
  // Now the other way round: the device is still opening while the server answers, and the list
  // must not wait for it.
  start(late.promise);
  await watch();
  expect(shown()).toHaveLength(20);
  late.resolve(device);
});

test('news during a load has the list loaded once more, and a list that grew keeps its length', async () => {
  await watch();
  await home.container.notifier(customerOrderListProvider).loadMore();
  expect(shown()).toHaveLength(40);
  list.mockClear();
  home.container.invalidate(customerOrderListProvider);
  await vi.waitFor(() => expect(list).toHaveBeenCalledTimes(2));
  // Each reconnection finds the list loading and merely marks it as outdated. Three of them
  // therefore cost one more round: two pages for the first load and two for the repeat make 4
  // requests, not 8.
  for (let times = 0; times < 3; times++) home.reconnect();
  await vi.waitFor(() => expect(home.container.read(customerOrderListProvider).loading).toBe(false));
  expect(list).toHaveBeenCalledTimes(4);
  expect(shown()).toHaveLength(40);
});

test('an order that moves on while a further page still loads doesn’t fall back with it', async () => {
  await watch();
  await home.container.notifier(customerOrderListProvider).loadMore();
  const answer = pendingAnswer<Awaited<ReturnType<typeof list>>>();
  // These are copies from before the change, with order-3 still at revision 1. The reload gets the
  // first page at once and the second only when the test allows it.
  const [first, second] = await Promise.all(
    [1, 2].map((page) => list({ page, pageSize: 20 } as OrderPageQuery)),
  );
  list.mockResolvedValueOnce(first as never).mockReturnValueOnce(answer.promise);
  home.container.invalidate(customerOrderListProvider);
  // One request for the first page, one for `loadMore`, two for the copies above and two for the
  // reload make six. Only then is the reload sure to be waiting for its second page.
  await vi.waitFor(() => expect(list).toHaveBeenCalledTimes(6));
  change('order-3', { status: 'COMPLETED' });
  home.emit('order-3');
  await vi.waitFor(() => expect(shown()[3]?.status).toBe('COMPLETED'));
  answer.resolve(second as never);
  await home.container.outcome(customerOrderListProvider);
  // The finished load brings the old order-3 along, but each loaded order is exchanged for the
  // latest copy in the cache before the list is shown.
  expect(shown()[3]?.status).toBe('COMPLETED');
});

test('of a long list only what is new or can still change is loaded again', async () => {
  // Only order-39 is unfinished, so it is the only one for which a page below the first has to be
  // read again.
  onServer = onServer.map(({ id }, place) =>
    sampleOrder({ id, syncRevision: 1, status: place === 39 ? 'ACCEPTED' : 'COMPLETED' }),
  );
  await watch();
  const orders = home.container.notifier(customerOrderListProvider);
  await orders.loadMore();
  await orders.loadMore();
  // `splice(0)` also empties the record of calls, so each reading covers only what was asked since
  // the one before.
  const pages = () => list.mock.calls.splice(0).map(([{ page }]) => page);
  const afterNews = async () => {
    pages();
    home.reconnect();
    await home.container.outcome(customerOrderListProvider);
    expect(shown().map(({ id }) => id)).toEqual(onServer.map(({ id }) => id));
    return pages();
  };

  // The new one pushes the one that was accepted onto the third page.
  change('order-39', { status: 'EN_ROUTE' });
  onServer = [sampleOrder({ id: 'new', syncRevision: 1, status: 'COMPLETED' }), ...onServer];
  // One new order in front moves order-39 from place 39 to place 40, the first of the third page.
  // The second page holds nothing that can change and is left out.
  expect(await afterNews()).toEqual([1, 3]);
  expect(shown()[40]?.status).toBe('EN_ROUTE');

  // The page of that one doesn't come.
  onServer = [sampleOrder({ id: 'newer', syncRevision: 1, status: 'COMPLETED' }), ...onServer];
  list
    .mockImplementationOnce(list.getMockImplementation() as never)
    .mockRejectedValueOnce(new Error('offline'));
  expect(await afterNews()).toEqual([1, 3]);

  // Nobody says which one is missing.
  onServer = onServer.filter(({ id }) => id !== 'order-30');
  // The total has dropped, but the first page doesn't show which order is gone. After that first
  // attempt the whole list is read from page 1 again.
  expect(await afterNews()).toEqual([1, 1, 2, 3]);
});

test('after an outage an after-sale below the first page is up to date, and the page that had failed is asked for', async () => {
  start(emptyDevice());
  const deadline = new Date(Date.now() + 60_000).toISOString();
  // Both are completed but can still change: order-25 on page 2 has an open after-sale, and
  // order-42 on page 3 can still get one until its deadline, a minute from now.
  const kinds: Record<number, object> = {
    25: { afterSaleStatus: 'WAITING_WORKER' },
    42: { afterSaleApplyDeadlineAt: deadline },
  };
  onServer = Array.from({ length: 65 }, (_, place) =>
    sampleOrder({ id: `order-${place}`, syncRevision: 1, status: 'COMPLETED', ...kinds[place] }),
  );
  await watch();
  const orders = home.container.notifier(customerOrderListProvider);
  await orders.loadMore();
  await orders.loadMore();
  list.mockRejectedValueOnce(new Error('offline'));
  await orders.loadMore();
  expect(home.container.read(customerOrderListProvider).value?.loadMoreError).toBeDefined();

  change('order-25', { afterSaleStatus: 'REFUNDED' });
  change('order-42', { afterSaleStatus: 'WAITING_WORKER' });
  home.reconnect();
  const after = await home.container.outcome(customerOrderListProvider);
  expect(shown()[25]?.afterSaleStatus).toBe('REFUNDED');
  expect(shown()[42]?.afterSaleStatus).toBe('WAITING_WORKER');
  expect(after.loadMoreError).toBeUndefined();
});

test('whoever comes back to a long list finds their place, although an order has moved on', async () => {
  const activity = new Activity(true);
  home.container.view(customerOrderListProvider, activity).subscribe(() => {});
  await home.container.outcome(customerOrderListProvider);
  await home.container.notifier(customerOrderListProvider).loadMore();
  list.mockClear();

  activity.show(false);
  change('order-30', { status: 'COMPLETED' });
  home.emit('order-30');
  // Updates missed while hidden are kept by order id, the later replacing the earlier, so two
  // about order-30 lead to one fetch on return.
  home.emit('order-30');
  expect(get).not.toHaveBeenCalled();
  activity.show(true);
  await vi.waitFor(() => expect(shown()[30]?.status).toBe('COMPLETED'));
  expect(get).toHaveBeenCalledTimes(1);
  // Loading the list again could move the reader's place; fetching the single order replaces it
  // where it stands.
  expect(list).not.toHaveBeenCalled();
});

test('one event has its order fetched once, whenever the other lists are seen, and again only if that failed', async () => {
  await watch();
  const others = [customerRegularOrderListProvider, customerAfterSaleOrderListProvider].map((provider) => {
    const activity = new Activity(true);
    home.container.view(provider, activity).subscribe(() => {});
    return { provider, activity };
  });
  for (const { provider } of others) await home.container.outcome(provider);
  const hearOf = async (id: string) => {
    for (const { activity } of others) activity.show(false);
    home.emit(id);
    // Long enough for the fetch to end, so the lists shown afterwards ask for an order that has
    // already arrived or failed, not for one under way.
    await setTimeout(10);
    for (const { activity } of others) {
      activity.show(true);
      await setTimeout(10);
    }
  };

  await hearOf('order-3');
  expect(get).toHaveBeenCalledTimes(1);
  get.mockRejectedValueOnce(new Error('offline'));
  await hearOf('order-4');
  // One fetch for order-3, then two for order-4: the first fails and is forgotten, the next list
  // to be seen fetches again, and the last one shares that result.
  expect(get).toHaveBeenCalledTimes(3);
});

test('the numbers above the lists are counted once more after news, however much of it came during a count', async () => {
  const counts = (active: number) => ({ pendingPayment: 0, pendingAcceptance: 0, active, afterSales: 0 });
  const [first, second] = [pendingAnswer<object>(), pendingAnswer<object>()];
  summary.mockReturnValueOnce(first.promise).mockReturnValueOnce(second.promise);
  home.container.listen(customerOrderSummaryProvider, () => {});
  await setTimeout(1);
  const shownCounts = () => home.container.read(customerOrderSummaryProvider).value?.active;
  // All three arrive while the first count is pending. They must neither start a count of their
  // own nor add up to three afterwards.
  for (const id of ['order-1', 'order-2', 'order-3']) {
    home.emit(id);
    await setTimeout(1);
  }
  expect(summary).toHaveBeenCalledTimes(1);
  first.resolve(counts(1));
  await vi.waitFor(() => expect(summary).toHaveBeenCalledTimes(2));
  expect(shownCounts()).toBe(1);
  second.resolve(counts(2));
  await vi.waitFor(() => expect(shownCounts()).toBe(2));
  expect(summary).toHaveBeenCalledTimes(2);
});

test('a tab is looked after as long as an order in its list isn’t finished, as far down as it was read', async () => {
  // Only intervals are faked, and before the polling starts, so that it runs on them. Timeouts
  // stay real, among them the one for the list's regular reconciling.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  await watch();
  await home.container.notifier(customerOrderListProvider).loadMore();
  home.container.listen(customerOrderPollingProvider('all'), () => {});
  home.container.listen(customerOrderPollingProvider('completed'), () => {});
  home.container.listen(customerOrderPollingProvider('afterSale'), () => {});
  await watch(customerRegularOrderListProvider);
  list.mockClear();
  // Nothing is emitted, so only polling can find out that every order is completed.
  onServer = onServer.map(({ id }) => sampleOrder({ id, syncRevision: 2, status: 'COMPLETED' }));
  vi.advanceTimersByTime(15_000);
  await vi.waitFor(() => expect(shown(customerRegularOrderListProvider)[0]?.status).toBe('COMPLETED'));
  await vi.waitFor(() => expect(shown()[39]?.status).toBe('COMPLETED'));
  vi.advanceTimersByTime(15_000);
  const asked = list.mock.calls.map(([{ hasAfterSale, page }]) => `${hasAfterSale} ${page}`);
  // The first 15 seconds bring both pages of the full list and the one page of the regular list.
  // The next 15 bring nothing, as no unfinished order is left; the after-sale list is not asked
  // for at all.
  expect(asked.sort()).toEqual(['false 1', 'undefined 1', 'undefined 2']);
  vi.useRealTimers();
});
