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

const blockProvider = family((accountId: string) =>
  provider('block', (ref) => {
    const isBlockedByMe = ref.watch(localBlockedAccountIdsProvider, (ids) => ids.has(accountId));
    // Either load tells of a block: one that comes while the page opens may have spared the other. Nobody asks for the posts
    // of those they have blocked, so that no refusal is left when they take that back.
    const isAnyRefused =
      ref.watch(accountHomepageProvider(accountId), isRefused) ||
      (!isBlockedByMe &&
        ref.watch(postsEnabledProvider) &&
        ref.watch(publicPostsTimelineProvider(accountId), isRefused));
    const blockedMe = ref.watch(accountBlockRelationshipProvider(accountId), ({ value }) => value?.blockedMe);
    return { isBlockedByMe, isBlocked: isBlockedByMe || blockedMe === true || isAnyRefused };
  }),
);

/** A public page, with the follow that is under way. */
export function useHomepage(accountId: string) {
  const homepage = useValue(accountHomepageProvider(accountId), ({ value }) => value);
  return usePending(setFollowing.lane({ accountId }), homepage);
}

/** What a customer and a technician may have to do with each other. */
export function useInteraction(accountId: string): Interaction {
  const isFollowing = useHomepage(accountId)?.isFollowing;
  return { ...useValue(blockProvider(accountId)), isFollowing };
}
