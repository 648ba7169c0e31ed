/*
 * Builds the actions for one's own posts from those for any post: reporting goes, deleting comes
 * in, and the comments open marked as own.
 */
import { useState } from 'react';
import type { PostModel } from '#api/social-content-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useAttempt } from '#shared/ui/buttons/use-attempt.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { deletePost } from '../application/own-posts.ts';
import { socialContentErrorMessage } from '../domain/social-content-error-message.ts';
import { openPostComments } from '../routes.ts';
import { usePostActions } from './use-post-actions.ts';

export type OwnPostActions = ReturnType<typeof useOwnPostActions>;

/** What technicians can do with posts of their own. It is the same on every render. */
export function useOwnPostActions() {
  const providers = useProviders();
  const route = useRoute();
  const attempt = useAttempt((error) => CorvaneToast.show(socialContentErrorMessage(error)));
  const actions = usePostActions();
  // The initializer runs once, so these functions keep the `providers`, `route` and `attempt` of
  // the first render. `report: undefined` must follow the spread, or the inherited one would come
  // back.
  const [own] = useState(() => ({
    ...actions,
    report: undefined,
    openComments: (post: PostModel) => openPostComments(route, { post, isOwn: true }),
    deletePost: ({ id }: PostModel) =>
      attempt(async () => {
        // If this throws, the success text is never returned and the handler above shows the
        // error.
        await deletePost(providers, id);
        return { success: '动态已删除' };
      }),
  }));
  return own;
}
