import type { AccountHomepageModel } from '#api/social-content-models.ts';
import { AsyncNotifier, AsyncValue, family, notifier, type Providers } from '#runtime/providers/index.ts';
import {
  accountContentRepositoryProvider,
  isAccountInteractionBlocked,
} from '../domain/account-content-repository.ts';

/** The head of an account's public page. */
export class AccountHomepageController extends AsyncNotifier<AccountHomepageModel> {
  readonly #accountId: string;
  #isSaving = false;

  constructor(accountId: string) {
    super();
    this.#accountId = accountId;
  }

  build() {
    return this.ref.watch(accountContentRepositoryProvider).getHomepage(this.#accountId);
  }

  /** Follows or unfollows at once, and takes it back if that fails. */
  async toggleFollowing(): Promise<void> {
    const { ref } = this;
    const { value: before, loading } = this.state;
    if (!before || loading || this.#isSaving) return;
    const show = (changes: Partial<AccountHomepageModel>) => {
      if (ref.alive) this.state = AsyncValue.of({ ...before, ...changes });
    };
    const isFollowing = !before.isFollowing;
    this.#isSaving = true;
    show({ isFollowing, followCount: Math.max(0, before.followCount + (isFollowing ? 1 : -1)) });
    try {
      const answer = await ref.read(accountContentRepositoryProvider).setFollowing(before.id, isFollowing);
      show({ isFollowing: answer.following, followCount: answer.followCount });
    } catch (error) {
      show({});
      throw error;
    } finally {
      this.#isSaving = false;
    }
  }
}

export const accountHomepageProvider = family((accountId: string) =>
  notifier('accountHomepage', () => new AccountHomepageController(accountId), {
    retry: (error) => !isAccountInteractionBlocked(error),
  }),
);

/** For lists that know an account only by its id. Open views of the account show it. */
export async function unfollowAccount(providers: Providers, accountId: string): Promise<void> {
  const repository = providers.read(accountContentRepositoryProvider);
  const { id } = await repository.getHomepage(accountId);
  await repository.setFollowing(id, false);
  providers.invalidate(accountHomepageProvider(accountId));
}
