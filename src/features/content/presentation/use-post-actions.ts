import { useState } from 'react';
import type { PostCommentModel, PostModel } from '#api/social-content-models.ts';
import { useContentReport } from '#features/portal/views.ts';
import { usePhoneBindingGate } from '#features/profile/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useAttempt } from '#shared/ui/buttons/use-attempt.ts';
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
  const route = useRoute();
  const phoneGate = usePhoneBindingGate();
  const report = useContentReport();
  const attempt = useAttempt(async (error) => {
    if (await phoneGate.handlePhoneBindingRequired(error)) return;
    CorvaneToast.show(socialContentErrorMessage(error));
  });

  const [actions] = useState(() => {
    const interactions = providers.notifier(publicPostInteractionsProvider);
    /** Says whether the comment has arrived. */
    const submitComment = (post: PostModel, content: string) =>
      attempt(async () => {
        const { status } = await commentOnPost(providers, { post: interactions.latest(post), content });
        return { success: status === 'PENDING' ? '评论已提交，等待人工审核' : '评论已发布' };
      });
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
          if (!(await phoneGate.ensurePhoneBoundForAction())) return;
          if (comments === 'inSheet') return void (await openPostComments(route, { post, isWriting: true }));
          const content = await showCorvanePostCommentComposer(route);
          if (content) await submitComment(post, content);
        } finally {
          isComposing = false;
        }
      },

      openComments: (post: PostModel) => openPostComments(route, { post }),

      async deleteComment(post: PostModel, comment: PostCommentModel) {
        if (!(await confirmDeleteOwnPostComment(route))) return;
        await attempt(async () => {
          await deletePostComment(providers, { post: interactions.latest(post), comment });
          return { success: '评论已删除' };
        });
      },
    };
  });
  return actions;
}
