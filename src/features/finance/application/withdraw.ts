import { ApiException } from '#api/client/errors.ts';
import { isSince } from '#api/client/server-clock.ts';
import { workerFinanceRepositoryProvider } from '#api/endpoints.ts';
import { StateError } from '#core/errors/state-error.ts';
import { command, type Effect, journalProvider, type Providers } from '#runtime/providers/index.ts';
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
  tellsElsewhere: '提现可能未提交，请返回资金流水查看',
  renew: refreshFinance,
  unclear: '网络不稳定，暂未确认提现是否提交成功，请按原金额重试',
});

/** Holds the withdrawal that is being sent. */
export const withdrawalUnderWay = createWithdrawal.lane();

/** After that a request can't arrive any more: what isn't there by then was never done. */
const longestFlightMs = 10 * 60 * 1000;

/** The one of which nobody knows yet what became of it, also before the last start. */
async function unclearWithdrawal(providers: Providers) {
  const journal = providers.read(journalProvider);
  await journal.open('untilKnown');
  const [sent] = journal.of('createWithdrawal');
  return sent && { journal, sent, amountCents: (sent.input as WithdrawalRequest).amountCents };
}

/**
 * Looks what became of that one, and returns it if it was made: whoever asks for the same amount then means another
 * withdrawal.
 */
export async function findEarlierWithdrawal(providers: Providers) {
  const find = async () => {
    const unclear = await unclearWithdrawal(providers);
    if (!unclear) return undefined;
    const { journal, sent, amountCents } = unclear;
    const { items } = await providers.read(workerFinanceRepositoryProvider).listWithdrawals(1);
    const made = items.find(
      ({ requestedAmountCents, createdAt }) =>
        requestedAmountCents === amountCents && isSince(new Date(sent.since), createdAt),
    );
    // Whoever has signed out hears of it when they are back.
    if (!journal.ref.alive) return undefined;
    if (made || Date.now() - sent.sentAt > longestFlightMs) journal.remove(sent);
    if (made) void refreshFinance(providers);
    return made;
  };
  // It may be being sent at this moment. Where the list can't be loaded, the next occasion asks again.
  return providers
    .notifier(withdrawalUnderWay)
    .run(find)
    .catch(() => undefined);
}

/**
 * Has an amount paid out, in cents. While nobody knows what became of an earlier one, only that can be asked for again:
 * another amount would be a second withdrawal.
 */
export async function withdraw(providers: Providers, amountCents: number) {
  const earlier = await unclearWithdrawal(providers);
  if (earlier && earlier.amountCents !== amountCents) {
    throw new StateError(`上一笔 ${yuanNumber(earlier.amountCents)} 元提现结果尚未确认，请先按原金额重试`);
  }
  return createWithdrawal(providers, { amountCents });
}

/** 5000 cents are `50.0`, 1234 are `12.34`. */
const yuanNumber = (cents: number) => (cents % 100 === 0 ? `${cents / 100}.0` : String(cents / 100));
