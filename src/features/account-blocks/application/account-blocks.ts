/*
 * Keeps a local set of blocked account ids in step with the backend. Loading the black list
 * replaces the set, loading one relationship corrects a single id, and a successful command marks
 * its account before both are loaded again. Screens can therefore filter by the set without
 * waiting for a reload.
 */
import { accountBlocksRepositoryProvider } from '#api/endpoints.ts';
import { asyncProvider, command, family, Notifier, notifier } from '#runtime/providers/index.ts';

/** The accounts of which this device knows that the signed-in person has blocked them. */
export class LocalBlockedAccountIdsController extends Notifier<ReadonlySet<string>> {
  build(): ReadonlySet<string> {
    return new Set();
  }

  mark(accountId: string, isBlocked: boolean) {
    // An id that is already as wanted keeps the same set object, so nothing that depends on its
    // identity changes.
    if (this.state.has(accountId) === isBlocked) return;
    // Builds a new set instead of altering the old one: marking `a` in {before} gives {before, a}.
    const others = [...this.state].filter((id) => id !== accountId);
    this.state = new Set(isBlocked ? [...others, accountId] : others);
  }

  replaceAll(accountIds: readonly string[]) {
    this.state = new Set(accountIds);
  }
}

export const localBlockedAccountIdsProvider = notifier(
  'localBlockedAccountIds',
  () => new LocalBlockedAccountIdsController(),
  { keep: 'untilSignOut' },
);

/** Which of the two has blocked the other. */
export const accountBlockRelationshipProvider = family((accountId: string) =>
  asyncProvider(
    'accountBlockRelationship',
    async (ref) => {
      const relationship = await ref.watch(accountBlocksRepositoryProvider).relationship(accountId);
      // The provider may be gone once the request has ended; its late answer must then leave the
      // shared set alone.
      if (ref.alive) ref.notifier(localBlockedAccountIdsProvider).mark(accountId, relationship.blockedByMe);
      return relationship;
    },
    { retry: false },
  ),
);

/** The black list. */
export const blockedAccountsProvider = asyncProvider(
  'blockedAccounts',
  async (ref) => {
    const { items } = await ref.watch(accountBlocksRepositoryProvider).list();
    if (ref.alive) ref.notifier(localBlockedAccountIdsProvider).replaceAll(items.map(({ id }) => id));
    return items;
  },
  { retry: false },
);

interface Blocking {
  readonly accountId: string;
  readonly isBlocked: boolean;
}

/** Blocks or unblocks. */
export const setAccountBlocked = command('setAccountBlocked', {
  // Keyed by the account alone, so blocking and unblocking the same person share one lane.
  by: ({ accountId }: Pick<Blocking, 'accountId'>) => accountId,
  async send(ref, { accountId, isBlocked }: Blocking) {
    const repository = ref.read(accountBlocksRepositoryProvider);
    await (isBlocked ? repository.block(accountId) : repository.unblock(accountId));
  },
  find: 'again',
  tellsElsewhere: '黑名单可能未更新，请返回查看',
  async renew(ref, { accountId, isBlocked }, done) {
    // After a failure the set stays as it was, and the reloads below bring the backend's view.
    if (done) ref.notifier(localBlockedAccountIdsProvider).mark(accountId, isBlocked);
    await Promise.all([
      ref.renew(accountBlockRelationshipProvider(accountId)),
      ref.renew(blockedAccountsProvider),
    ]);
  },
});
