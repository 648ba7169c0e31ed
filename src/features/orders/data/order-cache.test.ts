/*
 * Checks which copy of an order wins when answers, changes and the device's storage disagree, and
 * what is left after a restart or a sign-out. The tests hand the cache ready answers in place of
 * requests, or pending ones that they settle later to fix the order of events. The memory database
 * outlives the cache within a test, so opening a new cache shows what was really stored. Two tests
 * fake the clock to get past time limits and ages.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiException } from '#api/client/errors.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { type Database, openMemoryDatabase } from '#platform/database/index.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { OrderCache } from './order-cache.ts';
import { OrderRows, type OrderTables, orderDefinition } from './order-database.ts';

/**
 * Unless changed, this is order-1 with the status IN_SERVICE; undefined stands for an answer
 * without a revision.
 */
const order = (syncRevision: number | string | undefined, changes: object = {}) =>
  sampleOrder({ syncRevision, ...changes });
const pageOf = (...items: readonly FulfillmentOrderModel[]) => ({
  items,
  page: 1,
  pageSize: 20,
  total: items.length,
});
/**
 * The same page and size that `readPage` looks for; a list stored with others would have another
 * key and not be found.
 */
const firstPage = { page: 1, pageSize: 20 };
/**
 * Code and message are the same for each status, so the cache can tell refusals apart only by the
 * number.
 */
const refusal = (statusCode: number) =>
  new ApiException(statusCode, { code: 'ORDER_NOT_FOUND', message: '订单不存在', requestId: '' });

let database: Database<OrderTables>;
let cache: OrderCache;

/** A new start of the app, or another sign-in, which finds what the one before has left on the device. */
async function openCache(scope = 'anna') {
  // Closing waits for the writes under way, so the next cache finds all that this one has stored.
  await cache?.close();
  cache = new OrderCache(scope, async () => new OrderRows(database, scope));
}

beforeEach(async () => {
  database = openMemoryDatabase(orderDefinition);
  await openCache();
});
afterEach(() => vi.useRealTimers());

/**
 * Gives undefined for a page that isn't stored, and an empty list for one without orders.
 */
const statusesOf = (page: { items: readonly FulfillmentOrderModel[] } | undefined) =>
  page?.items.map(({ status }) => status);

test('the newest copy wins, and a list keeps what only the order itself had', async () => {
  const get = (answer: FulfillmentOrderModel) => cache.get('order-1', async () => answer);
  const list = (answer: FulfillmentOrderModel) => cache.list(firstPage, async () => pageOf(answer));

  // The text 007 and the number 7 are the same revision, so the two copies are merged: the list's
  // status wins, and the remark that it lacks is kept.
  await get(order('007', { customerRemark: '请轻一点' }));
  const [listed] = (await list(order(7, { status: 'COMPLETED' }))).items;
  expect(listed).toMatchObject({ status: 'COMPLETED', customerRemark: '请轻一点' });

  await openCache();
  // The new cache has an empty memory. It reads revision 7 from the device before it judges the
  // answer, and so 5 loses.
  expect(await get(order(5))).toStrictEqual(listed);
  expect(cache.latest(order(5))).toStrictEqual(listed);

  // This is 2^53 + 1, which a number can't hold: it would round to the revision used two lines
  // below. The two would then count as equal, and the later answer would wrongly replace CANCELLED
  // with IN_SERVICE.
  const largest = '9007199254740993';
  expect(await get(order(largest, { status: 'CANCELLED' }))).not.toHaveProperty('customerRemark');
  expect((await get(order('9007199254740992'))).status).toBe('CANCELLED');
});

test('a page is stored in one transaction and comes back at the next start, for its account alone', async () => {
  const commits = vi.fn();
  database.watch(
    database.selectFrom('cached_orders').select('order_id'),
    ({ order_id }) => order_id,
    commits,
  );
  // For even places the remainder is 0, and spreading that adds nothing; the odd ones get a closed
  // after-sale.
  const orders = Array.from({ length: 20 }, (_, place) =>
    order(1, { id: `order-${place}`, ...(place % 2 && { afterSaleStatus: 'CLOSED' }) }),
  );
  await cache.list(firstPage, async () => ({ ...pageOf(...orders), total: 45 }));
  await openCache();
  // The watcher reports the empty table first and then all 20 rows at once. Separate transactions
  // would show up as further calls.
  expect(commits.mock.calls.map(([ids]) => ids.length)).toEqual([0, 20]);
  expect(await cache.readPage()).toStrictEqual({ ...pageOf(...orders), total: 45 });
  expect(await cache.readPage(true)).toBeUndefined();
  await openCache('ben');
  expect(await cache.readPage()).toBeUndefined();
});

test('a page with and without after-sales shows only what still belongs there', async () => {
  const orders = [order(1), order(1, { id: 'order-2' })];
  await cache.list({ ...firstPage, hasAfterSale: false }, async () => pageOf(...orders));
  // The order gets its after-sale only after the page was stored, so `readPage` has to filter by
  // the newest copy.
  await cache.get('order-2', async () => order(2, { id: 'order-2', afterSaleStatus: 'SUBMITTED' }));
  expect((await cache.readPage(false))?.items.map(({ id }) => id)).toEqual(['order-1']);
});

test('reads wait for nothing, and an answer that took long replaces nothing newer', async () => {
  const slow = pendingAnswer<FulfillmentOrderModel>();
  const reading = cache.get('order-1', () => slow.promise);
  const changed = await cache.change('order-1', async () => order(2, { status: 'COMPLETED' }));
  slow.resolve(order(1));
  // Revision 1 arrives last but loses to 2, and the reader gets the very object that the change
  // returned.
  expect(await reading).toBe(changed);

  // Without revisions, the question that was asked later has the newer answer.
  const slowPage = pendingAnswer<ReturnType<typeof pageOf>>();
  const listing = cache.list(firstPage, () => slowPage.promise);
  // The change comes after the list was requested, so the list's copy is outdated although neither
  // has a revision.
  await cache.change('order-1', async () => order(undefined, { status: 'CANCELLED' }));
  slowPage.resolve(pageOf(order(undefined)));
  expect(statusesOf(await listing)).toEqual(['CANCELLED']);
  // A page with an outdated order isn't stored at all.
  expect(await cache.readPage()).toBeUndefined();
});

test('changes of one order keep their order and hold up no other', async () => {
  const sent: string[] = [];
  const upload = pendingAnswer<FulfillmentOrderModel>();
  const change = (id: string, step: string, answer: Promise<FulfillmentOrderModel>) =>
    cache.change(id, () => {
      sent.push(`${id} ${step}`);
      return answer;
    });
  const first = change('order-1', 'arrive', upload.promise);
  const second = change('order-1', 'start', Promise.resolve(order(3)));
  await change('order-2', 'accept', Promise.resolve(order(1, { id: 'order-2' })));
  // The second step of order-1 waits for the upload, while order-2 has already gone out.
  expect(sent).toEqual(['order-1 arrive', 'order-2 accept']);
  // A failed change must not block the ones behind it, so the start is still sent.
  upload.reject(refusal(409));
  await expect(first).rejects.toThrow('订单不存在');
  await second;
  expect(sent.at(-1)).toBe('order-1 start');
});

test('an order out of sight is gone, also from a list that was asked for before', async () => {
  const changes: (string | undefined)[] = [];
  cache.changes.listen((change) => changes.push(change.order?.status));
  await cache.list(firstPage, async () => pageOf(order(1)));
  const slowPage = pendingAnswer<ReturnType<typeof pageOf>>();
  // Requested before the order is lost, so its answer must not bring the order back.
  const listing = cache.list(firstPage, () => slowPage.promise);
  const accepting = cache.change('order-1', () => Promise.reject(refusal(404)));
  await expect(accepting).rejects.toThrow('订单不存在');
  slowPage.resolve(pageOf(order(1)));
  expect(statusesOf(await listing)).toEqual([]);
  expect(cache.isRemoved('order-1')).toBe(true);
  expect(statusesOf(await cache.readPage())).toEqual([]);

  // A 500 doesn't say that the order is gone. If it were taken for that, the changes below would
  // hold a second undefined.
  await expect(cache.get('order-1', () => Promise.reject(refusal(500)))).rejects.toThrow();
  // This was requested after the loss, and so it counts as news: the order is visible again.
  await cache.get('order-1', async () => order(1));
  expect(cache.isRemoved('order-1')).toBe(false);
  expect(changes).toEqual(['IN_SERVICE', undefined, 'IN_SERVICE']);
});

test('after the sign-out nothing more is sent or stored', async () => {
  const answer = pendingAnswer<FulfillmentOrderModel>();
  const running = cache.change('order-1', () => answer.promise);
  const send = vi.fn(async () => order(2));
  const waiting = cache.change('order-1', send);
  // The outcomes are collected before anything fails, so that no rejection goes unhandled.
  const outcomes = Promise.allSettled([running, waiting, cache.get('order-2', () => answer.promise)]);
  // Gives the first change a turn to send its request, so that it is under way when the cache
  // closes.
  await Promise.resolve();
  cache.close();
  answer.resolve(order(1));
  const ended = {
    status: 'rejected',
    reason: expect.objectContaining({ message: '登录已变化，请重新打开订单' }),
  };
  expect(await outcomes).toEqual([ended, ended, ended]);
  expect(send).not.toHaveBeenCalled();
  // Opening waits for the old cache's writes, so a late one would be in the table by now.
  await openCache();
  expect(await database.selectFrom('cached_orders').selectAll().execute()).toEqual([]);
});

test.each([
  ['fails', () => Promise.reject(new Error('The disk is full'))],
  ['never answers', () => new Promise<never>(() => {})],
])('an accepted change counts, also when the device %s', async (_, openRows) => {
  vi.useFakeTimers();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const unreliable = new OrderCache('anna', openRows);
  const accepting = unreliable.change('order-1', async () => order(2, { status: 'ACCEPTED' }));
  // This is past the 300 ms that an answer waits for the device, but well short of the 30 s after
  // which the device is given up.
  await vi.advanceTimersByTimeAsync(3_000);
  const accepted = await accepting;
  expect(accepted.status).toBe('ACCEPTED');
  // The order is in memory by now, so the device isn't asked, and revision 1 loses to 2.
  expect(await unreliable.get('order-1', async () => order(1))).toBe(accepted);
  const page = unreliable.readPage();
  // Only the device has pages, so this read has to wait out its whole limit before it gives
  // undefined.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await page).toBeUndefined();
  warn.mockRestore();
});

test('orders are confirmed anew after 30 s, the oldest first, until a request fails', async () => {
  // Only the date is faked; real timers keep the database and the time limits running.
  vi.useFakeTimers({ toFake: ['Date'] });
  const store = async (id: string) => {
    await cache.get(id, async () => order(1, { id }));
    vi.setSystemTime(Date.now() + 10_000);
  };
  for (const id of ['gone', 'fine', 'failing', 'later', 'fresh']) await store(id);
  // The orders are stored 10 s apart. By now the third is at least 31 s old and due, while the
  // last is at most 21 s old.
  vi.setSystemTime(Date.now() + 11_000);
  const asked: string[] = [];
  // A 404 settles the question for that order and the pass goes on; a 503 ends it.
  const failures: Record<string, Error> = { gone: refusal(404), failing: refusal(503) };
  const refresh = async (id: string) => {
    asked.push(id);
    if (failures[id]) throw failures[id];
  };
  // The second call joins the pass that is running, so no order is asked for twice.
  const passes = [cache.reconcile(refresh), cache.reconcile(refresh)];
  await expect(Promise.all(passes)).rejects.toBe(failures.failing);
  expect(asked).toEqual(['gone', 'fine', 'failing']);
});
