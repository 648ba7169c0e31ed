import { ApiException } from '#api/client/errors.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { SocialContentApi } from '#api/social-content-api.ts';
import { port } from '#runtime/providers/index.ts';

/** What accounts show to everybody. */
export type AccountContentRepository = SignedIn<SocialContentApi>;

export const accountContentRepositoryProvider = port<AccountContentRepository>('AccountContentRepository');

/** One of the two people has blocked the other. */
export const isAccountInteractionBlocked = (error: unknown) =>
  error instanceof ApiException && error.error.code === 'ACCOUNT_INTERACTION_BLOCKED';
