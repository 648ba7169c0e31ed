import type { AccountCancellationEligibility, AccountCancellationResult } from '#api/auth-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { CodeBook } from '../code-book.ts';
import { Refusal, succeed } from '../envelope.ts';
import { runningAfterSale } from '../orders/order.ts';
import { orders } from './orders.ts';
import { type DemoAccount, sessions } from './sessions.ts';

const day = 86_400_000;
const daysToReconsider = 15;

/** New passwords, and the end of an account. Both end the sign-in that asked for them. */
export const accountSecurity: Area = {
  name: 'accountSecurity',
  open({ api, now, use }) {
    const { accountOf, endSignInsOf } = use(sessions);
    const { all: allOrders } = use(orders);
    const codes = new CodeBook(now);
    const receipts = new Map<string, DemoAccount>();

    api.post('/account/password/send-code', (c) => succeed(c, codes.send(accountOf(c).id)));

    api.post('/account/password/change', async (c) => {
      const account = accountOf(c);
      const { code, newPassword } = await c.req.json();
      codes.redeem(account.id, code);
      account.password = newPassword;
      endSignInsOf(account);
      return succeed(c, {});
    });

    const blockersOf = ({ id }: DemoAccount) => {
      const own = allOrders.filter(({ customer, technician }) =>
        [customer.id, technician.accountId].includes(id),
      );
      return [
        own.some(({ status }) => !['COMPLETED', 'CANCELLED'].includes(status)) && {
          code: 'UNFINISHED_ORDERS',
          label: '有未完成的订单',
          actionHint: '请先完成或取消订单',
        },
        own.some(
          (order) => runningAfterSale(order) || order.refunds.some(({ status }) => status !== 'SUCCEEDED'),
        ) && {
          code: 'RUNNING_AFTER_SALES',
          label: '有处理中的售后或退款',
          actionHint: '请等待售后和退款处理完成',
        },
      ].filter((blocker) => blocker !== false);
    };

    api.get('/account/cancellation/eligibility', (c) => {
      const blockers = blockersOf(accountOf(c));
      return succeed(c, { eligible: blockers.length === 0, blockers } satisfies WireOf<
        typeof AccountCancellationEligibility
      >);
    });

    const cancellationOf = (account: DemoAccount | undefined): WireOf<typeof AccountCancellationResult> => {
      const requestedAt = account?.cancellationRequestedAt;
      if (!requestedAt) throw new Refusal(404, 'ACCOUNT_CANCELLATION_RECEIPT_NOT_FOUND', '没有注销申请');
      const scheduledFor = new Date(requestedAt.getTime() + daysToReconsider * day);
      const remainingSeconds = Math.max(0, Math.ceil((scheduledFor.getTime() - now().getTime()) / 1000));
      return {
        requestId: account.id,
        status: remainingSeconds > 0 ? 'PENDING' : 'COMPLETED',
        requestedAt: requestedAt.toISOString(),
        scheduledFor: scheduledFor.toISOString(),
        remainingSeconds,
      };
    };

    api.post('/account/cancellation/request', async (c) => {
      const account = accountOf(c);
      if (blockersOf(account).length > 0) {
        throw new Refusal(409, 'ACCOUNT_CANCELLATION_BLOCKED', '账号还有未处理完的事项');
      }
      account.cancellationRequestedAt ??= now();
      receipts.set((await c.req.json()).receiptToken, account);
      endSignInsOf(account);
      return succeed(c, cancellationOf(account));
    });

    api.post('/public/account/cancellation/status', async (c) =>
      succeed(c, cancellationOf(receipts.get((await c.req.json()).receiptToken))),
    );
    return {};
  },
};
