/*
 * Loads an account's public page and changes whether the customer follows it. While `setFollowing`
 * is under way, `pending` lays the expected result over the loaded homepage, and `renew` has that
 * page loaded again.
 */
import type { AccountHomepageModel } from '#api/social-content-models.ts';
import { asyncProvider, command, family } from '#runtime/providers/index.ts';
import {
  accountContentRepositoryProvider,
  isAccountInteractionBlocked,
} from '../domain/account-content-repository.ts';

/** The head of an account's public page. */
export const accountHomepageProvider = family((accountId: string) =>
  asyncProvider(
    'accountHomepage',
    (ref) => ref.watch(accountContentRepositoryProvider).getHomepage(accountId),
    { retry: (error) => !isAccountInteractionBlocked(error) },
  ),
);

interface Following {
  readonly accountId: string;
  readonly isFollowing: boolean;
}

/** Follows an account, or no longer. What is under way is laid over its public page. */
export const setFollowing = command('setFollowing', {
  by: ({ accountId }: Pick<Following, 'accountId'>) => accountId,
  async send(ref, { accountId, isFollowing }: Following) {
    // Waits for the homepage and sends the id found there, not the `accountId` passed in. If the
    // homepage can't be loaded, nothing is sent.
    const { id } = await ref.outcome(accountHomepageProvider(accountId));
    return ref.read(accountContentRepositoryProvider).setFollowing(id, isFollowing);
  },
  find: 'again',
  tellsElsewhere: false,
  renew: (ref, { accountId }) => ref.renew(accountHomepageProvider(accountId)),
  // Counts only a real change: with 10 followers, following gives 10 + 1 - 0 = 11, but 10 + 1 - 1
  // = 10 if already followed. The floor keeps an outdated count of 0 from becoming -1.
  pending: (homepage: AccountHomepageModel, { isFollowing }) => ({
    ...homepage,
    isFollowing,
    followCount: Math.max(0, homepage.followCount + Number(isFollowing) - Number(homepage.isFollowing)),
  }),
});
