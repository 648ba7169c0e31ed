import type {
  CustomerInvitationSummaryModel,
  InviterBindingInfo,
  InviterBindingPreview,
} from '#api/customer-invitation-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { succeed } from '../envelope.ts';
import { accountIdOf, people } from '../people.ts';
import { orders } from './orders.ts';
import { type DemoAccount, sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

interface Binding {
  readonly inviterId: string;
  readonly invitedAt: Date;
}

const day = 86_400_000;
const [customer, guest] = people;

/** Who brought whom. A customer names the inviter once, before the first order. */
export const invitations = {
  name: 'invitations',
  open({ api, use }) {
    const { accountOf, accountNamed, accountWhere, onInvitation } = use(sessions);
    const { now } = use(timetable);
    const { all: allOrders } = use(orders);
    const bindings = new Map<string, Binding>([
      [
        accountIdOf(guest),
        { inviterId: accountIdOf(customer), invitedAt: new Date(now().getTime() - 40 * day) },
      ],
    ]);

    const hasOrders = (accountId: string) =>
      allOrders.some((order) => order.customer.id === accountId && order.at.pay);

    const eligibility = (accountId: string) => {
      if (bindings.has(accountId)) return 'ALREADY_BOUND';
      return hasOrders(accountId) ? 'HAS_ORDERS' : 'CAN_BIND';
    };

    const check = (account: DemoAccount, code: string) => {
      const inviter = accountWhere((candidate) => inviteCodeOf(candidate) === code.trim().toUpperCase());
      const status = eligibility(account.id);
      if (status !== 'CAN_BIND') return { status };
      if (!inviter) return { status: 'INVALID_CODE' };
      if (inviter === account) return { status: 'SELF_INVITATION' };
      if (inviter.cancellationRequestedAt) return { status: 'INVITER_UNAVAILABLE' };
      if (bindings.get(inviter.id)?.inviterId === account.id) return { status: 'CYCLE_DETECTED' };
      return { status, inviter };
    };

    api.get('/customer/invitation', (c) => {
      const account = accountOf(c);
      const invited = [...bindings].filter(([, { inviterId }]) => inviterId === account.id);
      const completed = invited.filter(([id]) => hasOrders(id));
      return succeed(c, {
        inviteCode: inviteCodeOf(account),
        invitedCount: invited.length,
        completedCount: completed.length,
        rewardedCount: completed.length,
        invitations: invited.map(([id, { invitedAt }]) => ({
          id,
          inviteeDisplayName: accountNamed(id)?.name ?? '',
          invitedAt: invitedAt.toISOString(),
          completed: hasOrders(id),
          rewarded: hasOrders(id),
        })),
        rewards: completed.map(([id, { invitedAt }]) => ({
          id: `reward-${id}`,
          role: 'INVITER',
          couponTemplateName: '邀请好礼券',
          createdAt: invitedAt.toISOString(),
        })),
      } satisfies WireOf<typeof CustomerInvitationSummaryModel>);
    });
    api.get('/customer/invitation/binding', (c) => {
      const { id } = accountOf(c);
      const binding = bindings.get(id);
      const inviter = binding && accountNamed(binding.inviterId);
      return succeed(c, {
        status: eligibility(id),
        inviter: inviter && {
          displayName: inviter.name,
          avatarUrl: inviter.avatarUrl,
          invitedAt: binding.invitedAt.toISOString(),
        },
      } satisfies WireOf<typeof InviterBindingInfo>);
    });
    api.post('/customer/invitation/binding/preview', async (c) => {
      const { status, inviter } = check(accountOf(c), (await c.req.json()).inviterCode);
      return succeed(c, {
        status,
        inviter: inviter && { displayName: inviter.name, avatarUrl: inviter.avatarUrl },
      } satisfies WireOf<typeof InviterBindingPreview>);
    });
    const bind = (account: DemoAccount, code: string) => {
      const { status, inviter } = check(account, code);
      if (!inviter) return status;
      bindings.set(account.id, { inviterId: inviter.id, invitedAt: now() });
      return 'BOUND';
    };
    onInvitation(bind);
    api.post('/customer/invitation/binding', async (c) =>
      succeed(c, { status: bind(accountOf(c), (await c.req.json()).inviterCode) }),
    );

    return {
      actions: {
        /** The code that a friend passes on. */
        codeOf: (accountId: string) => {
          const account = accountNamed(accountId);
          return account && inviteCodeOf(account);
        },
      },
    };
  },
} satisfies Area;

const letters = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

/** Eight characters that nobody confuses, derived from the account. */
function inviteCodeOf({ id }: DemoAccount) {
  let seed = 7;
  for (const character of id) seed = (seed * 31 + character.charCodeAt(0)) % 2 ** 40;
  return Array.from(
    { length: 8 },
    (_, index) => letters[Math.floor(seed / letters.length ** index) % letters.length],
  ).join('');
}
