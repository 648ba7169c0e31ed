import type { AccountBlockRelationshipModel, BlockedAccountPageModel } from '#api/account-blocks-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { pageOf } from '../page-of.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

/** Who doesn't want to meet whom. */
export const accountBlocks = {
  name: 'accountBlocks',
  open({ api, use }) {
    const { accountOf, accountNamed } = use(sessions);
    const { now } = use(timetable);
    const blocked = new Map<string, Map<string, Date>>();
    const blocksOf = (accountId: string) => blocked.get(accountId) ?? new Map<string, Date>();
    const hasBlocked = (one: string, other: string) => blocksOf(one).has(other);

    const haveBlock = (one: string, other: string) => hasBlocked(one, other) || hasBlocked(other, one);

    const block = (accountId: string, otherId: string) =>
      blocked.set(accountId, new Map(blocksOf(accountId)).set(otherId, now()));
    const unblock = (accountId: string, otherId: string) => blocked.get(accountId)?.delete(otherId);

    api.get('/account/blocked-accounts', (c) => {
      const newestFirst = [...blocksOf(accountOf(c).id)].reverse();
      return succeed(
        c,
        pageOf(c, newestFirst, ([id, blockedAt]) => {
          const account = accountNamed(id);
          return {
            account: { id, displayName: account?.name, avatarUrl: account?.avatarUrl },
            blockedAt: blockedAt.toISOString(),
          };
        }) satisfies WireOf<typeof BlockedAccountPageModel>,
      );
    });
    api.put('/account/blocked-accounts/:accountId', (c) => {
      const other = accountNamed(c.req.param('accountId'));
      if (!other) throw new Refusal(404, 'ACCOUNT_NOT_FOUND', '用户不存在');
      block(accountOf(c).id, other.id);
      return succeed(c, {});
    });
    api.delete('/account/blocked-accounts/:accountId', (c) => {
      unblock(accountOf(c).id, c.req.param('accountId'));
      return succeed(c, {});
    });
    api.get('/account/blocked-accounts/:accountId/relationship', (c) => {
      const { id } = accountOf(c);
      const other = c.req.param('accountId');
      return succeed(c, {
        blockedByMe: hasBlocked(id, other),
        blockedMe: hasBlocked(other, id),
      } satisfies WireOf<typeof AccountBlockRelationshipModel>);
    });

    return {
      /** Whether either of two people has blocked the other. */
      haveBlock,
      /** Refuses whatever one of two people wants from the other then. */
      expectNoBlock: (one: string, other: string) => {
        if (haveBlock(one, other)) {
          throw new Refusal(403, 'ACCOUNT_INTERACTION_BLOCKED', '双方暂不可互动');
        }
      },
      actions: {
        block: (accountId: string, otherId: string) => void block(accountId, otherId),
        unblock: (accountId: string, otherId: string) => void unblock(accountId, otherId),
      },
    };
  },
} satisfies Area;
