import { ApiException } from '#api/client/errors.ts';
import { isSince } from '#api/client/server-clock.ts';
import { workerFinanceRepositoryProvider } from '#api/endpoints.ts';
import { StateError } from '#core/errors/state-error.ts';
import { command, type Effect, type Providers } from '#runtime/providers/index.ts';
import { foundWithdrawalNoticeProvider } from '../domain/found-withdrawal-notice.ts';
import { refreshFinance } from './worker-finance.ts';

interface WithdrawalRequest {
  readonly amountCents: number;
}

/** No withdrawal was made, whatever the status of the answer. */
class WithdrawalRefusal extends ApiException {
  override get effect(): Effect {
    return 'refused';
  }
}

const refusals = [
  'WORKER_WITHDRAWAL_PROVIDER_BALANCE_INSUFFICIENT',
  'WORKER_WITHDRAWAL_BALANCE_INSUFFICIENT',
  'WORKER_WITHDRAWAL_IN_PROGRESS',
  'WORKER_RECEIVING_ACCOUNT_NOT_READY',
];

export const createWithdrawal = command('createWithdrawal', {
  lasting: 'untilKnown',
  async send(ref, { amountCents }: WithdrawalRequest, requestId) {
    try {
      return await ref.read(workerFinanceRepositoryProvider).createWithdrawal(amountCents, requestId);
    } catch (error) {
      const isRefusal = error instanceof ApiException && refusals.includes(error.error.code);
      throw isRefusal ? new WithdrawalRefusal(error.statusCode, error.error) : error;
    }
  },
  /** The backend makes one withdrawal of each request id. */
  find: 'again',
  async findLater(ref, { amountCents }, since) {
    const { items } = await ref.read(workerFinanceRepositoryProvider).listWithdrawals(1);
    return items.find(
      ({ requestedAmountCents, createdAt }) =>
        requestedAmountCents === amountCents && isSince(since, createdAt),
    );
  },
  renew: refreshFinance,
  foundLater: (ref, withdrawal) => ref.read(foundWithdrawalNoticeProvider)(withdrawal),
  unclear: '网络不稳定，暂未确认提现是否提交成功，请按原金额重试',
});

/** Holds the withdrawal that is being sent. */
export const withdrawalUnderWay = createWithdrawal.lane();

/**
 * Looks what became of an earlier one, and tells the technician if it was made: whoever asks for the same amount then
 * means another withdrawal.
 */
export const settleWithdrawals = (providers: Providers) => createWithdrawal.settle(providers);

/**
 * Has an amount paid out, in cents. While nobody knows what became of an earlier one, only that can be asked for again:
 * another amount would be a second withdrawal.
 */
export async function withdraw(providers: Providers, amountCents: number) {
  const [earlier] = await createWithdrawal.unsettled(providers);
  if (earlier && earlier.amountCents !== amountCents) {
    throw new StateError(`上一笔 ${yuanNumber(earlier.amountCents)} 元提现结果尚未确认，请先按原金额重试`);
  }
  return createWithdrawal(providers, { amountCents });
}

/** 5000 cents are `50.0`, 1234 are `12.34`. */
const yuanNumber = (cents: number) => (cents % 100 === 0 ? `${cents / 100}.0` : String(cents / 100));
