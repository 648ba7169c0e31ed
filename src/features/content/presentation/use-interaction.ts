import {
  accountBlockRelationshipProvider,
  localBlockedAccountIdsProvider,
} from '#features/account-blocks/providers.ts';
import { usePending, useValue } from '#runtime/providers/index.ts';
import { accountHomepageProvider, followChanges } from '../application/account-homepage.ts';
import { isAccountInteractionBlocked } from '../domain/account-content-repository.ts';

export interface Interaction {
  readonly isBlockedByMe: boolean;
  /** Either of the two has blocked the other. */
  readonly isBlocked: boolean;
  /** Undefined until that is known. */
  readonly isFollowing: boolean | undefined;
}

/** What a customer and a technician may have to do with each other. */
export function useInteraction(accountId: string): Interaction {
  const { value, error } = useValue(accountHomepageProvider(accountId));
  const homepage = usePending(followChanges(accountId), value);
  const relationship = useValue(accountBlockRelationshipProvider(accountId)).value;
  const isBlockedByMe = useValue(localBlockedAccountIdsProvider, (accountIds) => accountIds.has(accountId));
  return {
    isBlockedByMe,
    isBlocked: isBlockedByMe || relationship?.blockedMe === true || isAccountInteractionBlocked(error),
    isFollowing: homepage?.isFollowing,
  };
}
