/*
 * Checks the technician's ledger through the public API and steers the bank through the demo's
 * controls. The first test recomputes balances and incomes from the listed entries and compares
 * them with the summary and the orders. The second follows two withdrawals, one moved by time and
 * one moved by hand. Each test opens a world of its own and closes it again.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { WorkerFinanceApi } from '#api/worker-finance-api.ts';
import type { WorkerFinanceTransactionModel } from '#api/worker-finance-models.ts';
import { accountIdOf, people } from '../people.ts';
import { openWorld, type World } from '../testing/open-world.ts';
import { orders } from './orders.ts';
import { workerFinance } from './worker-finance.ts';

/**
 * The same person for whom the finance area writes past withdrawals, so there is a history to add
 * up.
 */
const technician = people[2];
const accountId = accountIdOf(technician);

let world: World;
let finance: WorkerFinanceApi;
let token: string;
beforeEach(async () => {
  world = await openWorld();
  finance = world.endpoint(WorkerFinanceApi);
  token = await world.signIn(technician);
});
afterEach(() => world.demo.close());

async function allTransactions() {
  const entries: WorkerFinanceTransactionModel[] = [];
  for (let page = 1; ; page += 1) {
    const { items, total } = await finance.listTransactions(token, page);
    entries.push(...items);
    // Pages are fetched until as many entries are there as the total says, so the sums cover the
    // whole ledger.
    if (entries.length >= total) return entries;
  }
}
const sumOf = (entries: readonly WorkerFinanceTransactionModel[]) =>
  entries.reduce((sum, { signedAmountCents }) => sum + signedAmountCents, 0);

test('the figures add up: the balance, the income, and what each order says of itself', async () => {
  const summary = await finance.getSummary(token);
  const entries = await allTransactions();
  // Settlement, refund reversal, withdrawal, fee and return: the history has to contain each kind,
  // or the sums below would leave one untested.
  expect(new Set(entries.map(({ type }) => type)).size).toBe(5);
  entries.forEach((entry, index) => {
    // The newest entry comes first, so slice(index) is this entry with all the older ones. With
    // amounts of -300 and then 1000, the balances are 700 and 1000.
    expect(entry.balanceAfterCents).toBe(sumOf(entries.slice(index)));
    expect(entry.balanceAfterCents).toBeGreaterThanOrEqual(0);
  });
  expect(summary.postedLedgerBalanceCents).toBe(entries[0]?.balanceAfterCents);
  // The prefix covers settlements and their reversals, and leaves withdrawals out.
  expect(summary.totalIncomeCents).toBe(sumOf(entries.filter(({ type }) => type.startsWith('ORDER_'))));

  const settled = new Set(entries.map(({ relatedBusinessNo }) => relatedBusinessNo));
  const mine = world.demo.use(orders).actions.ordersOf(accountId, 'worker');
  for (const { orderNo, workerIncome } of mine.filter(({ orderNo }) => settled.has(orderNo))) {
    if (workerIncome?.status === 'CALCULATING') continue;
    const own = entries.filter(({ relatedBusinessNo }) => relatedBusinessNo === orderNo);
    expect(sumOf(own), orderNo).toBe(workerIncome?.totalCents);
  }
});

test('one wish makes one withdrawal, and the bank carries it out by itself or as a test says', async () => {
  const balance = (await finance.getSummary(token)).withdrawableBalanceCents ?? 0;
  const first = await finance.createWithdrawal(token, 5000, 'a');
  // The same request id gives back the first withdrawal; a new id is refused while that one is
  // under way.
  expect((await finance.createWithdrawal(token, 5000, 'a')).id).toBe(first.id);
  await expect(finance.createWithdrawal(token, 5000, 'b')).rejects.toMatchObject({
    error: { code: 'WORKER_WITHDRAWAL_IN_PROGRESS' },
  });
  // Long enough for both steps, which are planned 4 and 20 seconds after the request.
  world.demo.control.passTime(60_000);
  expect(await finance.refreshWithdrawal(token, first.id)).toMatchObject({
    status: 'SUCCEEDED',
    actualReceivedCents: 4995,
  });
  // The fee is taken out of the 5000: 4995 reach the bank and 5 are the fee.
  expect((await finance.getSummary(token)).withdrawableBalanceCents).toBe(balance - 5000);

  world.demo.control.takeOver();
  // The refused attempt stored nothing, so the id b is still free.
  const second = await finance.createWithdrawal(token, 5000, 'b');
  world.demo.control.passTime(60_000);
  expect((await finance.refreshWithdrawal(token, second.id)).status).toBe('CREATED');
  const { moveWithdrawal } = world.demo.use(workerFinance).actions;
  moveWithdrawal(accountId, 'fail');
  // A failed withdrawal writes no entries, so only the first one is missing from the balance.
  expect((await finance.getSummary(token)).withdrawableBalanceCents).toBe(balance - 5000);
});
