import { BusySet } from '#runtime/async/busy-set.ts';
import { asyncProvider, family, Notifier, notifier } from '#runtime/providers/index.ts';
import { accountBlocksRepositoryProvider } from '../domain/account-blocks-repository.ts';

/** The accounts of which this device knows that the signed-in person has blocked them. */
export class LocalBlockedAccountIdsController extends Notifier<ReadonlySet<string>> {
  build(): ReadonlySet<string> {
    return new Set();
  }

  mark(accountId: string, isBlocked: boolean) {
    if (this.state.has(accountId) === isBlocked) return;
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

/** Blocks and unblocks. Its state is the accounts for which that is under way. */
export class AccountBlockCommand extends Notifier<ReadonlySet<string>> {
  readonly #busy = new BusySet<string>((accountIds) => {
    this.state = accountIds;
  });

  build() {
    return this.#busy.keys;
  }

  /** Returns whether it is done: not if the same account was busy already. A refusal is thrown. */
  async setBlocked(accountId: string, isBlocked: boolean): Promise<boolean> {
    const { ref } = this;
    const release = ref.hold();
    try {
      const isDone = await this.#busy.run(accountId, async () => {
        const repository = ref.read(accountBlocksRepositoryProvider);
        await (isBlocked ? repository.block(accountId) : repository.unblock(accountId));
        if (!ref.alive) return false;
        ref.notifier(localBlockedAccountIdsProvider).mark(accountId, isBlocked);
        ref.invalidate(accountBlockRelationshipProvider(accountId));
        ref.invalidate(blockedAccountsProvider);
        return true;
      });
      return isDone ?? false;
    } finally {
      release();
    }
  }
}

export const accountBlockCommandProvider = notifier('accountBlockCommand', () => new AccountBlockCommand());
