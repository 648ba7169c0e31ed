/*
 * Draws the quick actions below a post and, once it has a like or comment, a panel with its likes
 * and some of its comments. The page hands in one set of actions, which passes down unchanged to
 * the buttons, the panel and each comment. Whether a like or comment is under way is read from the
 * lanes of the commands, not from state kept here. The panel asks a shared provider for the
 * comments and wraps each in a region whose long press deletes or reports it.
 */
import { type ReactNode, useEffect } from 'react';
import type { PostCommentModel, PostModel } from '#api/social-content-models.ts';
import { useContentReportLabel } from '#features/portal/views.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { LaterPart } from '#shared/ui/lists/later-part.tsx';
import { CorvaneUnseenText } from '#shared/ui/text/corvane-unseen-text.tsx';
import { commentOnPost, setPostLiked } from '../application/post-commands.ts';
import { publicPostCommentsProvider } from '../application/public-post-comments.ts';
import { socialContentErrorMessage } from '../domain/social-content-error-message.ts';
import { CorvaneCommentLongPressRegion } from './corvane-comment-long-press-region.tsx';
import { CorvanePostEngagementPanel } from './corvane-post-engagement-panel.tsx';
import { CorvanePostQuickAction, CorvanePostQuickActions } from './corvane-post-quick-actions.tsx';
import type { PostActions } from './use-post-actions.ts';

interface PostEngagementProps {
  /**
   * The post that is drawn: its counts decide whether there is a panel at all, while `item` is
   * only handed on to `LaterPart`.
   */
  post: PostModel;
  /** The post as its list has it. */
  item: PostModel;
  /**
   * Without `report` in here, other people's comments get no long press.
   */
  actions: PostActions;
  /** At the start of the row: when it was posted, or how often it was seen. */
  label: ReactNode;
  /** In place of what everybody can do with it. */
  quickActions?: ReactNode;
  /** Begins the names that tests know its parts by. */
  testPrefix: string;
}

/** What people do with a post, and what the reader can do: the same below every post, wherever it stands. */
export const PostEngagement = ({
  post,
  item,
  actions,
  label,
  quickActions,
  testPrefix,
}: PostEngagementProps) => (
  <>
    <CorvanePostQuickActions
      label={label}
      actions={quickActions === undefined ? <PostQuickActions post={post} actions={actions} /> : quickActions}
      isBusy={useValue(commentOnPost.lane({ post })) !== undefined}
      testId={`${testPrefix}Actions_${post.id}`}
    />
    {post.likeCount + commentCountOf(post) > 0 && (
      <LaterPart item={item} estimatedHeight={40 + 26 * Math.min(commentCountOf(post), 4)}>
        <EngagementPanel post={post} actions={actions} testId={`${testPrefix}Engagement_${post.id}`} />
      </LaterPart>
    )}
  </>
);

/** One's own count as soon as they are written. */
const commentCountOf = ({ commentCount, ownPendingCommentCount }: PostModel) =>
  commentCount + ownPendingCommentCount;

/**
 * What everybody can do with a post, used when the caller passes no `quickActions`. The like
 * button sends the opposite of the `isLiked` that is drawn here, so label, icon and action have to
 * come from the same post.
 */
function PostQuickActions({ post, actions }: Pick<PostEngagementProps, 'post' | 'actions'>) {
  const { id, isLiked, likeCount, commentCount } = post;
  const content = { type: 'POST', id } as const;
  // The label is also the state: the button can be pressed only while it is exactly '举报'. If that
  // wording changes where the hook is defined, the comparisons here and in `ReportableComment`
  // must change with it.
  const reportLabel = useContentReportLabel(content);
  // The lane is found by the post's id alone, so liking and taking a like back share it. A lane
  // without a value means that nothing is under way.
  const isLikeBusy = useValue(setPostLiked.lane({ postId: id })) !== undefined;
  const isCommentBusy = useValue(commentOnPost.lane({ post })) !== undefined;
  return (
    <>
      <CorvanePostQuickAction
        icon={isLiked ? 'heartFilled' : 'heart'}
        label={isLiked ? '取消' : '赞'}
        semanticLabel={`${isLiked ? '取消点赞' : '点赞'} ${likeCount}`}
        isBusy={isLikeBusy}
        onPressed={() => void actions.like(post)}
      />
      <CorvanePostQuickAction
        icon="comment"
        label="评论"
        semanticLabel={`评论 ${commentCount}`}
        isBusy={isCommentBusy}
        onPressed={() => void actions.comment(post)}
      />
      <CorvanePostQuickAction
        icon="report"
        label={reportLabel}
        semanticLabel={reportLabel === '举报' ? '举报动态' : reportLabel}
        onPressed={reportLabel === '举报' ? () => void actions.report?.(content) : undefined}
      />
    </>
  );
}

/**
 * Likes come straight from the post, comments from the preview that the provider holds under the
 * post's id. Until there is a preview, the post's own count stands in for the total.
 */
function EngagementPanel({
  post,
  actions,
  testId,
}: Pick<PostEngagementProps, 'post' | 'actions'> & { testId: string }) {
  const comments = useProviders().notifier(publicPostCommentsProvider);
  // Picks this post's entry from the previews of all posts; it is undefined as long as there is
  // none.
  const preview = useValue(publicPostCommentsProvider, (previews) => previews.get(post.id));
  const hasComments = commentCountOf(post) > 0;
  // Depends on whether there are comments, not on how many: going from 0 to 1 asks for them, going
  // from 1 to 2 doesn't run this again. What `want` returns goes to React as the effect's cleanup.
  // A post with likes only asks for nothing.
  useEffect(() => (hasComments ? comments.want(post.id) : undefined), [comments, post.id, hasComments]);
  // A loaded total wins over the post's count: with 2 comments, 1 pending and a total of 7, the
  // panel gets 7. The items are copied before `reverse`, which would otherwise turn round the
  // provider's own list in place. An error is held back while loading, so a retry doesn't show the
  // old one.
  return (
    <CorvanePostEngagementPanel
      likeCount={post.likeCount}
      likeAvatarUrls={post.likeAvatarUrls}
      commentCount={hasComments ? (preview?.value?.total ?? commentCountOf(post)) : 0}
      // The newest one stands last, above where the next one will be.
      comments={preview?.value && [...preview.value.items].reverse()}
      isLoadingComments={preview?.loading === true}
      commentsError={
        preview?.hasError && !preview.loading ? socialContentErrorMessage(preview.error) : undefined
      }
      onRetryComments={() => comments.renew(post.id)}
      onViewAllComments={() => void actions.openComments(post)}
      wrapComment={(comment, line) => (
        <PostComment post={post} comment={comment} actions={actions}>
          {line}
        </PostComment>
      )}
      testId={testId}
    />
  );
}

interface PostCommentProps {
  post: PostModel;
  comment: PostCommentModel;
  actions: PostActions;
  children: ReactNode;
}

/** A comment: a long press removes one's own and reports anybody else's. */
export const PostComment = ({ post, comment, actions, children }: PostCommentProps) => {
  // Both are called without `actions` in front, so neither may rely on `this`.
  const { deleteComment, report } = actions;
  // A component of its own, because the label comes from a hook and hooks can't be called under a
  // condition.
  if (!comment.isMine && report) {
    return (
      <ReportableComment comment={comment} report={report}>
        {children}
      </ReportableComment>
    );
  }
  // Reached by one's own comments, and by those of others where `report` is missing; the latter
  // get no long press.
  return (
    <CorvaneCommentLongPressRegion
      onLongPress={comment.isMine ? () => deleteComment(post, comment) : undefined}
      testId={`postCommentAction_${comment.id}`}
    >
      {children}
    </CorvaneCommentLongPressRegion>
  );
};

interface ReportableCommentProps extends Pick<PostCommentProps, 'comment' | 'children'> {
  /**
   * Never undefined here: `PostComment` checks that before it chooses this component.
   */
  report: NonNullable<PostActions['report']>;
}

function ReportableComment({ comment: { id }, report, children }: ReportableCommentProps) {
  const content = { type: 'COMMENT', id } as const;
  const label = useContentReportLabel(content);
  // Keeps the test id of the other branch, so a comment is found by the same name whoever wrote
  // it.
  return (
    <CorvaneCommentLongPressRegion
      onLongPress={label === '举报' ? () => report(content) : undefined}
      testId={`postCommentAction_${id}`}
    >
      {children}
      <CorvaneUnseenText>{label === '已举报' ? '该评论已举报' : '长按举报评论'}</CorvaneUnseenText>
    </CorvaneCommentLongPressRegion>
  );
}
