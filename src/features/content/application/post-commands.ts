/*
 * Sends what a person does with a post to the repository and carries the outcome into the shared
 * state that screens read. Each command's `renew` puts new counts into the interactions notifier,
 * so that every copy of the post follows, and then marks the lists or pages that depend on them as
 * old. The comment commands also pass on the post as the person saw it, because a load may overlap
 * with the request and leave unclear what it has counted.
 */
import { unlessGone } from '#api/client/errors.ts';
import { isSince, ServerClock } from '#api/client/server-clock.ts';
import type { CommentedPost, PostCommentModel, PostModel } from '#api/social-content-models.ts';
import { command, type Providers } from '#runtime/providers/index.ts';
import { accountContentRepositoryProvider } from '../domain/account-content-repository.ts';
import { accountHomepageProvider } from './account-homepage.ts';
import { allPostCommentsProvider, publicPostCommentsProvider } from './public-post-comments.ts';
import { publicPostInteractionsProvider } from './public-post-interactions.ts';

/** Likes a post, or takes the like back. */
export const setPostLiked = command('setPostLiked', {
  send: (ref, { postId, isLiked }: { readonly postId: string; readonly isLiked: boolean }) =>
    ref.read(accountContentRepositoryProvider).setLiked(postId, isLiked),
  by: ({ postId }: { readonly postId: string }) => postId,
  find: 'again',
  tellsElsewhere: false,
  // A post that is already as wished stays the same object, so nothing is counted twice: 4 likes
  // become 5 once, not 6. The count never falls below 0.
  pending: (post: PostModel, { isLiked }) =>
    post.isLiked === isLiked
      ? post
      : { ...post, isLiked, likeCount: Math.max(0, post.likeCount + (isLiked ? 1 : -1)) },
  renew(ref, { postId }, likes) {
    if (!likes) return;
    const { liked, likeCount, likeAvatarUrls } = likes;
    const interactions = ref.notifier(publicPostInteractionsProvider);
    interactions.change(postId, { isLiked: liked, likeCount, likeAvatarUrls });
    // The head of the technician's page counts the likes of all their posts.
    ref.invalidate(accountHomepageProvider);
  },
});

interface CommentDraft {
  readonly post: CommentedPost;
  readonly content: string;
}

/** Says something below a post. Others may read it only after its review. */
export const commentOnPost = command('commentOnPost', {
  send: (ref, { post, content }: CommentDraft) =>
    ref.read(accountContentRepositoryProvider).createComment(post.id, content),
  by: ({ post }: { readonly post: { readonly id: string } }) => post.id,
  separate: true,
  wish: ({ content }) => content,
  // Looks only among the first 20 comments. The time keeps an earlier comment with the same text
  // from passing for this one.
  async find(ref, { post, content }, since) {
    const repository = ref.read(accountContentRepositoryProvider);
    const { items } = await repository.listComments(post.id, { page: 1, pageSize: 20 });
    return items.find(
      (comment) => comment.isMine && comment.content === content && isSince(since, comment.submittedAt),
    );
  },
  tellsElsewhere: '评论可能未发布，请返回查看',
  // Without a comment the count stays as it is, but preview and full list are renewed all the
  // same.
  renew(ref, { post }, comment) {
    if (comment) ref.notifier(publicPostInteractionsProvider).changeComments(post, comment, 1);
    ref.notifier(publicPostCommentsProvider).renew(post.id);
    ref.invalidate(allPostCommentsProvider(post.id));
  },
  unclear: '暂未确认评论是否发布，请稍后重试',
});

/** Removes a comment of one's own. */
export const deletePostComment = command('deletePostComment', {
  async send(ref, { post, comment }: { readonly post: PostModel; readonly comment: PostCommentModel }) {
    // Taken before the request, since a load from then on may already lack the comment. Without it
    // `changeComments` would fall back on the time of writing, and a load that ended long before
    // the deletion would seem to overlap with it.
    const since = ServerClock.instance.earliest();
    await ref.read(accountContentRepositoryProvider).deleteComment(post.id, comment.id).catch(unlessGone);
    return since;
  },
  by: ({ comment }: { readonly comment: PostCommentModel }) => comment.id,
  find: 'again',
  tellsElsewhere: '评论可能未删除，请返回查看',
  renew(ref, { post, comment }, since) {
    if (since) ref.notifier(publicPostInteractionsProvider).changeComments(post, comment, -1, since);
    ref.notifier(publicPostCommentsProvider).renew(post.id);
    ref.invalidate(allPostCommentsProvider(post.id));
  },
});

/** Counts that somebody has looked closer at a post. */
export async function recordPostView(providers: Providers, postId: string): Promise<void> {
  const viewCount = await providers.read(accountContentRepositoryProvider).recordPostView(postId);
  // Merges into what is known of the post, so its likes and comment counts stay.
  providers.notifier(publicPostInteractionsProvider).change(postId, { viewCount });
}
