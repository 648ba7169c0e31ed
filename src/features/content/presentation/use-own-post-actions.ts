import { useState } from 'react';
import type { PostModel } from '#api/social-content-models.ts';
import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { DroppedRun, useProviders } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { deletePost } from '../application/own-posts.ts';
import { socialContentErrorMessage } from '../domain/social-content-error-message.ts';
import { openPostComments } from '../routes.ts';
import { type PostActions, usePostActions } from './use-post-actions.ts';

export interface OwnPostActions extends PostActions {
  deletePost(post: PostModel): Promise<void>;
}

/** What technicians can do with posts of their own. It is the same on every render. */
export function useOwnPostActions(): OwnPostActions {
  const providers = useProviders();
  const navigator = useNavigator();
  const isStillHere = useStillHere();
  const actions = usePostActions();
  const [own] = useState(() => ({
    ...actions,
    report: undefined,
    openComments: (post: PostModel) => openPostComments(navigator, { post, isOwn: true }),
    async deletePost({ id }: PostModel) {
      try {
        await deletePost(providers, id);
        if (isStillHere()) CorvaneToast.success('动态已删除');
      } catch (error) {
        if (isStillHere() && !(error instanceof DroppedRun)) {
          CorvaneToast.show(socialContentErrorMessage(error));
        }
      }
    },
  }));
  return own;
}
