import type { PostModel } from '#api/social-content-models.ts';
import { usePending, useValue } from '#runtime/providers/index.ts';
import { setPostLiked } from '../application/post-commands.ts';
import { publicPostInteractionsProvider } from '../application/public-post-interactions.ts';

/** A post as it is now, with the like that is under way. */
export function usePost(loaded: PostModel): PostModel {
  const changes = useValue(publicPostInteractionsProvider, (posts) => posts.get(loaded.id));
  return usePending(setPostLiked.lane({ postId: loaded.id }), changes ? { ...loaded, ...changes } : loaded);
}
