import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { ServerClock } from '#api/client/server-clock.ts';
import { signedInEndpoint } from '#api/deferred-endpoint.ts';
import { workerFinanceRepositoryProvider } from '#api/endpoints.ts';
import { WorkerFinanceApi } from '#api/worker-finance-api.ts';
import { AuthorizedAccessToken, type AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { workerFinance } from '#demo/areas/worker-finance.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { openWorld, type World } from '#demo/testing/open-world.ts';
import {
  backendClockProvider,
  Container,
  clearJournal,
  type JournalStore,
  journalStoreProvider,
  override,
} from '#runtime/providers/index.ts';
import { findEarlierWithdrawal, withdraw } from './withdraw.ts';
import { workerWithdrawalsProvider } from './worker-finance.ts';

const technician = people[2];
const accountId = accountIdOf(technician);

let world: World;
let start: () => Container;
/** What the device has written down. */
let file: string | undefined;
const journal: JournalStore = {
  read: async () => file,
  write: async (text) => {
    file = text;
  },
};
beforeAll(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  world = await openWorld();
  world.demo.control.takeOver();
  const accessToken = await world.signIn(technician);
  const authorized: AuthorizedRunner = (action) => action(new AuthorizedAccessToken(accessToken, authorized));
  const finance = signedInEndpoint(async () => world.endpoint(WorkerFinanceApi), authorized);
  start = () => {
    const app = new Container([
      override(workerFinanceRepositoryProvider, finance),
      override(journalStoreProvider, journal),
      override(backendClockProvider, () => ServerClock.instance.earliest().getTime()),
    ]);
    // The page shows it meanwhile, also when it couldn't be loaded again.
    app.listen(workerWithdrawalsProvider, () => {});
    return app;
  };
});
afterAll(() => world.demo.close());

test('100 withdrawals over a network that loses every second request, by an app that is often killed', async () => {
  const { withdrawalsOf, moveWithdrawal, summaryOf } = world.demo.use(workerFinance).actions;
  const before = withdrawalsOf(accountId).length;
  const balance = summaryOf(accountId).withdrawableBalanceCents;
  let seed = 7;
  const oneIn = (count: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % count === 0;
  };
  // A lost one is sent again by itself.
  const requests = ['POST /worker/finance/withdrawals', 'POST /worker/finance/withdrawals'] as const;
  const wishes: number[] = [];
  const told: string[] = [];
  let app = start();
  let tries = 0;

  while (wishes.length < 100) {
    // Often the same amount again: that is another withdrawal.
    const amountCents = oneIn(3) ? 200 : 100;
    wishes.push(amountCents);
    for (let isDone = false; !isDone; tries += 1) {
      for (const request of requests) {
        if (oneIn(2)) world.demo.control.disturb(request, { lose: oneIn(2) ? 'request' : 'answer' });
      }
      try {
        const withdrawal = await withdraw(app, amountCents);
        expect(withdrawal.requestedAmountCents).toBe(amountCents);
        told.push(withdrawal.id);
        isDone = true;
      } catch (error) {
        expect(String(error)).toContain('网络');
        if (oneIn(2)) {
          app.dispose();
          app = start();
        }
      }
    }
    moveWithdrawal(accountId, 'succeed');
    if (oneIn(4)) await findEarlierWithdrawal(app);
  }
  app.dispose();

  const made = withdrawalsOf(accountId).slice(0, -before).reverse();
  expect(made.map(({ requestedAmountCents }) => requestedAmountCents)).toEqual(wishes);
  expect(made.map(({ id }) => id)).toEqual(told);
  const total = wishes.reduce((sum, cents) => sum + cents, 0);
  expect(summaryOf(accountId).withdrawableBalanceCents).toBe(balance - total);
  expect(tries).toBeGreaterThan(110);
});

const create = 'POST /worker/finance/withdrawals';

test('a withdrawal is in doubt until the backend has said something, and then keeps nobody from their money', async () => {
  const { control } = world.demo;
  const { moveWithdrawal } = world.demo.use(workerFinance).actions;
  const app = start();
  await withdraw(app, 700);
  moveWithdrawal(accountId, 'succeed');
  control.passTime(60_000);
  await app.refresh(workerWithdrawalsProvider);

  for (const _ of [1, 2]) control.disturb(create, { lose: 'request' });
  await expect(withdraw(app, 700)).rejects.toThrow('暂未确认');
  // The older one of that amount isn't it.
  expect(await findEarlierWithdrawal(app)).toBeUndefined();
  vi.stubGlobal('navigator', { onLine: false });
  control.disturb(create, { lose: 'request' });
  await expect(withdraw(app, 700)).rejects.toThrow('网络连接失败');
  vi.unstubAllGlobals();
  await expect(withdraw(app, 900)).rejects.toThrow('上一笔 7.0 元提现结果尚未确认');
  const refusal = {
    status: 503,
    code: 'WORKER_WITHDRAWAL_PROVIDER_BALANCE_INSUFFICIENT',
    message: '余额不足',
  } as const;
  control.disturb(create, { refuse: refusal });
  await expect(withdraw(app, 700)).rejects.toThrow('余额不足');

  control.disturb('GET /worker/finance/withdrawals', { lose: 'request' });
  expect((await withdraw(app, 900)).requestedAmountCents).toBe(900);
  moveWithdrawal(accountId, 'succeed');
  app.dispose();
});

test('what can’t be noted or sent leaves no doubt but an earlier one', async () => {
  const { control } = world.demo;
  const app = start();
  vi.stubGlobal('navigator', { onLine: false });
  control.disturb(create, { lose: 'request' });
  await expect(withdraw(app, 600)).rejects.toThrow('网络连接失败');
  vi.unstubAllGlobals();
  const sent = control.requests(create).length;
  const fillDisk = () => vi.spyOn(journal, 'write').mockRejectedValueOnce(new Error('The disk is full'));
  fillDisk();
  await expect(withdraw(app, 700)).rejects.toThrow('The disk is full');
  expect(control.requests(create)).toHaveLength(sent);

  for (const _ of [1, 2]) control.disturb(create, { lose: 'request' });
  await expect(withdraw(app, 900)).rejects.toThrow('暂未确认');
  fillDisk();
  await expect(withdraw(app, 900)).rejects.toThrow('The disk is full');
  await expect(withdraw(app, 700)).rejects.toThrow('上一笔 9.0 元提现结果尚未确认');
  // What can't be taken from the disk afterwards is found by the next start.
  const notes = vi.spyOn(journal, 'write').mockImplementationOnce(async (text) => {
    file = text;
  });
  notes.mockRejectedValueOnce(new Error('The disk is full'));
  expect((await withdraw(app, 900)).requestedAmountCents).toBe(900);
  expect(await findEarlierWithdrawal(start())).toMatchObject({ requestedAmountCents: 900 });
  world.demo.use(workerFinance).actions.moveWithdrawal(accountId, 'succeed');
  app.dispose();
});

test('what isn’t there long after it was sent was never done', async () => {
  const app = start();
  for (const _ of [1, 2]) world.demo.control.disturb(create, { lose: 'request' });
  await expect(withdraw(app, 700)).rejects.toThrow('暂未确认');
  expect(await findEarlierWithdrawal(app)).toBeUndefined();
  await expect(withdraw(app, 900)).rejects.toThrow('上一笔 7.0 元');
  vi.setSystemTime(Date.now() + 11 * 60_000);
  expect(await findEarlierWithdrawal(app)).toBeUndefined();
  vi.useRealTimers();
  expect((await withdraw(app, 900)).requestedAmountCents).toBe(900);
  world.demo.use(workerFinance).actions.moveWithdrawal(accountId, 'succeed');
  app.dispose();
});

test('one in doubt is known days and a sign-out later', async () => {
  for (const _ of [1, 2]) world.demo.control.disturb(create, { lose: 'answer' });
  await expect(withdraw(start(), 800)).rejects.toThrow('暂未确认');
  const days = 24 * 3_600_000;
  const earlier = (sent: { readonly sentAt: number }) => ({ ...sent, sentAt: sent.sentAt - 2 * days });
  file = JSON.stringify(JSON.parse(file ?? '[]').map(earlier));
  await clearJournal(journal);
  // Whoever signs out while it is looked for hears of it when they are back.
  const app = start();
  const looking = findEarlierWithdrawal(app);
  for (const provider of app.unkept()) app.reset(provider);
  expect(await looking).toBeUndefined();
  expect(await findEarlierWithdrawal(start())).toMatchObject({ requestedAmountCents: 800 });
  expect(file).toBeUndefined();
  world.demo.use(workerFinance).actions.moveWithdrawal(accountId, 'succeed');
});
