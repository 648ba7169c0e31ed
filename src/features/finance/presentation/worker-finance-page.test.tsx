// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import { workerFinanceRepositoryProvider } from '#api/endpoints.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { press, showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { withdraw } from '../application/withdraw.ts';
import { workerFinanceProvider } from '../application/worker-finance.ts';
import { WorkerFinancePage } from './worker-finance-page.tsx';

const summary = { withdrawableBalanceCents: 50_000 };
/**
 * The amount is the same 700 that the test later tries to withdraw, and the time lies a second
 * ahead, so that this can be taken for the withdrawal whose answer got lost.
 */
const made = {
  id: 'w1',
  status: 'PROCESSING',
  requestedAmountCents: 700,
  createdAt: new Date(Date.now() + 1000),
};
/**
 * Starts out without withdrawals; the test later swaps the answer for one that it holds back.
 */
const list = vi.fn(async () => ({ items: [] as (typeof made)[], page: 1, total: 0 }));
const repository = {
  getSummary: vi.fn(async () => summary),
  estimatedSettlements: async () => [],
  listTransactions: async () => ({ items: [], page: 1, total: 0 }),
  listWithdrawals: list,
  createWithdrawal: vi.fn(),
};

test('money is asked about only on its page, but a withdrawal that was found is told anywhere', async () => {
  const container = new Container([override(workerFinanceRepositoryProvider, repository as never)]);
  const stack = container.notifier(routeStackProvider);
  const root = await showPages(container);
  // Leaves out the route at the bottom of the stack, which was there before the test pushed its
  // own.
  const names = () => stack.routes.slice(1).map(({ name }) => name);
  await act(async () => void stack.push(<WorkerFinancePage />, { name: 'finance' }));

  // Holds the summary back, so that the press on 提现 is still waiting for it when the chat covers
  // the page.
  const slow = pendingAnswer<typeof summary>();
  repository.getSummary.mockReturnValueOnce(slow.promise);
  await act(async () => container.invalidate(workerFinanceProvider));
  await press('提现');
  await act(async () => void stack.push('a chat', { name: 'chat' }));
  await act(async () => slow.resolve(summary));
  // The amount sheet is asked for through the page's own route, so it must not open over the chat
  // once the summary arrives.
  expect(names()).toEqual(['finance', 'chat']);
  // Back on the page, the same press gets through, which shows that the first one has ended and
  // doesn't block the button.
  await act(async () => stack.top.close());
  await press('提现');
  expect(names()).toEqual(['finance', 'withdrawalAmount']);
  await act(async () => stack.top.close());

  // A lost connection leaves open whether the withdrawal was made, which is why the error says
  // that it is unconfirmed.
  repository.createWithdrawal.mockRejectedValue(new ApiConnectionException());
  await expect(withdraw(container, 700)).rejects.toThrow('暂未确认');
  // The search for the earlier withdrawal is held back too, so that its answer comes while the
  // chat is on top.
  const found = pendingAnswer<Awaited<ReturnType<typeof list>>>();
  list.mockReturnValue(found.promise);
  await press('提现');
  await act(async () => void stack.push('a chat', { name: 'chat' }));
  await act(async () => found.resolve({ items: [made], page: 1, total: 1 }));
  await act(() => vi.waitFor(() => expect(document.body.textContent).toContain('上次的提现已提交')));
  await press('查看进度');
  // Unlike the amount sheet, the found withdrawal goes through the stack itself and so does open
  // over the chat.
  expect(names()).toEqual(['finance', 'chat', 'withdrawal']);
  await act(async () => root.unmount());
});
