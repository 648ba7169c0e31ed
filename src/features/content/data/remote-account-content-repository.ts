import { isOutOfReach } from '#api/client/errors.ts';
import { refine, type SignedIn } from '#api/deferred-endpoint.ts';
import type { PageRequest } from '#api/endpoint.ts';
import type { SocialContentApi } from '#api/social-content-api.ts';
import { type PostMediaVariant, withCommentChange } from '#api/social-content-models.ts';
import type { AccountPostMediaCache } from './account-post-media-cache.ts';
import type { DiscoveryFeedLocalStore } from './discovery-feed-local-store.ts';

interface KeptForAccount {
  readonly feed: () => DiscoveryFeedLocalStore | undefined;
  readonly media: () => AccountPostMediaCache | undefined;
}

/**
 * The backend's posts, with the pages of the feed kept on the device. What changes a post changes those pages too. They
 * are there for convenience only: no operation fails because of them.
 */
export function remoteAccountContentRepository(
  api: SignedIn<SocialContentApi>,
  { feed, media }: KeptForAccount,
) {
  /** A page of the feed as it is now. */
  const refreshWorkerPosts = async (query: PageRequest) => {
    const store = feed();
    const posts = await api.listWorkerPosts(query);
    await store?.cachePage(query.page, query.pageSize, posts).catch(() => undefined);
    return posts;
  };
  /** A page of the feed as it was seen last. */
  const readCachedWorkerPosts = async ({ page, pageSize }: PageRequest) =>
    feed()
      ?.readPage(page, pageSize)
      .catch(() => undefined);

  return refine(api, {
    refreshWorkerPosts,
    readCachedWorkerPosts,

    /** A picture of one's own posts, from the device if it was seen before. */
    async readOwnMedia(mediaId: string, variant: PostMediaVariant) {
      const download = () => api.downloadOwnMedia(mediaId, variant) as Promise<Uint8Array<ArrayBuffer>>;
      return (await media()?.load(mediaId, variant, download)) ?? new Blob([await download()]);
    },

    /** A page of the feed, or the one that was seen last while the backend can't be reached. */
    async listWorkerPosts(query) {
      try {
        return await refreshWorkerPosts(query);
      } catch (error) {
        const seenLast = isOutOfReach(error) ? await readCachedWorkerPosts(query) : undefined;
        if (seenLast) return seenLast;
        throw error;
      }
    },

    async deletePost(postId) {
      const store = feed();
      await api.deletePost(postId);
      // Whoever posted it may look at the feed, too.
      await store?.clear().catch(() => undefined);
    },

    async setLiked(postId, isLiked) {
      const store = feed();
      const likes = await api.setLiked(postId, isLiked);
      const { liked, likeCount, likeAvatarUrls } = likes;
      await store
        ?.changePost(postId, (post) => ({ ...post, isLiked: liked, likeCount, likeAvatarUrls }))
        .catch(() => undefined);
      return likes;
    },

    async createComment(postId, content) {
      const store = feed();
      const comment = await api.createComment(postId, content);
      await store?.changePost(postId, (post) => withCommentChange(post, comment, 1)).catch(() => undefined);
      return comment;
    },

    async deleteComment(postId, commentId) {
      const store = feed();
      await api.deleteComment(postId, commentId);
      // Whether it had been published isn't known here, so the counts on the device may be wrong now.
      await store?.clear().catch(() => undefined);
    },
  } satisfies Partial<typeof api> &
    Record<'refreshWorkerPosts' | 'readCachedWorkerPosts' | 'readOwnMedia', unknown>);
}
