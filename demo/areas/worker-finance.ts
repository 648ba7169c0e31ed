/*
 * Works out what technicians have earned and lets them withdraw it. No balance is stored: each
 * question rebuilds the ledger from the orders' payouts and the times stamped on withdrawals, and
 * summary, pages and the limit for new withdrawals all come from that ledger. A withdrawal moves
 * through a table of steps, driven by planned timers or by the moveWithdrawal action. When the
 * area opens, it first picks one payout that stays unbooked and then writes months of past
 * withdrawals for one technician.
 */
import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { WireOf } from '#api/json/index.ts';
import type {
  WorkerEstimatedSettlementModel,
  WorkerFinanceSummaryModel,
  WorkerFinanceTransactionModel,
  WorkerFinanceTransactionPageModel,
  WorkerWithdrawalModel,
  WorkerWithdrawalPageModel,
} from '#api/worker-finance-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { technicianWith } from '../find-technician.ts';
import { type Order, totalOf } from '../orders/order.ts';
import { type Payout, payoutFor, reversalsOf } from '../orders/payout.ts';
import { payoutOf } from '../orders/refund-rules.ts';
import { pageOf } from '../page-of.ts';
import { people } from '../people.ts';
import { type Steps, takeStep } from '../state-machine.ts';
import { type Technician, technicians } from '../world/technicians.ts';
import { orders } from './orders.ts';
import { regularVisits } from './regular-visits.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

type Entry = WireOf<typeof WorkerFinanceTransactionModel>;

/**
 * Each step names the statuses it may start from, then the one it leads to. Succeed and fail also
 * start from CREATED, which lets the past withdrawals go without a begin.
 */
const withdrawalSteps = {
  begin: [['CREATED'], 'PROCESSING'],
  succeed: [['CREATED', 'PROCESSING'], 'SUCCEEDED'],
  fail: [['CREATED', 'PROCESSING'], 'FAILED'],
  /** The bank sends back what had left already. */
  return: [['SUCCEEDED'], 'RETURNED'],
} as const satisfies Steps<WithdrawalStatus>;
type WithdrawalStatus = 'CREATED' | 'PROCESSING' | 'SUCCEEDED' | 'FAILED' | 'RETURNED';
type WithdrawalStep = keyof typeof withdrawalSteps;

interface Withdrawal {
  readonly id: string;
  readonly withdrawalNo: string;
  readonly technician: Technician;
  readonly amountCents: number;
  readonly clientRequestId: string;
  readonly requestedAt: Date;
  status: WithdrawalStatus;
  /**
   * When each step was taken. The ledger goes by these times and not by the status: a returned
   * withdrawal keeps its succeed time, and so its original entries.
   */
  readonly at: { [Step in WithdrawalStep]?: Date };
}

const second = 1000;
const hour = 3600 * second;
const minimumCents = 100;
/** The payment provider keeps new money for a while. */
const transitTime = 2 * hour;
/**
 * A thousandth, rounded to whole cents: 5000 cost 5, while 400 come to 0.4 and cost nothing.
 */
const feeOf = (cents: number) => Math.round(cents * 0.001);

const failures = {
  FAILED: '收款银行维护中，款项未转出，请稍后重新提现',
  RETURNED: '银行卡状态异常，款项已退回余额',
};

/** What the bank does with one withdrawal after the other, as long as no test decides. */
const course: readonly (readonly WithdrawalStep[])[] = [
  ['begin', 'succeed'],
  ['begin', 'succeed'],
  ['begin', 'fail'],
  ['begin', 'succeed', 'return'],
];

/** Which of the earlier ones didn't arrive. */
const pastTroubles: Readonly<Record<number, readonly WithdrawalStep[]>> = {
  16: ['fail'],
  20: ['succeed', 'return'],
};

/** What technicians earn, and how it reaches their bank. The ledger follows from orders and withdrawals alone. */
export const workerFinance = {
  name: 'workerFinance',
  open({ api, now: clock, use }) {
    const { accountOf } = use(sessions);
    const { now, remember, byItself } = use(timetable);
    const { all: allOrders } = use(orders);
    // Nothing is taken from the result; the call matters only for what opening that area does.
    use(regularVisits);
    // Shared by all technicians and only ever appended to. Its length therefore serves as a
    // running number and shows whether a request has added something.
    const withdrawals: Withdrawal[] = [];
    /** Its money couldn't be booked. */
    let stuck: Order | undefined;

    // Orders of others and orders without a payout yield a falsy value, which becomes an empty
    // list and disappears. Payouts are worked out anew on each call.
    const payoutsOf = (technician: Technician) =>
      allOrders.flatMap((order) => (order.technician === technician && payoutFor(order)) || []);
    // The dividing line between ledger and estimates: a payout with booked money belongs to the
    // first, any other to the second, so none is counted in both.
    const isBooked = ({ order, bookedAt }: Payout) =>
      bookedAt !== undefined && bookedAt <= now() && order !== stuck;
    // The last recorded comes first. Reversing in place is harmless because filter has already
    // made a new array.
    const withdrawalsOf = (technician: Technician) =>
      withdrawals.filter((withdrawal) => withdrawal.technician === technician).reverse();

    /** Everything that has changed the balance, the oldest first. */
    const ledgerOf = (technician: Technician): readonly Entry[] => {
      // Times are checked once more after the entries are made, since a reversal has a time of its
      // own, which may lie ahead although its payout is booked. Sorting is stable, so a withdrawal
      // and its fee, stamped with the same time, keep their order.
      const entries = [
        ...payoutsOf(technician).filter(isBooked).flatMap(entriesOfPayout),
        ...withdrawalsOf(technician).flatMap(entriesOfWithdrawal),
      ]
        .filter(({ at }) => at <= now())
        .sort((one, other) => one.at.getTime() - other.at.getTime());
      // The running balance relies on the oldest entry coming first. Income of 20000 followed by a
      // withdrawal of 5000 gives 20000, then 15005, then 15000 after the fee.
      let balanceAfterCents = 0;
      return entries.map(({ at, signedAmountCents, ...entry }) => {
        balanceAfterCents += signedAmountCents;
        return {
          ...entry,
          transactionNo: `LS${entry.id.replace(/\W/g, '').slice(0, 18).toUpperCase()}`,
          direction: signedAmountCents > 0 ? 'IN' : 'OUT',
          signedAmountCents,
          amountCents: Math.abs(signedAmountCents),
          balanceAfterCents,
          occurredAt: at.toISOString(),
        };
      });
    };

    const summaryOf = (technician: Technician) => {
      const ledger = ledgerOf(technician);
      const sum = (amountOf: (entry: Entry) => number | undefined, entries = ledger) =>
        entries.reduce((total, entry) => total + (amountOf(entry) ?? 0), 0);
      // A reversal carries its shares without a minus, so the sign comes from the entry's amount.
      // A service share of 8000 with a reversal of 3000 leaves 5000. Withdrawals have no shares
      // and add 0.
      const shared = (share: 'serviceShareCents' | 'fareShareCents') =>
        sum((entry) => Math.sign(entry.signedAmountCents) * (entry[share] ?? 0));
      const balanceCents = ledger.at(-1)?.balanceAfterCents ?? 0;
      // Settlements less than two hours old count in full, even when part of one has been reversed
      // since.
      const inTransitCents = sum(
        ({ signedAmountCents }) => signedAmountCents,
        ledger.filter(
          ({ type, occurredAt }) =>
            type === 'ORDER_SETTLEMENT' && now().getTime() - new Date(occurredAt).getTime() < transitTime,
        ),
      );
      // Can't fall below zero: a fresh settlement of 5000 with 2000 reversed leaves a balance of
      // 3000 but 5000 in transit, and 0 is available.
      const availableCents = Math.max(0, balanceCents - inTransitCents);
      const [serviceIncomeCents, fareIncomeCents] = [shared('serviceShareCents'), shared('fareShareCents')];
      return {
        postedLedgerBalanceCents: balanceCents,
        pendingSettlementCents: estimatesOf(technician).reduce(
          (total, { estimatedNetIncomeCents }) => total + estimatedNetIncomeCents,
          0,
        ),
        serviceIncomeCents,
        fareIncomeCents,
        totalIncomeCents: serviceIncomeCents + fareIncomeCents,
        lastTransactionAt: ledger.at(-1)?.occurredAt,
        providerBalanceStatus: 'AVAILABLE',
        providerAvailableBalanceCents: availableCents,
        providerPendingBalanceCents: inTransitCents,
        providerCurrentBalanceCents: balanceCents,
        withdrawableBalanceCents: availableCents,
        hasActiveWithdrawal: withdrawalsOf(technician).some(isUnderWay),
      } satisfies Partial<WireOf<typeof WorkerFinanceSummaryModel>>;
    };

    // Payouts not booked yet, the earliest eligible first. Those with no net income left are
    // dropped. ISO times in UTC sort correctly as text.
    const estimatesOf = (technician: Technician) =>
      payoutsOf(technician)
        .filter((payout) => !isBooked(payout))
        .map(({ order, kept, eligibleAt, bookedAt }): WireOf<typeof WorkerEstimatedSettlementModel> => {
          const { gross, paymentFeeCents, net } = payoutOf(kept);
          const status = () => {
            // The order of the checks matters. The stuck payout has a booking time in the past and
            // would otherwise be shown as PROCESSING.
            if (order === stuck) return 'FAILED';
            if (!bookedAt) return 'ON_HOLD';
            if (now() < eligibleAt) return 'PENDING';
            // Eligible money is READY until 20 seconds before its booking: with 30 seconds to go
            // it is READY, with 15 it is PROCESSING.
            return bookedAt.getTime() - now().getTime() > 20 * second ? 'READY' : 'PROCESSING';
          };
          return {
            id: `settlement-${order.id}`,
            settlementNo: `JS${order.orderNo.slice(2)}`,
            orderId: order.id,
            orderNo: order.orderNo,
            serviceName: order.service.name,
            estimatedServiceIncomeCents: gross.serviceCents,
            estimatedFareIncomeCents: gross.fareCents,
            paymentFeeCents,
            estimatedNetIncomeCents: totalOf(net),
            status: status(),
            eligibleAt: eligibleAt.toISOString(),
            updatedAt: now().toISOString(),
          };
        })
        .filter(({ estimatedNetIncomeCents }) => estimatedNetIncomeCents > 0)
        .sort((one, other) => one.eligibleAt.localeCompare(other.eligibleAt));

    const take = (withdrawal: Withdrawal, step: WithdrawalStep) => {
      // The status changes here and nowhere else in this area. Should the step throw, no time is
      // stamped, and so no ledger entry appears.
      takeStep(withdrawalSteps, withdrawal, step);
      withdrawal.at[step] = now();
    };

    const withdraw = (technician: Technician, amountCents: number, clientRequestId: string): Withdrawal => {
      const mine = withdrawalsOf(technician);
      // Looked up before the other checks, so repeating a request returns its withdrawal, whatever
      // has become of it, instead of being refused because that same one is under way.
      const known = mine.find((withdrawal) => withdrawal.clientRequestId === clientRequestId);
      if (known) return known;
      // A withdrawal leaves the ledger untouched until it succeeds, so the withdrawable balance
      // still includes its money. Allowing one at a time keeps the same money from being asked for
      // twice.
      if (mine.some(isUnderWay)) {
        throw new Refusal(409, 'WORKER_WITHDRAWAL_IN_PROGRESS', '有一笔提现正在处理，请到账后再申请');
      }
      // The limit is the amount including the fee, since the fee is taken out of what was
      // requested.
      if (amountCents < minimumCents || amountCents > summaryOf(technician).withdrawableBalanceCents) {
        throw new Refusal(409, 'WORKER_WITHDRAWAL_BALANCE_INSUFFICIENT', '可提现余额不足，请刷新后重试');
      }
      const requestedAt = now();
      // The digits of the UTC time down to the second. The number appended to them counts the
      // withdrawals of all technicians, so two in the same second still differ: the fourth ends in
      // 0004.
      const stamp = requestedAt.toISOString().replace(/\D/g, '').slice(0, 14);
      const withdrawal: Withdrawal = {
        id: randomUUID(),
        withdrawalNo: `TX${stamp}${String(withdrawals.length + 1).padStart(4, '0')}`,
        technician,
        amountCents,
        clientRequestId,
        requestedAt,
        status: 'CREATED',
        at: {},
      };
      withdrawals.push(withdrawal);
      return withdrawal;
    };

    const mine = (c: Context) => technicianWith(accountOf(c));

    api.get('/worker/finance/ledger-summary', (c) => succeed(c, summaryOf(mine(c))));
    api.get('/worker/finance/estimated-settlements', (c) => succeed(c, { items: estimatesOf(mine(c)) }));
    api.get('/worker/finance/transactions', (c) => {
      // Balances have to be added up from the oldest, and only then is the list turned round for
      // paging.
      const newestFirst = [...ledgerOf(mine(c))].reverse();
      return succeed(
        c,
        pageOf(c, newestFirst, (entry) => entry) satisfies WireOf<typeof WorkerFinanceTransactionPageModel>,
      );
    });
    api.get('/worker/finance/withdrawals', (c) =>
      succeed(
        c,
        pageOf(c, withdrawalsOf(mine(c)), describeWithdrawal) satisfies WireOf<
          typeof WorkerWithdrawalPageModel
        >,
      ),
    );
    // One counter for all technicians. It moves only with withdrawals requested here, not with the
    // past ones written below.
    let courses = 0;
    api.post('/worker/finance/withdrawals', async (c) => {
      const { amountCents, clientRequestId } = await c.req.json();
      // A longer list afterwards means that a withdrawal was really made. A repeated request finds
      // the old one and must not plan its steps a second time. No await lies between the two
      // looks, so no other request can come in between.
      const count = withdrawals.length;
      const withdrawal = withdraw(mine(c), amountCents, clientRequestId);
      if (withdrawals.length > count) {
        // The first two arrive, the third fails, the fourth is sent back, and the fifth starts
        // over.
        const steps = course[courses++ % course.length] ?? [];
        steps.forEach((step, index) => {
          // Steps come 4, 20 and 36 seconds after the request, so a later one always finds the
          // earlier one done.
          byItself((4 + index * 16) * second, () => take(withdrawal, step));
        });
      }
      return succeed(c, describeWithdrawal(withdrawal));
    });
    api.post('/worker/finance/withdrawals/:withdrawalId/query', (c) => {
      // Searches only the caller's own withdrawals, so an id of somebody else gives 404. Asking
      // moves nothing on; it reports the present state.
      const withdrawal = withdrawalsOf(mine(c)).find(({ id }) => id === c.req.param('withdrawalId'));
      if (!withdrawal) throw new Refusal(404, 'WORKER_WITHDRAWAL_NOT_FOUND', '提现记录不存在');
      return succeed(c, describeWithdrawal(withdrawal));
    });

    const known = technicians.find(({ phone }) => phone === people[2].phone) as Technician;
    // The last booked payout in the order list. It has to be set aside before the loop below, or
    // the past withdrawals could spend money that the ledger afterwards no longer contains.
    stuck = payoutsOf(known).reverse().find(isBooked)?.order;
    // What was earned in the past months has mostly been spent: two withdrawals a week, in the evening.
    for (let index = 0; index < 24; index += 1) {
      const requestedAt = clock();
      // Steps of three and four days by turns: 85 days back, then 82, 78 and 75, down to 5 for the
      // last. setDate carries a day below 1 into the month before.
      requestedAt.setDate(requestedAt.getDate() - 85 + Math.floor(index * 3.5));
      requestedAt.setHours(21, 10 + index, 0, 0);
      remember(requestedAt, () => {
        // Something stays, in case a customer gets money back.
        const cents = Math.floor(summaryOf(known).withdrawableBalanceCents / 10_000 - 1) * 10_000;
        // Whole multiples of 10,000 cents, with at least one such unit left over: 57,300 gives a
        // withdrawal of 40,000 and leaves 17,300. From 15,000 nothing is taken, and that evening
        // has no withdrawal.
        if (cents <= 0) return;
        const withdrawal = withdraw(known, cents, randomUUID());
        // Most succeed in a single step. Steps lie 5 and 10 hours after the request and the next
        // request follows days later, so no earlier withdrawal is under way by then.
        const steps = pastTroubles[index] ?? ['succeed'];
        steps.forEach((step, place) => {
          remember(new Date(requestedAt.getTime() + (place + 1) * 5 * hour), () => take(withdrawal, step));
        });
      });
    }

    const latest = (accountId: string) => {
      const [withdrawal] = withdrawalsOf(technicianWith({ id: accountId }));
      // Without this the step would be applied to undefined. It is a plain Error and not a
      // Refusal, since it answers an action and not a request.
      if (!withdrawal) throw new Error(`${accountId} has never withdrawn anything`);
      return withdrawal;
    };
    return {
      actions: {
        summaryOf: (accountId: string) => summaryOf(technicianWith({ id: accountId })),
        withdrawalsOf: (accountId: string) =>
          withdrawalsOf(technicianWith({ id: accountId })).map(describeWithdrawal),
        /** What the bank does with the last withdrawal of an account. */
        moveWithdrawal: (accountId: string, step: WithdrawalStep) => take(latest(accountId), step),
      },
    };
  },
} satisfies Area;

const isUnderWay = ({ status }: Withdrawal) => status === 'CREATED' || status === 'PROCESSING';

/** An entry before the balance is known. */
type Change = Omit<
  Entry,
  'transactionNo' | 'direction' | 'amountCents' | 'balanceAfterCents' | 'occurredAt'
> & { readonly at: Date };

function entriesOfPayout(payout: Payout): readonly Change[] {
  const { order, bookedAt, kept } = payout;
  const { net, paymentFeeCents } = payoutOf(kept);
  const about = { relatedBusinessNo: order.orderNo, relatedId: order.id, serviceName: order.service.name };
  // An unbooked payout has no time to enter, and one without net income would only add a zero. In
  // both cases its reversals are left out as well.
  if (!bookedAt || totalOf(net) === 0) return [];
  return [
    {
      ...about,
      id: `income-${order.id}`,
      type: 'ORDER_SETTLEMENT',
      title: '订单结算',
      signedAmountCents: totalOf(net),
      serviceShareCents: net.serviceCents,
      fareShareCents: net.fareCents,
      providerFeeCents: paymentFeeCents,
      at: bookedAt,
    },
    ...reversalsOf(payout).map(({ id, amount, at }) => ({
      ...about,
      id: `reversal-${id}`,
      type: 'ORDER_REFUND_REVERSAL',
      title: '订单退款冲回',
      signedAmountCents: -totalOf(amount),
      serviceShareCents: amount.serviceCents,
      fareShareCents: amount.fareCents,
      at,
    })),
  ];
}

function entriesOfWithdrawal({ id, withdrawalNo, amountCents, at }: Withdrawal): readonly Change[] {
  // Withdrawal and fee together take exactly the requested amount: for 5000, -4995 and -5. A
  // return gives back 4995, so the fee remains spent.
  const fee = feeOf(amountCents);
  // A list of one entry or none, ready to be spread. No time means that the step wasn't taken; a
  // zero amount is dropped, such as the fee of a very small withdrawal.
  const entry = (type: string, title: string, signedAmountCents: number, time: Date | undefined) =>
    time && signedAmountCents !== 0
      ? [{ id: `${type}-${id}`, type, title, signedAmountCents, relatedBusinessNo: withdrawalNo, at: time }]
      : [];
  return [
    ...entry('WITHDRAWAL', '提现到银行卡', fee - amountCents, at.succeed),
    ...entry('WITHDRAWAL_FEE', '提现手续费', -fee, at.succeed),
    ...entry('WITHDRAWAL_RETURN', '提现退回', amountCents - fee, at.return),
  ];
}

function describeWithdrawal(withdrawal: Withdrawal): WireOf<typeof WorkerWithdrawalModel> {
  const { id, withdrawalNo, amountCents, status, requestedAt, at } = withdrawal;
  const fee = feeOf(amountCents);
  // Taken from the time and not the status, so that a returned withdrawal still shows its fee.
  // What was received is shown only while the status is SUCCEEDED, and after a return the same sum
  // appears as returned.
  const hasLeft = at.succeed !== undefined;
  return {
    id,
    withdrawalNo,
    requestedAmountCents: amountCents,
    withdrawalFeeCents: hasLeft ? fee : undefined,
    actualReceivedCents: status === 'SUCCEEDED' ? amountCents - fee : undefined,
    returnedAmountCents: at.return ? amountCents - fee : undefined,
    feeBearer: 'WORKER',
    status,
    providerOrderNo: status === 'CREATED' ? undefined : `42${withdrawalNo.slice(2)}`,
    failureReason: status === 'FAILED' || status === 'RETURNED' ? failures[status] : undefined,
    requestedAt: requestedAt.toISOString(),
    completedAt: (at.return ?? at.succeed ?? at.fail)?.toISOString(),
    createdAt: requestedAt.toISOString(),
  };
}
