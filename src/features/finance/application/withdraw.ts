import { StateError } from '#core/errors/state-error.ts';
import { command, type Providers } from '#runtime/providers/index.ts';
import { workerFinanceRepositoryProvider } from '../domain/worker-finance-repository.ts';
import { refreshFinance } from './worker-finance.ts';

const createWithdrawal = command('createWithdrawal', {
  lasting: 'untilKnown',
  // The backend makes one withdrawal of each request id.
  find: 'again',
  by: () => '',
  send: (ref, amountCents: number, requestId) =>
    ref.read(workerFinanceRepositoryProvider).createWithdrawal(amountCents, requestId),
  renew: refreshFinance,
  unclear: '网络不稳定，暂未确认提现是否提交成功，请按原金额重试',
});

/** Holds the withdrawal that is being sent. */
export const withdrawalUnderWay = createWithdrawal.lane();

/**
 * Has an amount paid out, in cents. While nobody knows what became of an earlier one, only that can be asked for again:
 * another amount would be a second withdrawal.
 */
export async function withdraw(providers: Providers, amountCents: number) {
  const earlier = (await createWithdrawal.unsettled(providers)).find((cents) => cents !== amountCents);
  if (earlier !== undefined) {
    throw new StateError(`上一笔 ${yuanNumber(earlier)} 元提现结果尚未确认，请先按原金额重试`);
  }
  return createWithdrawal(providers, amountCents);
}

/** 5000 cents are `50.0`, 1234 are `12.34`. */
const yuanNumber = (cents: number) => (cents % 100 === 0 ? `${cents / 100}.0` : String(cents / 100));

/** Asks the bank how a withdrawal stands. Its money may have moved by now. */
export async function queryWithdrawal(providers: Providers, withdrawalId: string) {
  const withdrawal = await providers.read(workerFinanceRepositoryProvider).refreshWithdrawal(withdrawalId);
  void refreshFinance(providers);
  return withdrawal;
}
