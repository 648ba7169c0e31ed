/*
 * Draws the likes and comments below a post. It holds no state: the caller loads the comments,
 * passes in what it has so far and handles retrying and viewing all. Each half appears when its
 * count is above zero; within the comments, `comments` and `commentsError` choose between lines,
 * waiting and a retry button. The smaller components at the end build a comment's text and are
 * partly exported, so it can look the same outside the panel.
 */
import { clsx } from 'clsx';
import { Fragment, type ReactNode } from 'react';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import styles from './corvane-post-engagement-panel.module.css';

export interface CorvanePostCommentPreviewData {
  readonly id: string;
  readonly displayName: string;
  readonly content: string;
  /** Only its author can read it while it is `PENDING`. */
  readonly status: string;
}

interface CorvanePostEngagementPanelProps<Comment> {
  /**
   * May be larger than the number of avatars; the difference becomes the "+" figure.
   */
  likeCount: number;
  /** Of some who like it. */
  likeAvatarUrls: readonly string[];
  /**
   * At 0 the comments stay hidden, even if some are passed in. Above the number passed in, it
   * brings up the button for all of them.
   */
  commentCount: number;
  /** Undefined until they are there. */
  comments: readonly Comment[] | undefined;
  /**
   * Adds the spinner only. The waiting area is there without it, sized by `commentCount` up to
   * three lines, so the space is reserved before loading starts.
   */
  isLoadingComments: boolean;
  /**
   * Decides that the retry button shows, but its text isn't displayed. Comments that are already
   * there take precedence over it.
   */
  commentsError?: string | undefined;
  onRetryComments: () => void;
  onViewAllComments: () => void;
  /** Makes a comment answer to a long press. */
  wrapComment: (comment: Comment, line: ReactNode) => ReactNode;
  testId?: string;
}

const mostAvatars = 5;

/** Below a post: who likes it, and the newest of what people say. */
export function CorvanePostEngagementPanel<Comment extends CorvanePostCommentPreviewData>({
  likeCount,
  likeAvatarUrls,
  commentCount,
  comments,
  isLoadingComments,
  commentsError,
  onRetryComments,
  onViewAllComments,
  wrapComment,
  testId,
}: CorvanePostEngagementPanelProps<Comment>) {
  // Duplicates go before the cut, so a repeated address doesn't use up one of the five places.
  const avatars = [...new Set(likeAvatarUrls)].slice(0, mostAvatars);
  // 12 likes with 5 faces give "+7"; 3 likes with 3 faces give 0 and no figure. A count below the
  // number of faces turns negative and is hidden as well. Without faces the full count is written
  // out instead.
  const others = likeCount - avatars.length;
  return (
    <div className={styles.panel} data-testid={testId}>
      {likeCount > 0 && (
        <div className={styles.likes}>
          <CorvaneIcon icon="heartFilled" size={20} label="点赞" />
          {avatars.length > 0 && <Faces urls={avatars} />}
          {avatars.length === 0
            ? `${likeCount} 人赞`
            : others > 0 && <span className={styles.others}>{`+${others}`}</span>}
        </div>
      )}
      {commentCount > 0 && (
        <div className={styles.comments}>
          {comments?.map((comment) => (
            <Fragment key={comment.id}>{wrapComment(comment, <CommentLine comment={comment} />)}</Fragment>
          ))}
          {comments && comments.length < commentCount && (
            <CorvanePressable className={styles.all} onPressed={onViewAllComments}>
              {`查看全部 ${commentCount} 条评论`}
            </CorvanePressable>
          )}
          {!comments && !commentsError && (
            <span className={styles.loading} style={{ '--lines': Math.min(commentCount, 3) }}>
              {isLoadingComments && (
                <>
                  <CorvaneCircularProgress size={14} strokeWidth={1.5} color="onSurfaceVariant" />
                  正在加载评论
                </>
              )}
            </span>
          )}
          {!comments && commentsError && (
            <CorvanePressable className={styles.failed} onPressed={onRetryComments}>
              评论加载失败，点击重试
            </CorvanePressable>
          )}
        </div>
      )}
    </div>
  );
}

/**
 * In pixels, and both the step between faces and the share of the total width: three faces take
 * 66, starting at 0, 22 and 44.
 */
const faceWidth = 22;

/** One element for all of them, since hundreds come and go while somebody scrolls. */
const Faces = ({ urls }: { urls: readonly string[] }) => (
  <span
    className={styles.faces}
    style={{
      width: urls.length * faceWidth,
      backgroundImage: urls.map((url) => `url(${JSON.stringify(url)})`).join(),
      backgroundPosition: urls.map((_, place) => `${place * faceWidth}px 0`).join(),
    }}
  />
);

/**
 * A pending comment goes without the `short` style; its mark comes after the text, at the very
 * end.
 */
const CommentLine = ({ comment }: { comment: CorvanePostCommentPreviewData }) => (
  <p className={clsx(styles.comment, comment.status !== 'PENDING' && styles.short)}>
    <CorvaneNamedPostComment {...comment} />
  </p>
);

/** What somebody has said, after their name. */
export const CorvaneNamedPostComment = ({
  displayName,
  ...comment
}: Omit<CorvanePostCommentPreviewData, 'id'>) => (
  <>
    <strong className={styles.name}>{`${displayName}：`}</strong>
    <CorvanePostCommentContent {...comment} />
  </>
);

/** What somebody has said, and whether only they can read it so far. */
export const CorvanePostCommentContent = ({
  content,
  status,
}: Pick<CorvanePostCommentPreviewData, 'content' | 'status'>) => (
  <>
    {content}
    {status === 'PENDING' && <span className={styles.pending}>（审核中）</span>}
  </>
);
