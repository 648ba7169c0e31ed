import { useState } from 'react';
import type { PostCommentModel, PostModel } from '#api/social-content-models.ts';
import { useContentReport } from '#features/portal/views.ts';
import { usePhoneBindingGate } from '#features/profile/views.ts';
import { useNavigator, useRoute, useStillHere } from '#runtime/navigation/index.ts';
import { DroppedRun, useProviders } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { commentOnPost, deletePostComment, setPostLiked } from '../application/post-commands.ts';
import { publicPostInteractionsProvider } from '../application/public-post-interactions.ts';
import { socialContentErrorMessage } from '../domain/social-content-error-message.ts';
import { openPostComments } from '../routes.ts';
import { confirmDeleteOwnPostComment } from './corvane-comment-long-press-region.tsx';
import { showCorvanePostCommentComposer } from './show-corvane-post-comment-composer.tsx';

export interface PostActions extends Omit<ReturnType<typeof usePostActions>, 'report'> {
  /** Missing below one's own posts. */
  readonly report?: ReturnType<typeof useContentReport> | undefined;
}

/**
 * What people can do with the posts of a page. It belongs to the page, since cards go when they are far away; and it is
 * the same on every render, so that it draws none of them again. Outcomes and failures are shown here. A comment is
 * written where the post stands, or among the others in their sheet.
 */
export function usePostActions(comments: 'inPlace' | 'inSheet' = 'inPlace') {
  const providers = useProviders();
  const navigator = useNavigator();
  const isStillHere = useStillHere();
  const route = useRoute();
  const phoneGate = usePhoneBindingGate();
  const report = useContentReport();

  const [actions] = useState(() => {
    const interactions = providers.notifier(publicPostInteractionsProvider);
    /** Says whether it was done. Whoever is elsewhere is told only of what they would rely on. */
    const attempt = async (action: () => Promise<unknown>, tellsElsewhere = false): Promise<boolean> => {
      try {
        await action();
        return true;
      } catch (error) {
        if (error instanceof DroppedRun) return false;
        if (!isStillHere() || (tellsElsewhere && !route.isTop())) {
          if (tellsElsewhere) CorvaneToast.show('评论可能未发布，请返回查看');
          return false;
        }
        if (!(await phoneGate.handlePhoneBindingRequired(error))) {
          CorvaneToast.show(socialContentErrorMessage(error));
        }
        return false;
      }
    };
    /** Says whether the comment has arrived. */
    const submitComment = (post: PostModel, content: string) =>
      attempt(async () => {
        const { status } = await commentOnPost(providers, { post: interactions.latest(post), content });
        if (isStillHere()) {
          CorvaneToast.success(status === 'PENDING' ? '评论已提交，等待人工审核' : '评论已发布');
        }
      }, true);
    let isComposing = false;

    return {
      report,
      submitComment,

      like: (post: PostModel) =>
        attempt(() => setPostLiked(providers, { postId: post.id, isLiked: !post.isLiked })),

      /** Lets the person write a comment. */
      async comment(post: PostModel) {
        if (isComposing) return;
        isComposing = true;
        try {
          if (!(await phoneGate.ensurePhoneBoundForAction()) || !isStillHere()) return;
          if (comments === 'inSheet')
            return void (await openPostComments(navigator, { post, isWriting: true }));
          const content = await showCorvanePostCommentComposer(navigator);
          if (content) await submitComment(post, content);
        } finally {
          isComposing = false;
        }
      },

      openComments: (post: PostModel) => openPostComments(navigator, { post }),

      async deleteComment(post: PostModel, comment: PostCommentModel) {
        if (!(await confirmDeleteOwnPostComment(navigator))) return;
        await attempt(async () => {
          await deletePostComment(providers, { post: interactions.latest(post), comment });
          if (isStillHere()) CorvaneToast.success('评论已删除');
        });
      },
    };
  });
  return actions;
}
