import {
  accountBlockRelationshipProvider,
  localBlockedAccountIdsProvider,
} from '#features/account-blocks/providers.ts';
import { postsEnabledProvider } from '#features/client-features/providers.ts';
import { type AsyncValue, family, provider, usePending, useValue } from '#runtime/providers/index.ts';
import { accountHomepageProvider, setFollowing } from '../application/account-homepage.ts';
import { publicPostsTimelineProvider } from '../application/public-posts-timeline.ts';
import { isAccountInteractionBlocked } from '../domain/account-content-repository.ts';

export interface Interaction {
  readonly isBlockedByMe: boolean;
  /** Either of the two has blocked the other. */
  readonly isBlocked: boolean;
  /** Undefined until that is known. */
  readonly isFollowing: boolean | undefined;
}

const isRefused = ({ error }: AsyncValue<unknown>) => isAccountInteractionBlocked(error);

/**
 * Either load tells of a block: one that comes while the page opens may have spared the other. Nobody asks for the posts of
 * those they have blocked, so that no refusal is left when they take that back.
 */
const isAnyRefusedProvider = family((accountId: string) =>
  provider(
    'isAnyRefused',
    (ref) =>
      ref.watch(accountHomepageProvider(accountId), isRefused) ||
      (ref.watch(postsEnabledProvider) &&
        !ref.watch(localBlockedAccountIdsProvider, (accountIds) => accountIds.has(accountId)) &&
        ref.watch(publicPostsTimelineProvider(accountId), isRefused)),
  ),
);

/** What a customer and a technician may have to do with each other. */
export function useInteraction(accountId: string): Interaction {
  const loaded = useValue(accountHomepageProvider(accountId), ({ value }) => value);
  const homepage = usePending(setFollowing.lane({ accountId }), loaded);
  const relationship = useValue(accountBlockRelationshipProvider(accountId)).value;
  const isBlockedByMe = useValue(localBlockedAccountIdsProvider, (accountIds) => accountIds.has(accountId));
  const isAnyRefused = useValue(isAnyRefusedProvider(accountId));
  return {
    isBlockedByMe,
    isBlocked: isBlockedByMe || relationship?.blockedMe === true || isAnyRefused,
    isFollowing: homepage?.isFollowing,
  };
}
