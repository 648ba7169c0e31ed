import { ApiException } from '#api/client/errors.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { PageRequest } from '#api/endpoint.ts';
import type { SocialContentApi } from '#api/social-content-api.ts';
import type { PostMediaVariant, PostPageModel } from '#api/social-content-models.ts';
import { port } from '#runtime/providers/index.ts';

/** What accounts show to everybody. */
export interface AccountContentRepository extends SignedIn<SocialContentApi> {
  /** A page of the feed, or the one that was seen last while the backend can't be reached. */
  listWorkerPosts(query: PageRequest): Promise<PostPageModel>;
  /** A page of the feed as it is now. */
  refreshWorkerPosts(query: PageRequest): Promise<PostPageModel>;
  /** A page of the feed as it was seen last. */
  readCachedWorkerPosts(query: PageRequest): Promise<PostPageModel | undefined>;
  /** A picture of one's own posts, from the device if it was seen before. */
  readOwnMedia(mediaId: string, variant: PostMediaVariant): Promise<Blob>;
}

export const accountContentRepositoryProvider = port<AccountContentRepository>('AccountContentRepository');

/** Where anybody can load a picture of a published post. */
export const publicPostMediaUrlProvider =
  port<(mediaId: string, variant: PostMediaVariant) => string>('publicPostMediaUrl');

/** One of the two people has blocked the other. */
export const isAccountInteractionBlocked = (error: unknown) =>
  error instanceof ApiException && error.error.code === 'ACCOUNT_INTERACTION_BLOCKED';
